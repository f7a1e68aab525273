namespace HVT;

/// <summary>How far the design expects a steady player to be.</summary>
/// <param name="Beacon">Counted through all chapters; first tried on that day.</param>
internal readonly record struct DaysPlan(float Day, float Beacon, float Level)
{
    private static readonly DaysPlan[] s_rows =
    [
        new(1, 1, 1), new(1.3f, 3, 3), new(1.6f, 5, 5), new(2.3f, 10, 8), new(2.7f, 11, 10), new(5, 15, 14), new(9, 20, 19), new(13, 25, 24), new(18, 30, 28),
        new(23, 35, 31), new(30, 40, 35), new(38, 45, 39), new(47, 50, 43),
    ];

    public static DaysPlan OfDay(float day)
    {
        var next = Math.Max(1, Array.FindIndex(s_rows, row => row.Day >= Math.Min(day, s_rows[^1].Day)));
        var (from, to) = (s_rows[next - 1], s_rows[next]);
        var share = Math.Clamp((day - from.Day) / (to.Day - from.Day), 0, 1);
        return new(day, float.Lerp(from.Beacon, to.Beacon, share), float.Lerp(from.Level, to.Level, share));
    }
}
