namespace Emberwatch.Synth.Sources;

/// <summary>FM synthesis with two sine waves: for bells, glass, growls and electric hum.</summary>
internal sealed class FmOscillator(Modulator modulator) : ISoundSource
{
    private double _carrierPhase, _modulatorPhase;

    public void Generate(Span<float> output, ReadOnlySpan<float> pitch)
    {
        var depth = 0.0;
        for (var i = 0; i < output.Length; i++)
        {
            if (i % 32 == 0)
                depth = modulator.Depth.Evaluate(i / (double)Clip.SampleRate) / (2 * Math.PI);
            output[i] = (float)Oscillator.GetSine(_carrierPhase + depth * Oscillator.GetSine(_modulatorPhase));
            var step = pitch[i] / Clip.SampleRate;
            _carrierPhase = (_carrierPhase + step) % 1;
            _modulatorPhase = (_modulatorPhase + step * modulator.Ratio) % 1;
        }
    }
}
