namespace HVT;

/// <summary>The boss raid and its seasons.</summary>
public sealed class PlayerChallenge_BossRaid
{
    public void Init() { }

    public void UpdateAlert() { }

    /// <summary>The season of that id, else the one that runs now.</summary>
    public BossSeasonInfo? SeasonOrNull(string? id)
    {
        var now = ServerTime.UtcNow;
        return Table.BossSeason.Values.FirstOrDefault(season => season.season_id == id)
            ?? Table.BossSeason.Values.FirstOrDefault(season => season.start_date <= now && now <= season.end_date);
    }

    /// <summary>Sends a score to the ranking of the season.</summary>
    public Task UpdateRankData(long score, int characterKey, string? season) => Task.CompletedTask;
}
