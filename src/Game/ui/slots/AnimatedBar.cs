using System.Collections;

namespace HVT;

/// <summary>
/// A progress bar that moves smoothly to its new value. For each level gained, it fills up, flashes and starts again from
/// empty.
/// </summary>
[RequireComponent(typeof(Slider))]
public sealed class AnimatedBar : Component
{
    private const float AnimationSeconds = 0.3f;

    public void AnimateTo(float value, int levelsGained = 0)
    {
        StopAllCoroutines();
        Tween.Kill(this);
        if (Object.Active)
            StartCoroutine(Animate(value, levelsGained));
        else
            Object.Get<Slider>()!.Value = value;
    }

    private IEnumerator Animate(float value, int levelsGained)
    {
        var slider = Object.Get<Slider>()!;
        for (; levelsGained > 0; levelsGained--)
        {
            Move(slider, slider.Max);
            yield return Wait.RealSeconds(AnimationSeconds);
            if (slider.Bar is { } bar)
                Tween.Value(1, 0, it => bar.Flash = it).WithDuration(AnimationSeconds).BindTo(Object).WithId(this).IgnoreTimeScale();
            slider.Value = slider.Min;
        }
        Move(slider, value);
    }

    private void Move(Slider slider, float to) =>
        Tween.Value(slider.Value, to, it => slider.Value = it).WithDuration(AnimationSeconds).BindTo(Object).WithId(this).IgnoreTimeScale();
}
