namespace HVT;

/// <summary>Planned progress of a regular player when reaching a stage. Same values as in content/GAME.md.</summary>
/// <param name="StageNumber">Number of the stage, counted across all chapters.</param>
/// <param name="GearRank">Average rank of the six equipped items. GearLevel is their average level.</param>
internal readonly record struct ProgressPlan(float StageNumber, float Day, float PlayerLevel, float HeroLevel, float GearRank, float GearLevel, float Damage, float Health)
{
    private static readonly ProgressPlan[] s_rows =
    [
        new(1, 1, 1, 1, 1, 1, 116, 1000), new(3, 1.3f, 3, 3, 1, 2, 161, 1613), new(5, 1.6f, 5, 5, 1.5f, 4, 189, 1869), new(10, 2.3f, 8, 7, 1.9f, 7, 283, 2791),
        new(11, 2.7f, 10, 8, 2, 8, 319, 3154), new(15, 5, 14, 11, 2.4f, 11, 476, 4642), new(20, 9, 19, 17, 2.9f, 16, 703, 6746),
        new(25, 13, 24, 23, 3.1f, 20, 970, 9189), new(30, 18, 28, 30, 3.4f, 24, 1316, 12124), new(35, 23, 31, 36, 3.7f, 28, 1640, 14919),
        new(40, 30, 35, 45, 3.9f, 33, 2023, 18168), new(45, 38, 39, 50, 4, 37, 2488, 22061), new(50, 47, 43, 53, 4, 42, 3011, 25948),
    ];

    public static ProgressPlan ForDay(float day) => Interpolate(static row => row.Day, day);

    public static ProgressPlan ForDamage(float damage) => Interpolate(static row => row.Damage, damage);

    public static ProgressPlan ForStage(int stage) => Interpolate(static row => row.StageNumber, GetEquivalentStageNumber(stage));

    /// <summary>Returns the number of the main stage with about the same difficulty.</summary>
    public static int GetEquivalentStageNumber(int stage) => stage switch
    {
        > 42500 => 5 + (stage - 42501) * 45 / 29, // the 30 survival stages: like main stages 5 to 50
        >= 42207 and <= 42212 => 38, // hard event dungeons: like main stage 38
        >= 42201 and < 42207 => 12, // easy event dungeons: like main stage 12
        _ => Math.Clamp(stage - 41000, 1, 50),
    };

    /// <param name="column">Must increase from row to row.</param>
    private static ProgressPlan Interpolate(Func<ProgressPlan, float> column, float value)
    {
        value = Math.Clamp(value, column(s_rows[0]), column(s_rows[^1]));
        var next = Math.Max(1, Array.FindIndex(s_rows, row => column(row) >= value));
        var (from, to) = (s_rows[next - 1], s_rows[next]);
        var progress = (value - column(from)) / (column(to) - column(from));
        float Mix(float one, float other) => float.Lerp(one, other, progress);
        return new(Mix(from.StageNumber, to.StageNumber), Mix(from.Day, to.Day), Mix(from.PlayerLevel, to.PlayerLevel), Mix(from.HeroLevel, to.HeroLevel),
            Mix(from.GearRank, to.GearRank), Mix(from.GearLevel, to.GearLevel), Mix(from.Damage, to.Damage), Mix(from.Health, to.Health));
    }
}
