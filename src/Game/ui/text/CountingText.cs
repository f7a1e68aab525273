using System.Globalization;

namespace HVT;

/// <summary>A number that counts up or down to its new value.</summary>
[Needs(typeof(Text))]
public sealed class CountingText : Component
{
    private const float Seconds = 0.4f;

    private Tween? _run;
    private Func<long, string> _write = static value => value.ToString(CultureInfo.InvariantCulture);

    public long Value { get; private set; }

    public void Set(long value, Func<long, string>? write = null)
    {
        _run?.Kill();
        (Value, _write) = (value, write ?? _write);
        Write(value);
    }

    /// <summary>Stops counting. Call this before setting the text directly.</summary>
    public void Stop() => _run?.Kill();

    /// <summary>Counts from the displayed number to a new value, even while the game is paused.</summary>
    public void CountTo(long value, Func<long, string>? write = null)
    {
        if (!Object.Active || value == Value)
        {
            Set(value, write);
            return;
        }
        _run?.Kill();
        var from = Value;
        _write = write ?? _write;
        _run = Tween.Value(0, 1, share => Write(from + (long)((value - from) * (double)share))).In(Seconds).On(Object).RealTime();
        Tween.Scale(Object, 1).From(1.15f).In(Seconds).RealTime();
    }

    private void Write(long value)
    {
        Value = value;
        Object.Get<Text>()!.Value = _write(value);
    }
}
