namespace HVT;

/// <summary>An animation for opening or closing a view. The task completes when the animation ends.</summary>
public abstract class UiViewAnimation : Component
{
    public abstract Task Play();
}

/// <summary>Plays an animation sequence that the template defines.</summary>
[TemplateName("PlaySequence")]
public sealed class UiViewAnim_AnimationSequencerController : UiViewAnimation
{
    public Sequence Active = null!;

    public override async Task Play()
    {
        Active.Play();
        while (Active.IsAlive() && Active.IsPlaying)
            await Async.NextFrame();
    }
}

/// <summary>Scales up the window while the backdrop darkens. Ignores the time scale.</summary>
[TemplateName("PopupOpen")]
public sealed class UiViewAnim_PopupOpen : UiViewAnimation
{
    private const float AnimationSeconds = 0.15f;
    private const float InputBlockSeconds = 0.3f; // seconds without input, so that a double click doesn't confirm a purchase

    public SceneObject panel = null!;
    public Image bg = null!;

    public override Task Play()
    {
        Pointer.BlockClicks(InputBlockSeconds);
        UiSound.WindowOpen.Play();
        Tween.Scale(panel, 1).From(0.8f).WithDuration(AnimationSeconds).IgnoreTimeScale();
        Tween.Value(0.1f, 0.93f, alpha => bg.Alpha = alpha).WithDuration(AnimationSeconds).BindTo(bg.Object).IgnoreTimeScale();
        return Async.RealDelay(AnimationSeconds);
    }
}

/// <summary>Fades in the view while its window scales up. Ignores the time scale.</summary>
[TemplateName("WindowOpen"), RequireComponent(typeof(UiGroup))]
public sealed class UiViewAnim_WindowOpen : UiViewAnimation
{
    private const float AnimationSeconds = 0.15f;

    /// <summary>The window that scales up, with a sound. Null for full-screen pages, which only fade in.</summary>
    public SceneObject? panel;

    public override Task Play()
    {
        Pointer.BlockClicks(AnimationSeconds);
        var group = Object.Get<UiGroup>()!;
        group.BlocksTouch = true;
        if (panel is not null)
        {
            UiSound.WindowOpen.Play();
            Tween.Scale(panel, 1).From(0.8f).WithDuration(AnimationSeconds).WithEase(Ease.OutBack).IgnoreTimeScale();
        }
        return Tween.Value(0, 1, alpha => group.Alpha = alpha).WithDuration(AnimationSeconds).BindTo(Object).IgnoreTimeScale().AsTask();
    }
}

/// <summary>Fades out the view and stops it from receiving input.</summary>
[TemplateName("WindowClose"), RequireComponent(typeof(UiGroup))]
public sealed class UiViewAnim_WindowClose : UiViewAnimation
{
    public float seconds = 0.1f;

    public override Task Play()
    {
        if (Object.Get<UiViewAnim_WindowOpen>() is { panel: not null })
            UiSound.WindowClose.Play();
        var group = Object.Get<UiGroup>()!;
        group.BlocksTouch = false;
        return Tween.Value(group.Alpha, 0, alpha => group.Alpha = alpha).WithDuration(seconds).WithEase(Ease.InQuad).BindTo(Object).IgnoreTimeScale().AsTask();
    }
}
