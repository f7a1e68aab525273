namespace HVT;

/// <summary>How far the design expects a steady player to be, and how his battles go.</summary>
/// <param name="Beacon">Counted through all chapters; first tried on that day.</param>
/// <param name="Wins">Share of the first tries that are won by heroes as strong as planned.</param>
internal readonly record struct DaysPlan(float Day, float Beacon, float Level, float Wins)
{
    private static readonly DaysPlan[] s_rows =
    [
        new(1, 1, 1, 0.80f), new(1.5f, 3, 3, 0.86f), new(2, 5, 5, 0.93f), new(3, 10, 9, 0.84f), new(4, 11, 11, 0.96f), new(6, 15, 15, 1), new(9, 20, 20, 0.67f),
        new(13, 25, 25, 0.82f), new(18, 30, 30, 0.80f), new(23, 35, 34, 0.88f), new(30, 40, 39, 0.69f), new(38, 45, 44, 0.98f), new(47, 50, 48, 0.76f),
    ];

    public static DaysPlan OfDay(float day) => Between(day, static row => row.Day);

    public static DaysPlan OfBeacon(float beacon) => Between(beacon, static row => row.Beacon);

    private static DaysPlan Between(float value, Func<DaysPlan, float> by)
    {
        var next = Math.Clamp(Array.FindIndex(s_rows, row => by(row) >= value), 1, s_rows.Length - 1);
        var (from, to) = (s_rows[next - 1], s_rows[next]);
        var share = Math.Clamp((value - by(from)) / (by(to) - by(from)), 0, 1);
        return new(float.Lerp(from.Day, to.Day, share), float.Lerp(from.Beacon, to.Beacon, share), float.Lerp(from.Level, to.Level, share), float.Lerp(from.Wins, to.Wins, share));
    }
}
