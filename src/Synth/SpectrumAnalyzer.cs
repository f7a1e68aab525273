namespace Emberwatch.Synth;

public static class SpectrumAnalyzer
{
    /// <summary>Crossover frequencies between the bands, in hertz.</summary>
    private static readonly double[] CrossoverFrequencies = [150, 500, 2000, 6000];

    public static IReadOnlyList<string> BandNames { get; } = ["bass", "low", "mid", "high", "air"];

    /// <summary>Returns the level of each band relative to the whole clip, in decibels.</summary>
    public static IReadOnlyList<double> MeasureBandLevels(Clip clip)
    {
        ArgumentNullException.ThrowIfNull(clip);
        var powers = Enumerable.Range(0, BandNames.Count).Select(band => MeasureBandPower(clip, band)).ToArray();
        return [.. powers.Select(power => 10 * Math.Log10(power / powers.Sum() + 1e-9))];
    }

    private static double MeasureBandPower(Clip clip, int band)
    {
        // Apply each filter twice, for a slope of 24 dB per octave.
        var filters = new StateVariableFilter[4];
        for (var i = 0; i < 2; i++)
        {
            filters[i].Configure(FilterKind.High, band > 0 ? CrossoverFrequencies[band - 1] : 20, 0.7, 0);
            filters[2 + i].Configure(FilterKind.Low, band < CrossoverFrequencies.Length ? CrossoverFrequencies[band] : 20000, 0.7, 0);
        }
        var sum = 0.0;
        for (var i = 0; i < clip.SampleCount; i++)
        {
            var value = 0.5 * (clip.Left[i] + clip.Right[i]);
            for (var f = 0; f < filters.Length; f++)
                value = (float)filters[f].ProcessSample(value);
            sum += value * value;
        }
        return sum + 1e-12;
    }
}
