using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Formats the measurements of a clip as a line of a text table: duration, peak, loudness and frequency balance.
/// </summary>
internal static class SoundReport
{
    public static string Header =>
        $"{"clip",-24}{"seconds",8}{"peak",8}{"LUFS",8}  {"quietest..loudest 3 s",-22}{string.Concat(SpectrumAnalyzer.BandNames.Select(name => $"{name,6}"))}";

    public static string Format(string name, Clip clip)
    {
        var loudness = new LoudnessMeter(clip);
        var loudnessRange = clip.IsLoop ? $"{loudness.ShortTermLoudness.Min():0.0} .. {loudness.ShortTermLoudness.Max():0.0}" : "";
        var balance = string.Concat(SpectrumAnalyzer.MeasureBandLevels(clip).Select(band => $"{band,6:0}"));
        var overallLoudness = clip.IsLoop ? loudness.IntegratedLoudness : loudness.MaxMomentaryLoudness;
        return $"{name,-24}{clip.DurationSeconds,8:0.00}{GetPeakDecibels(clip),8:0.0}{overallLoudness,8:0.0}  {loudnessRange,-22}{balance}";
    }

    private static double GetPeakDecibels(Clip clip)
    {
        var peak = 1e-9f;
        for (var i = 0; i < clip.SampleCount; i++)
            peak = Math.Max(peak, Math.Max(Math.Abs(clip.Left[i]), Math.Abs(clip.Right[i])));
        return 20 * Math.Log10(peak);
    }
}
