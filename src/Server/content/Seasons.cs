namespace Emberwatch.Server.Content;

/// <summary>Seasons and leagues of the ranking, read from the game's tables.</summary>
internal sealed class Seasons
{
    private readonly Lazy<Dictionary<string, Season>> _seasons = new(Load);

    /// <param name="Grades">Leagues, best first.</param>
    public sealed record Season(string Id, long Start, long End, string[] Grades, int RankReward);

    public Season? Find(string id) => _seasons.Value.GetValueOrDefault(id);

    private static Dictionary<string, Season> Load()
    {
        var groups = ContentFiles.ReadTable<RankGroupRow>("boss_rank_group").OrderBy(static row => row.Order).ToLookup(static row => row.Id, static row => row.Grade_id);
        var seasons = ContentFiles.ReadTable<SeasonRow>("boss_season").ToDictionary(static row => row.Season_id, row => new Season(
            row.Season_id, row.Start_date.ToUnixTimeMilliseconds(), row.End_date.ToUnixTimeMilliseconds(), [.. groups[row.Group_id]], row.Rank_reward));
        // Add a season that never ends, for the developer harness.
        seasons.TryAdd("boss_season_1", new Season("boss_season_1", 0, long.MaxValue, ["boss_1", "bronze"], 0));
        return seasons;
    }

    private sealed record SeasonRow(string Season_id, DateTimeOffset Start_date, DateTimeOffset End_date, string Group_id, int Rank_reward);

    private sealed record RankGroupRow(string Id, string Grade_id, int Order);
}
