namespace HVT;

public enum ECachedAnimation
{
    ObjectEnable = 1,
    PopupOpen = 10,
    PopupClose = 11,
}

/// <summary>Animations shared by all windows. They ignore the time scale. Currently unused.</summary>
public static class CachedAnimationManager
{
    private const float PopupAnimationSeconds = 0.15f;

    /// <summary>Starts an animation and returns its duration in seconds.</summary>
    public static float Play(ECachedAnimation animation, SceneObject target)
    {
        switch (animation)
        {
            case ECachedAnimation.ObjectEnable:
                Tween.Scale(target, 1).From(0.3f).WithDuration(0.3f).WithEase(Ease.OutBack).IgnoreTimeScale();
                return 0.3f;
            case ECachedAnimation.PopupOpen:
                return PlayPopupAnimation(target, (0.8f, 1), (0.1f, 0.93f));
            case ECachedAnimation.PopupClose:
                return PlayPopupAnimation(target, (1, 0.5f), (0.93f, 0.1f));
            default:
                return 0;
        }
    }

    private static float PlayPopupAnimation(SceneObject target, (float From, float To) scale, (float From, float To) alpha)
    {
        Tween.Scale(target, scale.To).From(scale.From).WithDuration(PopupAnimationSeconds).IgnoreTimeScale();
        if (target.Get<UiGroup>() is { } group)
            Tween.Value(alpha.From, alpha.To, it => group.Alpha = it).WithDuration(PopupAnimationSeconds).BindTo(target).IgnoreTimeScale();
        return PopupAnimationSeconds;
    }
}

/// <summary>Plays a shared animation for a view, or each time its object is enabled. Currently unused.</summary>
public sealed class CachedAnimationController : UiViewAnimation
{
    public bool playOnEnable = true;
    public ECachedAnimation animationType;
    public SceneObject targetObj = null!;

    public override Task Play() => Async.RealDelay(CachedAnimationManager.Play(animationType, targetObj), CTS.Token);

    protected override void OnEnable()
    {
        if (playOnEnable)
            Play().Forget();
    }
}
