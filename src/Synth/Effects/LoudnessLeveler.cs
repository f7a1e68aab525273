namespace Emberwatch.Synth.Effects;

/// <summary>
/// Reduces the dynamic range of music: slowly raises the volume of quiet passages and lowers that of loud ones. Otherwise, the
/// other sounds of the game would drown out quiet passages.
/// </summary>
internal static class LoudnessLeveler
{
    private const double MaxGainDecibels = 7;

    /// <param name="dynamics">Fraction of the loudness differences to keep.</param>
    public static void Apply(Clip clip, double dynamics)
    {
        var loudness = new LoudnessMeter(clip);
        var averageLoudness = loudness.IntegratedLoudness;
        var gains = loudness.ShortTermLoudness.Select(now => Math.Clamp((1 - dynamics) * (averageLoudness - now), -MaxGainDecibels, MaxGainDecibels)).ToArray();
        clip.Scale(i =>
        {
            // Each value covers the following 3 seconds (30 values): shift it to the center of this window.
            var position = ((double)i / clip.Length * gains.Length - 15 + gains.Length) % gains.Length;
            var (from, to) = (gains[(int)position], gains[((int)position + 1) % gains.Length]);
            return Decibels.ToGain(from + (to - from) * (position - (int)position));
        });
    }
}
