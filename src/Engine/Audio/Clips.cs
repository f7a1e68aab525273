namespace Emberwatch.Engine;

/// <summary>Chooses the next clip of a sound according to its <see cref="ClipOrder"/>.</summary>
internal static class Clips
{
    // Seconds. After a longer pause, clips that play in order start with the first one again.
    private const double Pause = 1.5;

    private static readonly Dictionary<SoundData, (int Step, double At)> s_last = [];

    /// <summary>Given the first clip of a sound, returns the one to play next. Returns any other clip unchanged.</summary>
    public static SoundData Choose(SoundData sound)
    {
        var clips = sound.Clips;
        if (clips.Count < 2 || sound.Name != clips[0])
            return sound;
        var known = s_last.TryGetValue(sound, out var last);
        var goesOn = known && Time.ExactReal - last.At is >= 0 and < Pause;
        var round = 2 * (clips.Count - 1); // number of steps after which a ping-pong order repeats
        var step = sound.Order switch
        {
            ClipOrder.Any => known ? (last.Step + 1 + Random.Shared.Next(clips.Count - 1)) % clips.Count : Random.Shared.Next(clips.Count),
            _ when !goesOn => 0,
            ClipOrder.Rising => Math.Min(last.Step + 1, clips.Count - 1),
            _ => (last.Step + 1) % round,
        };
        s_last[sound] = (step, Time.ExactReal);
        var clip = step < clips.Count ? step : round - step;
        return clip == 0 ? sound : Assets.Sound(clips[clip]) ?? sound;
    }
}
