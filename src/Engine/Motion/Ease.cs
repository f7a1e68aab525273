namespace Emberwatch.Engine;

/// <summary>Easing functions. "In" starts slowly, "Out" ends slowly.</summary>
public enum Ease
{
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic,
    InBounce, OutBounce, InOutBounce,
}

public static class EaseExtensions
{
    private const float Overshoot = 1.70158f;

    /// <summary>Maps linear progress (0 to 1) to eased progress, which can go beyond 0 and 1 in between.</summary>
    public static float Evaluate(this Ease ease, float time)
    {
        if (time <= 0)
            return 0;
        if (time >= 1)
            return 1;
        if (ease == Ease.Linear)
            return time;
        // The order of the enum determines curve and variant: Linear is followed by In, Out and InOut of each curve.
        var (curve, variant) = Math.DivRem((int)ease - 1, 3);
        return variant switch
        {
            0 => EaseIn(curve, time),
            1 => 1 - EaseIn(curve, 1 - time),
            _ => time < 0.5f ? EaseIn(curve, time * 2) / 2 : 1 - EaseIn(curve, 2 - time * 2) / 2,
        };
    }

    private static float EaseIn(int curve, float t) => curve switch
    {
        0 => 1 - MathF.Cos(t * MathF.PI / 2),
        1 => t * t,
        2 => t * t * t,
        3 => t * t * t * t,
        4 => t * t * t * t * t,
        5 => t * t * ((Overshoot + 1) * t - Overshoot),
        6 => -MathF.Pow(2, 10 * t - 10) * MathF.Sin((t * 10 - 10.75f) * (2 * MathF.PI / 3)),
        _ => 1 - Bounce(1 - t),
    };

    private static float Bounce(float t)
    {
        const float strength = 7.5625f, span = 2.75f;
        return t switch
        {
            < 1 / span => strength * t * t,
            < 2 / span => strength * (t -= 1.5f / span) * t + 0.75f,
            < 2.5f / span => strength * (t -= 2.25f / span) * t + 0.9375f,
            _ => strength * (t -= 2.625f / span) * t + 0.984375f,
        };
    }
}
