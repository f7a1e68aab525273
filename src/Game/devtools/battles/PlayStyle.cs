namespace HVT;

/// <summary>
/// How well the <see cref="AutoPlayer"/> plays. <see cref="New"/> is a beginner, <see cref="Usual"/> has played for a few
/// days, and <see cref="Skilled"/> is an expert.
/// </summary>
/// <param name="DecisionInterval">Seconds between two decisions.</param>
/// <param name="MaxAimError">Maximum error of the direction in degrees. Doubled for a third of the decisions.</param>
/// <param name="Caution">Weight of expected damage, compared to items.</param>
/// <param name="GoodChoiceRate">Probability of a well-chosen skill. Otherwise, the choice is random.</param>
public sealed record PlayStyle(string Name, float DecisionInterval, float MaxAimError, float Caution, float GoodChoiceRate)
{
    public static readonly PlayStyle New = new("new", 0.42f, 20, 1, 0);
    public static readonly PlayStyle Usual = new("usual", 0.25f, 15, 1, 0.75f);
    public static readonly PlayStyle Skilled = new("skilled", 0.14f, 5, 1.3f, 1);

    public static PlayStyle Parse(string name) => name.Contains(',') ? ParseCustom(name.Split(',')) :
        new[] { New, Usual, Skilled }.FirstOrDefault(style => style.Name == name) ?? throw new FormatException($"Unknown player \"{name}\": expected new, usual or skilled.");

    /// <summary>Returns a style between <see cref="New"/> (0) and <see cref="Usual"/> (1).</summary>
    public static PlayStyle ForExperience(float experience) => new("custom", float.Lerp(New.DecisionInterval, Usual.DecisionInterval, experience), float.Lerp(New.MaxAimError, Usual.MaxAimError, experience), 1, float.Lerp(New.GoodChoiceRate, Usual.GoodChoiceRate, experience));

    private static PlayStyle ParseCustom(string[] parts)
    {
        float At(int i) => float.Parse(parts[i]);
        return new("custom", At(0), At(1), At(2), At(3));
    }
}
