namespace HVT;

/// <summary>A number that counts up or down to its new value.</summary>
[RequireComponent(typeof(Text))]
public sealed class CountingText : Component
{
    private const float AnimationSeconds = 0.4f;

    private Tween? _tween;
    private Func<long, string> _format = static value => value.ToString();

    public long Value { get; private set; }

    public void Set(long value, Func<long, string>? format = null)
    {
        _tween?.Kill();
        (Value, _format) = (value, format ?? _format);
        Write(value);
    }

    /// <summary>Stops counting. Call this before setting the text directly.</summary>
    public void Stop() => _tween?.Kill();

    /// <summary>Counts from the displayed number to a new value, even while the game is paused.</summary>
    public void CountTo(long value, Func<long, string>? format = null)
    {
        if (!Object.Active || value == Value)
        {
            Set(value, format);
            return;
        }
        _tween?.Kill();
        var from = Value;
        _format = format ?? _format;
        _tween = Tween.Value(0, 1, progress => Write(from + (long)((value - from) * (double)progress))).WithDuration(AnimationSeconds).BindTo(Object).IgnoreTimeScale();
        Tween.Scale(Object, 1).From(1.15f).WithDuration(AnimationSeconds).IgnoreTimeScale();
    }

    private void Write(long value)
    {
        Value = value;
        Object.Get<Text>()!.Value = _format(value);
    }
}
