namespace HVT;

/// <summary>
/// A number that counts to its new value instead of changing at once. Made for counters that change many times per
/// second: only allocates when the visible text changes.
/// </summary>
public sealed class RollingNumber(Text text, Func<long, string> format)
{
    private long? _shownValue;
    private long _startValue, _targetValue;
    private float _duration, _timeLeft;

    /// <summary>Formats 1284 as "1,284".</summary>
    public static string FormatWithThousandsSeparators(long value) => value.ToString("n0");

    public void Set(long value)
    {
        (_targetValue, _timeLeft) = (value, 0);
        Show(value);
    }

    public void RollTo(long value, float seconds = 0.35f)
    {
        if (value == _targetValue)
            return;
        (_startValue, _targetValue) = (_shownValue ?? 0, value);
        _duration = _timeLeft = seconds;
    }

    public void Update(float seconds)
    {
        if (_timeLeft <= 0)
            return;
        _timeLeft = Math.Max(0, _timeLeft - seconds);
        var fraction = _timeLeft / _duration;
        Show(_targetValue + (long)Math.Round((_startValue - _targetValue) * (double)(fraction * fraction)));
    }

    private void Show(long value)
    {
        if (_shownValue == value)
            return;
        _shownValue = value;
        text.Value = format(value);
    }
}
