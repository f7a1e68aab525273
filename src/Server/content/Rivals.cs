using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>
/// The others in a league. They are the same for everyone who looks, come one by one while the season runs, and hunt on,
/// each at a pace of their own: whoever rests falls behind.
/// </summary>
internal static class Rivals
{
    public const int Count = 99;

    // Damage in the best hunt of a season, for the best league and the worst; those between lie evenly on the way down.
    private const double BestLeague = 15_000_000;
    private const double WorstLeague = 700_000;

    // The first and the last of a league are this far from its middle.
    private const double Spread = 3;

    // What the first hunt brings, as a share of the best.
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
            // A third is there when the season opens, so that nobody is alone on the first evening.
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

    /// <summary>Most keep the name they were given, some write it their own way.</summary>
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

    /// <summary>The same on every machine and in every run, which a text's own hash is not.</summary>
    private static int Seed(string text)
    {
        var seed = 17;
        foreach (var letter in text)
            seed = unchecked(seed * 31 + letter);
        return seed;
    }
}
