using Emberwatch.Synth.Effects;

namespace Emberwatch.Synth;

/// <summary>Final processing of every clip: makes the bass mono, sets the loudness and limits the peaks.</summary>
internal static class Mastering
{
    /// <summary>Removes frequencies that are too low for speakers and would only waste headroom.</summary>
    private static readonly FilterSettings RumbleFilter = new() { Kind = FilterKind.High, Freq = new(28) };

    public static void Apply(Clip clip, double targetLoudness, double maxPeak, Func<LoudnessMeter, double> measureLoudness)
    {
        clip.Apply(new StereoFilter(RumbleFilter));
        clip.Apply(new BassToMono());
        clip.Scale(Decibels.ToGain(targetLoudness - measureLoudness(new LoudnessMeter(clip))));
        PeakLimiter.Apply(clip, maxPeak);
    }
}
