using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder;

/// <summary>Formats the measurements of a clip as a table row: duration, peak, loudness and frequency balance.</summary>
internal static class SoundReport
{
    public static string Heading =>
        $"{"clip",-24}{"seconds",8}{"peak",8}{"LUFS",8}  {"quietest..loudest 3 s",-22}{string.Concat(Balance.Names.Select(name => $"{name,6}"))}";

    public static string Of(string name, Clip clip)
    {
        var loudness = new Loudness(clip);
        var course = clip.Loops ? $"{loudness.Course.Min():0.0} .. {loudness.Course.Max():0.0}" : "";
        var balance = string.Concat(Balance.Of(clip).Select(band => $"{band,6:0}"));
        var whole = clip.Loops ? loudness.Integrated : loudness.Loudest;
        return $"{name,-24}{clip.Seconds,8:0.00}{Peak(clip),8:0.0}{whole,8:0.0}  {course,-22}{balance}";
    }

    private static double Peak(Clip clip)
    {
        var peak = 1e-9f;
        for (var i = 0; i < clip.Length; i++)
            peak = Math.Max(peak, Math.Max(Math.Abs(clip.Left[i]), Math.Abs(clip.Right[i])));
        return 20 * Math.Log10(peak);
    }
}
