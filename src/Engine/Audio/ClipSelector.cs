namespace Emberwatch.Engine;

/// <summary>Chooses the next clip of a sound according to its <see cref="ClipOrder"/>.</summary>
internal static class ClipSelector
{
    // Seconds. After a longer pause, clips that play in order start with the first one again.
    private const double SequenceTimeout = 1.5;

    private static readonly Dictionary<SoundData, (int Step, double Time)> s_lastChoices = [];

    /// <summary>
    /// Returns the clip to play next if <paramref name="sound"/> is the first of several clips, such as "Sounds/whip". Any other
    /// clip, such as "Sounds/whip_2", is returned unchanged.
    /// </summary>
    public static SoundData Choose(SoundData sound)
    {
        var clips = sound.Clips;
        if (clips.Count < 2 || sound.Name != clips[0])
            return sound;
        var hasLast = s_lastChoices.TryGetValue(sound, out var last);
        var isContinued = hasLast && Time.ExactRealNow - last.Time is >= 0 and < SequenceTimeout;
        var cycleLength = 2 * (clips.Count - 1); // number of steps after which a ping-pong order repeats
        var step = sound.ClipOrder switch
        {
            ClipOrder.Random => hasLast ? (last.Step + 1 + Random.Shared.Next(clips.Count - 1)) % clips.Count : Random.Shared.Next(clips.Count),
            _ when !isContinued => 0,
            ClipOrder.Ascending => Math.Min(last.Step + 1, clips.Count - 1),
            _ => (last.Step + 1) % cycleLength,
        };
        s_lastChoices[sound] = (step, Time.ExactRealNow);
        var clip = step < clips.Count ? step : cycleLength - step;
        return clip == 0 ? sound : Assets.GetSound(clips[clip]) ?? sound;
    }
}
