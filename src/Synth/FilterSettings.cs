namespace Emberwatch.Synth;

internal enum FilterKind { Low, High, Band, Bell, LowShelf, HighShelf }

/// <summary>Settings of an audio filter in a sound recipe (JSON).</summary>
internal sealed record FilterSettings
{
    public FilterKind Kind { get; init; } = FilterKind.Low;

    /// <summary>Frequency in hertz, or as a multiple of the note's frequency if <see cref="Follow"/> is set.</summary>
    public Curve Freq { get; init; } = new(1000);

    public bool Follow { get; init; }

    /// <summary>Resonance at the filter's frequency; 0.7 for none.</summary>
    public double Q { get; init; } = 0.7;

    /// <summary>Gain in decibels, for bell and shelf filters.</summary>
    public double Gain { get; init; }

    /// <summary>
    /// Velocity sensitivity: number of octaves by which the filter's frequency rises from the softest to the hardest note.
    /// </summary>
    public double Touch { get; init; }
}

/// <summary>A state-variable filter with trapezoidal integration: stable and accurate even while its frequency changes.</summary>
internal struct StateVariableFilter
{
    private double _a1, _a2, _a3, _inputGain, _bandPassGain, _lowPassGain;
    private double _integrator1, _integrator2;

    public void Configure(FilterKind kind, double frequency, double q, double gain)
    {
        var g = Math.Tan(Math.PI * Math.Clamp(frequency, 10, 0.46 * Clip.SampleRate) / Clip.SampleRate);
        var k = 1 / q;
        var a = Math.Pow(10, gain / 40);
        switch (kind)
        {
            case FilterKind.Low:
                (_inputGain, _bandPassGain, _lowPassGain) = (0, 0, 1);
                break;
            case FilterKind.High:
                (_inputGain, _bandPassGain, _lowPassGain) = (1, -k, -1);
                break;
            case FilterKind.Band:
                (_inputGain, _bandPassGain, _lowPassGain) = (0, k, 0);
                break;
            case FilterKind.Bell:
                k /= a;
                (_inputGain, _bandPassGain, _lowPassGain) = (1, k * (a * a - 1), 0);
                break;
            case FilterKind.LowShelf:
                g /= Math.Sqrt(a);
                (_inputGain, _bandPassGain, _lowPassGain) = (1, k * (a - 1), a * a - 1);
                break;
            case FilterKind.HighShelf:
                g *= Math.Sqrt(a);
                (_inputGain, _bandPassGain, _lowPassGain) = (a * a, k * (1 - a) * a, 1 - a * a);
                break;
        }
        _a1 = 1 / (1 + g * (g + k));
        _a2 = g * _a1;
        _a3 = g * _a2;
    }

    public double ProcessSample(double input)
    {
        var v3 = input - _integrator2;
        var v1 = _a1 * _integrator1 + _a2 * v3;
        var v2 = _integrator2 + _a2 * _integrator1 + _a3 * v3;
        _integrator1 = 2 * v1 - _integrator1;
        _integrator2 = 2 * v2 - _integrator2;
        return _inputGain * input + _bandPassGain * v1 + _lowPassGain * v2;
    }

    public void Process(Span<float> samples)
    {
        for (var i = 0; i < samples.Length; i++)
            samples[i] = (float)ProcessSample(samples[i]);
    }
}

/// <summary>A stereo filter with a constant frequency.</summary>
internal sealed class StereoFilter : IAudioEffect
{
    private StateVariableFilter _leftFilter, _rightFilter;

    public StereoFilter(FilterSettings filter)
    {
        _leftFilter.Configure(filter.Kind, filter.Freq.Evaluate(0), filter.Q, filter.Gain);
        _rightFilter = _leftFilter;
    }

    public void Process(Span<float> left, Span<float> right)
    {
        _leftFilter.Process(left);
        _rightFilter.Process(right);
    }
}
