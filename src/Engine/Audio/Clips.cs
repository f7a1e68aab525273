namespace Emberwatch.Engine;

/// <summary>Chooses among the clips of a sound: never the same one twice in a row, and a scale step by step.</summary>
internal static class Clips
{
    // A scale that paused this long begins anew.
    private const double Pause = 1.5;

    private static readonly Dictionary<SoundData, (int Clip, double At)> s_last = [];

    /// <summary>Who asks for a certain clip gets that one.</summary>
    public static SoundData Choose(SoundData sound)
    {
        var clips = sound.Clips;
        if (clips.Count < 2 || sound.Name != clips[0])
            return sound;
        var known = s_last.TryGetValue(sound, out var last);
        int next;
        if (!sound.IsScale)
            next = known ? (last.Clip + 1 + Random.Shared.Next(clips.Count - 1)) % clips.Count : Random.Shared.Next(clips.Count);
        else
            next = known && Time.ExactReal - last.At is >= 0 and < Pause ? Math.Min(last.Clip + 1, clips.Count - 1) : 0;
        s_last[sound] = (next, Time.ExactReal);
        return next == 0 ? sound : Assets.Sound(clips[next]) ?? sound;
    }
}
