using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>
/// Simulated opponents in the ranking of a league. They are the same for all
/// players, join during the season and improve their score with each raid.
/// </summary>
internal static class Rivals
{
    public const int Count = 99;

    // Median of the final scores (damage) in the best and in the worst
    // league. Interpolated exponentially for the leagues in between.
    private const double BestLeagueMedianScore = 15_000_000;
    private const double WorstLeagueMedianScore = 700_000;

    // Max. factor between the median and a rival's final score.
    private const double MaxScoreFactor = 3;

    // Score of a rival's first raid, as a fraction of the final score.
    private const double FirstRaidScoreFraction = 0.3;

    private const long MillisecondsPerHour = 3600 * 1000;

    private const int FirstHeroKey = 30001;
    private const int FirstProfileIconKey = 31001;
    private const int HeroCount = 6;

    private static readonly Lazy<(string[] First, string[] Last)> s_nameParts =
        new(static () => (ContentFiles.ReadWords("nickname_prefix"), ContentFiles.ReadWords("nickname_suffix")));

    public sealed record Rival(string Id, string Profile, long Score, long ReachedTime);

    public static IEnumerable<Rival> GetRivals(Seasons.Season season, string grade, long now)
    {
        var leagueIndex = Array.IndexOf(season.Grades, grade);
        var medianScore = BestLeagueMedianScore * Math.Pow(WorstLeagueMedianScore / BestLeagueMedianScore, leagueIndex / (double)Math.Max(season.Grades.Length - 1, 1));
        var random = new Random(GetStableHash(season.Id + "/" + grade));
        var duration = Math.Min(season.End - season.Start, 14 * 24 * MillisecondsPerHour);
        for (var i = 0; i < Count; i++)
        {
            var finalScore = medianScore * Math.Pow(MaxScoreFactor, (random.NextDouble() + random.NextDouble() + random.NextDouble()) * 2 / 3 - 1);
            // A third of the rivals joins at the start of the season, so that the ranking isn't empty on the first day.
            var joinTime = season.Start + (i % 3 == 0 ? 0 : (long)(random.NextDouble() * 0.6 * duration));
            var raidInterval = (long)((8 + 22 * random.NextDouble()) * MillisecondsPerHour);
            var (hero, name) = (random.Next(HeroCount), CreateName(random));
            if (joinTime > now)
                continue;
            var maxRaidCount = (season.Start + duration - joinTime) / raidInterval;
            var raidCount = Math.Min((now - joinTime) / raidInterval, maxRaidCount);
            var score = (long)(finalScore * (FirstRaidScoreFraction + (1 - FirstRaidScoreFraction) * raidCount / Math.Max(maxRaidCount, 1)));
            yield return new Rival($"{season.Id}-{grade}-{i}", CreateProfile(name, FirstProfileIconKey + hero, FirstHeroKey + hero), score, joinTime + raidCount * raidInterval);
        }
    }

    /// <summary>Creates a player name. Most look like the game's default names, some as if the player had changed them.</summary>
    private static string CreateName(Random random)
    {
        var (first, last) = (s_nameParts.Value.First[random.Next(s_nameParts.Value.First.Length)], s_nameParts.Value.Last[random.Next(s_nameParts.Value.Last.Length)]);
        return random.Next(5) switch
        {
            0 => first + last,
            1 => $"{last}{random.Next(1, 100)}",
            _ => $"{first} {last}",
        };
    }

    private static string CreateProfile(string name, int icon, int hero) =>
        JsonSerializer.Serialize(new { nickName = name, profileIconKey = icon, characterKey = hero });

    /// <summary>A hash that is the same in every process, unlike <see cref="string.GetHashCode()"/>.</summary>
    private static int GetStableHash(string text)
    {
        var seed = 17;
        foreach (var character in text)
            seed = unchecked(seed * 31 + character);
        return seed;
    }
}
