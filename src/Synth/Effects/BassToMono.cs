namespace Emberwatch.Synth.Effects;

/// <summary>Makes the bass mono: small speakers handle it better, and its direction can't be heard anyway.</summary>
internal sealed class BassToMono : IAudioEffect
{
    private StateVariableFilter _sideFilter;

    public BassToMono() => _sideFilter.Configure(FilterKind.High, 160, 0.7, 0);

    public void Process(Span<float> left, Span<float> right)
    {
        for (var i = 0; i < left.Length; i++)
        {
            var middle = 0.5 * (left[i] + right[i]);
            var side = _sideFilter.ProcessSample(0.5 * (left[i] - right[i]));
            (left[i], right[i]) = ((float)(middle + side), (float)(middle - side));
        }
    }
}
