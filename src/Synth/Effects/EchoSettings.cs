namespace Emberwatch.Synth.Effects;

/// <summary>A ping-pong delay: the echoes alternate between left and right, and each has less treble than the last.</summary>
internal sealed record EchoSettings
{
    /// <summary>Time between echoes, in beats.</summary>
    public double Time { get; init; } = 0.75;

    /// <summary>Level of each echo, as a fraction of the previous echo's level.</summary>
    public double Feedback { get; init; } = 0.35;

    /// <summary>Level of the echoes in decibels.</summary>
    public double Gain { get; init; } = -9;

    /// <summary>Cutoff frequency of the low-pass filter that damps the echoes, in hertz.</summary>
    public double Damp { get; init; } = 2500;
}

internal sealed class EchoEffect : IAudioEffect
{
    private readonly DelayLine _leftDelay, _rightDelay;
    private readonly double _gain, _feedback;
    private StateVariableFilter _leftFilter, _rightFilter;
    private double _leftOutput, _rightOutput;

    public EchoEffect(EchoSettings echo, double seconds)
    {
        (_leftDelay, _rightDelay) = (new DelayLine(Clip.ToSamples(seconds)), new DelayLine(Clip.ToSamples(seconds)));
        (_gain, _feedback) = (Decibels.ToGain(echo.Gain), echo.Feedback);
        _leftFilter.Configure(FilterKind.Low, echo.Damp, 0.6, 0);
        _rightFilter = _leftFilter;
    }

    public void Process(Span<float> left, Span<float> right)
    {
        for (var i = 0; i < left.Length; i++)
        {
            var middle = 0.5 * (left[i] + right[i]);
            var (toLeft, toRight) = (_leftFilter.ProcessSample(middle + _feedback * _rightOutput), _rightFilter.ProcessSample(_feedback * _leftOutput));
            (_leftOutput, _rightOutput) = (_leftDelay.ProcessSample(toLeft), _rightDelay.ProcessSample(toRight));
            left[i] += (float)(_gain * (_leftOutput + 0.3 * _rightOutput));
            right[i] += (float)(_gain * (_rightOutput + 0.3 * _leftOutput));
        }
    }
}
