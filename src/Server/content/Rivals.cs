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
    private const double BestLeague = 15_000_000;
    private const double WorstLeague = 700_000;

    // Max. factor between the median and a rival's final score.
    private const double Spread = 3;

    // Score of a rival's first raid, as a fraction of the final score.
    private const double Beginning = 0.3;

    private const long Hour = 3600 * 1000;

    private const int FirstHero = 30001;
    private const int FirstProfile = 31001;
    private const int Heroes = 6;

    private static readonly Lazy<(string[] First, string[] Last)> s_names =
        new(static () => (ContentFiles.Words("nickname_prefix"), ContentFiles.Words("nickname_suffix")));

    public sealed record Rival(string Id, string Profile, long Score, long Reached);

    public static IEnumerable<Rival> Of(Seasons.Season season, string grade, long now)
    {
        var league = Array.IndexOf(season.Grades, grade);
        var middle = BestLeague * Math.Pow(WorstLeague / BestLeague, league / (double)Math.Max(season.Grades.Length - 1, 1));
        var random = new Random(Seed(season.Id + "/" + grade));
        var length = Math.Min(season.End - season.Start, 14 * 24 * Hour);
        for (var i = 0; i < Count; i++)
        {
            var best = middle * Math.Pow(Spread, (random.NextDouble() + random.NextDouble() + random.NextDouble()) * 2 / 3 - 1);
            // A third joins at the start of the season, so that the ranking isn't empty on the first day.
            var joined = season.Start + (i % 3 == 0 ? 0 : (long)(random.NextDouble() * 0.6 * length));
            var pace = (long)((8 + 22 * random.NextDouble()) * Hour);
            var (hero, name) = (random.Next(Heroes), Name(random));
            if (joined > now)
                continue;
            var last = (season.Start + length - joined) / pace;
            var hunts = Math.Min((now - joined) / pace, last);
            var score = (long)(best * (Beginning + (1 - Beginning) * hunts / Math.Max(last, 1)));
            yield return new Rival($"{season.Id}-{grade}-{i}", Profile(name, FirstProfile + hero, FirstHero + hero), score, joined + hunts * pace);
        }
    }

    /// <summary>Most names look like the game's default names, some as if changed by the player.</summary>
    private static string Name(Random random)
    {
        var (first, last) = (s_names.Value.First[random.Next(s_names.Value.First.Length)], s_names.Value.Last[random.Next(s_names.Value.Last.Length)]);
        return random.Next(5) switch
        {
            0 => first + last,
            1 => $"{last}{random.Next(1, 100)}",
            _ => $"{first} {last}",
        };
    }

    private static string Profile(string name, int icon, int hero) =>
        JsonSerializer.Serialize(new { nickName = name, profileIconKey = icon, characterKey = hero });

    /// <summary>A hash that is the same in every process, unlike <see cref="string.GetHashCode()"/>.</summary>
    private static int Seed(string text)
    {
        var seed = 17;
        foreach (var letter in text)
            seed = unchecked(seed * 31 + letter);
        return seed;
    }
}
