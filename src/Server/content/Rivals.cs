using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>
/// The others in a league. They are the same for everyone who looks, come one by one while the season runs, and reach
/// what players of that league reach.
/// </summary>
internal static class Rivals
{
    public const int Count = 99;

    // Damage in one hunt, for the best league and the worst; those between lie evenly on the way down.
    private const double BestLeague = 7_000_000;
    private const double WorstLeague = 250_000;

    // The first and the last of a league are this far from its middle.
    private const double Spread = 3;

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
        var length = Math.Min(season.End - season.Start, 14L * 24 * 3600 * 1000);
        for (var i = 0; i < Count; i++)
        {
            var score = (long)(middle * Math.Pow(Spread, (random.NextDouble() + random.NextDouble() + random.NextDouble()) * 2 / 3 - 1));
            // A third is there when the season opens, so that nobody is alone on the first evening.
            var reached = season.Start + (i % 3 == 0 ? 0 : (long)(random.NextDouble() * 0.9 * length));
            var (hero, icon) = (random.Next(Heroes), random.Next(Heroes));
            var name = s_names.Value.First[random.Next(s_names.Value.First.Length)] + s_names.Value.Last[random.Next(s_names.Value.Last.Length)];
            if (reached <= now)
                yield return new Rival($"{season.Id}-{grade}-{i}", Profile(name, FirstProfile + icon, FirstHero + hero), score, reached);
        }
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
