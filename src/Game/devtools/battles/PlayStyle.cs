using System.Globalization;

namespace HVT;

/// <summary>How well somebody plays. The design's figures speak of a first evening, the third one, and years of practice.</summary>
/// <param name="Reaction">Seconds between two looks at the field; the thumb stays where it is until the next.</param>
/// <param name="Slip">Degrees by which the thumb misses what was meant, one time in three twice as much.</param>
/// <param name="Caution">How much an expected wound weighs against a gem.</param>
/// <param name="KnowsCards">How often a card is chosen for a reason, not for its picture.</param>
public sealed record PlayStyle(string Name, float Reaction, float Slip, float Caution, float KnowsCards)
{
    public static readonly PlayStyle New = new("new", 0.42f, 20, 1, 0);
    public static readonly PlayStyle Usual = new("usual", 0.25f, 15, 1, 0.75f);
    public static readonly PlayStyle Skilled = new("skilled", 0.14f, 5, 1.3f, 1);

    public static PlayStyle Parse(string name) => name.Contains(',') ? Own(name.Split(',')) :
        new[] { New, Usual, Skilled }.FirstOrDefault(style => style.Name == name) ?? throw new FormatException($"\"{name}\" is no player: new, usual or skilled.");

    /// <summary>On the way from a new player, 0, to the usual one, 1.</summary>
    public static PlayStyle After(float practice) => new("own", float.Lerp(New.Reaction, Usual.Reaction, practice), float.Lerp(New.Slip, Usual.Slip, practice), 1, float.Lerp(New.KnowsCards, Usual.KnowsCards, practice));

    private static PlayStyle Own(string[] parts)
    {
        float At(int i) => float.Parse(parts[i], CultureInfo.InvariantCulture);
        return new("own", At(0), At(1), At(2), At(3));
    }
}
