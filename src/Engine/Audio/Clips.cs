namespace Emberwatch.Engine;

/// <summary>Chooses among the clips of a sound, as its <see cref="ClipOrder"/> says.</summary>
internal static class Clips
{
    // A scale that paused this long begins anew.
    private const double Pause = 1.5;

    private static readonly Dictionary<SoundData, (int Step, double At)> s_last = [];

    /// <summary>Who asks for a certain clip gets that one.</summary>
    public static SoundData Choose(SoundData sound)
    {
        var clips = sound.Clips;
        if (clips.Count < 2 || sound.Name != clips[0])
            return sound;
        var known = s_last.TryGetValue(sound, out var last);
        var goesOn = known && Time.ExactReal - last.At is >= 0 and < Pause;
        var round = 2 * (clips.Count - 1); // there and back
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
