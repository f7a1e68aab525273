using System.Globalization;

namespace HVT;

/// <summary>
/// A number that counts to its new value instead of changing at once. Made for counters that change many times per
/// second: only allocates when the visible text changes.
/// </summary>
public sealed class RollingNumber(Text text, Func<long, string> format)
{
    private long? _shown;
    private long _from, _to;
    private float _length, _left;

    /// <summary>Formats 1284 as "1,284".</summary>
    public static string Grouped(long value) => value.ToString("n0", CultureInfo.InvariantCulture);

    public void Set(long value)
    {
        (_to, _left) = (value, 0);
        Show(value);
    }

    public void RollTo(long value, float seconds = 0.35f)
    {
        if (value == _to)
            return;
        (_from, _to) = (_shown ?? 0, value);
        _length = _left = seconds;
    }

    public void Update(float seconds)
    {
        if (_left <= 0)
            return;
        _left = Math.Max(0, _left - seconds);
        var share = _left / _length;
        Show(_to + (long)Math.Round((_from - _to) * (double)(share * share)));
    }

    private void Show(long value)
    {
        if (_shown == value)
            return;
        _shown = value;
        text.Value = format(value);
    }
}
