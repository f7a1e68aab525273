using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>Animation curve: interpolates between keyframes, given as pairs of time and value ("0 1, 0.1 0.92, 0.3 1").</summary>
public sealed class Curve(params (float Time, float Value)[] keys)
{
    public int KeyCount => keys.Length;

    public float Evaluate(float time)
    {
        if (keys.Length == 0)
            return 0;
        for (var i = 0; i < keys.Length; i++)
        {
            if (time >= keys[i].Time)
                continue;
            if (i == 0)
                return keys[0].Value;
            var (from, to) = (keys[i - 1], keys[i]);
            var progress = (time - from.Time) / (to.Time - from.Time);
            return from.Value + (to.Value - from.Value) * progress * progress * (3 - 2 * progress); // smoothstep
        }
        return keys[^1].Value;
    }

    public static Curve Parse(string text)
    {
        var keys = text.Split(',').Select(static key =>
            key.Split(' ', StringSplitOptions.RemoveEmptyEntries) is [var time, var value]
                ? (float.Parse(time, CultureInfo.InvariantCulture), float.Parse(value, CultureInfo.InvariantCulture))
                : throw new FormatException("each key needs a time and a value, as in \"0 1, 0.5 2\"")).ToArray();
        for (var i = 1; i < keys.Length; i++)
            if (keys[i].Item1 <= keys[i - 1].Item1)
                throw new FormatException("the times of the keys must increase");
        return new Curve(keys);
    }
}
