namespace Emberwatch.Synth.Effects;

/// <summary>
/// Compresses the dynamic range of music: slowly raises the volume of quiet passages and lowers that of loud ones. Otherwise,
/// sound effects would drown out the quiet passages.
/// </summary>
internal static class DynamicRangeCompressor
{
    private const double MaxGainDecibels = 7;

    /// <param name="dynamics">Fraction of the dynamic range to keep.</param>
    public static void Apply(Clip clip, double dynamics)
    {
        var loudness = new LoudnessMeter(clip);
        var averageLoudness = loudness.IntegratedLoudness;
        var gains = loudness.ShortTermLoudness.Select(now => Math.Clamp((1 - dynamics) * (averageLoudness - now), -MaxGainDecibels, MaxGainDecibels)).ToArray();
        clip.Scale(i =>
        {
            // Each gain was calculated from the 3 seconds (30 values) that follow it. Shift it by 15 values, to the center of
            // this period.
            var position = ((double)i / clip.SampleCount * gains.Length - 15 + gains.Length) % gains.Length;
            var (from, to) = (gains[(int)position], gains[((int)position + 1) % gains.Length]);
            return Decibels.ToGain(from + (to - from) * (position - (int)position));
        });
    }
}
