namespace Emberwatch.Engine;

/// <summary>
/// The animated property of a part. <see cref="Stretch"/> scales the height by its value and the width by the inverse;
/// <see cref="Front"/> moves the part forward in the drawing order.
/// </summary>
public enum ClipProperty : byte { Rotation, X, Y, Scale, ScaleX, ScaleY, Stretch, Alpha, Front }

/// <summary>Easing of a keyframe: how the value changes from the previous keyframe to this one.</summary>
public enum ClipEase : byte { InOut, Linear, In, Out, Snap, Back, Bounce, Hold }

public readonly record struct Keyframe(float Time, float Value, ClipEase Ease);

public readonly record struct ClipEvent(float Time, string Name);

public sealed record ClipTrack(string Part, ClipProperty Property, Keyframe[] Keys)
{
    public float GetValue(float time, float length, bool loop)
    {
        var keys = Keys;
        var next = 0;
        while (next < keys.Length && keys[next].Time <= time)
            next++;

        if (next > 0 && next < keys.Length)
            return Interpolate(keys[next - 1], keys[next], keys[next].Time, time);
        if (!loop || keys.Length == 1)
            return keys[next == 0 ? 0 : ^1].Value;

        // In a loop, interpolate from the last keyframe to the first one of the next repetition.
        return Interpolate(keys[^1], keys[0], keys[0].Time + length, next == 0 ? time + length : time);
    }

    private static float Interpolate(in Keyframe from, in Keyframe to, float end, float time) =>
        from.Value + (to.Value - from.Value) * Ease(to.Ease, (time - from.Time) / (end - from.Time));

    private static float Ease(ClipEase ease, float t) => ease switch
    {
        ClipEase.Linear => t,
        ClipEase.In => t * t,
        ClipEase.Out => 1 - (1 - t) * (1 - t),
        ClipEase.Snap => Snap(1 - t),
        ClipEase.Back => Back(t - 1),
        ClipEase.Bounce => Bounce(t),
        ClipEase.Hold => t < 1 ? 0 : 1,
        _ => 0.5f - 0.5f * MathF.Cos(MathF.PI * t),
    };

    private static float Snap(float left) => 1 - left * left * left * left * left;

    private static float Back(float left) => 1 + left * left * (2.7f * left + 1.7f);

    /// <summary>Reaches the end value, then bounces back twice: by a quarter and by a sixteenth of the distance.</summary>
    private static float Bounce(float t)
    {
        const float fall = 0.4f;
        return t switch
        {
            < fall => t * t / (fall * fall),
            < 2 * fall => 1 - (t - fall) * (2 * fall - t) / (fall * fall),
            _ => 1 - (t - 2 * fall) * (1 - t) / (fall * fall),
        };
    }
}

/// <summary>An animation clip: keyframe tracks with a duration of <see cref="Length"/> seconds.</summary>
public sealed record ClipData(string Name, float Length, bool Loop, ClipTrack[] Tracks, ClipEvent[] Events)
{
    /// <summary>Converts the time since the clip was started to a time within the clip.</summary>
    public float GetClipTime(float elapsed) => Loop ? elapsed % Length : Math.Min(elapsed, Length);
}
