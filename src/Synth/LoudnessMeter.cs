namespace Emberwatch.Synth;

/// <summary>Measures the perceived loudness of a clip in LUFS, as defined by ITU-R BS.1770.</summary>
public sealed class LoudnessMeter
{
    private const int SamplesPerSlice = Clip.SampleRate / 10; // 0.1 seconds

    private readonly double[] _slicePowers;
    private readonly bool _isLoop;

    public LoudnessMeter(Clip clip)
    {
        ArgumentNullException.ThrowIfNull(clip);
        _isLoop = clip.IsLoop;
        _slicePowers = new double[Math.Max(4, (clip.SampleCount + SamplesPerSlice - 1) / SamplesPerSlice)];
        AddWeightedPower(clip.Left);
        AddWeightedPower(clip.Right);
    }

    /// <summary>Loudness of the whole clip, not counting quiet passages.</summary>
    public double IntegratedLoudness
    {
        get
        {
            var loud = GetWindowPowers(4).Where(power => ToLufs(power) > -70).ToArray();
            if (loud.Length == 0)
                return -99;
            var gate = ToLufs(loud.Average()) - 10;
            return ToLufs(loud.Where(power => ToLufs(power) > gate).Average());
        }
    }

    /// <summary>Loudness of the loudest 0.4 seconds.</summary>
    public double MaxMomentaryLoudness => ToLufs(GetWindowPowers(4).Max());

    /// <summary>Loudness over time: a value every 0.1 seconds, each covering the next 3 seconds.</summary>
    public IReadOnlyList<double> ShortTermLoudness => [.. GetWindowPowers(30).Select(ToLufs)];

    private static double ToLufs(double power) => -0.691 + 10 * Math.Log10(power + 1e-12);

    /// <summary>Returns the average power of each sliding window. At the end of a loop, windows continue at its start.</summary>
    private IEnumerable<double> GetWindowPowers(int sliceCount) =>
        Enumerable.Range(0, _isLoop ? _slicePowers.Length : Math.Max(1, _slicePowers.Length - sliceCount + 1))
            .Select(from => Enumerable.Range(from, sliceCount).Average(slice => _slicePowers[slice % _slicePowers.Length]));

    /// <summary>Adds up the power of the samples with K-weighting, which imitates human hearing.</summary>
    private void AddWeightedPower(ReadOnlySpan<float> samples)
    {
        StateVariableFilter treble = new(), bass = new();
        treble.Configure(FilterKind.HighShelf, 1499, 0.7072, 4);
        bass.Configure(FilterKind.High, 38.1, 0.5, 0);
        for (var i = 0; i < samples.Length; i++)
        {
            var weighted = bass.ProcessSample(treble.ProcessSample(samples[i]));
            _slicePowers[i / SamplesPerSlice] += weighted * weighted / SamplesPerSlice;
        }
    }
}
