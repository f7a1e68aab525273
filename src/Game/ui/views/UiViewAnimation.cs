namespace HVT;

/// <summary>How a view comes or goes. The task ends with the animation.</summary>
public abstract class UiViewAnimation : Component
{
    public abstract Task Play();
}

/// <summary>Plays a sequence that the template wrote down.</summary>
[TemplateName("PlaySequence")]
public sealed class UiViewAnim_AnimationSequencerController : UiViewAnimation
{
    public Sequence Active = null!;

    public override async Task Play()
    {
        Active.Play();
        while (Active.Alive() && Active.IsPlaying)
            await Async.NextFrame();
    }
}

/// <summary>The window springs up while the ground behind it darkens; at any speed of the game.</summary>
[TemplateName("PopupOpen")]
public sealed class UiViewAnim_PopupOpen : UiViewAnimation
{
    private const float Seconds = 0.15f;
    private const float Read = 0.3f; // it asks something, often for a price

    public SceneObject panel = null!;
    public Image bg = null!;

    public override Task Play()
    {
        Pointer.Ignore(Read);
        UiSound.WindowOpens.Play();
        Tween.Scale(panel, 1).From(0.8f).In(Seconds).RealTime();
        Tween.Value(0.1f, 0.93f, alpha => bg.Alpha = alpha).In(Seconds).On(bg.Object).RealTime();
        return Async.RealDelay(Seconds);
    }
}

/// <summary>All of the view fades in while its window springs up; at any speed of the game.</summary>
[TemplateName("WindowOpen"), Needs(typeof(UiGroup))]
public sealed class UiViewAnim_WindowOpen : UiViewAnimation
{
    private const float Seconds = 0.15f;

    /// <summary>Pages have none, and come and go in silence.</summary>
    public SceneObject? panel;

    public override Task Play()
    {
        Pointer.Ignore(Seconds);
        var group = Object.Get<UiGroup>()!;
        group.BlocksTouch = true;
        if (panel is not null)
        {
            UiSound.WindowOpens.Play();
            Tween.Scale(panel, 1).From(0.8f).In(Seconds).With(Ease.OutBack).RealTime();
        }
        return Tween.Value(0, 1, alpha => group.Alpha = alpha).In(Seconds).On(Object).RealTime().AsTask();
    }
}

/// <summary>All of the view fades out, faster than it came, and takes no more touches.</summary>
[TemplateName("WindowClose"), Needs(typeof(UiGroup))]
public sealed class UiViewAnim_WindowClose : UiViewAnimation
{
    public float seconds = 0.1f;

    public override Task Play()
    {
        if (Object.Get<UiViewAnim_WindowOpen>() is { panel: not null })
            UiSound.WindowCloses.Play();
        var group = Object.Get<UiGroup>()!;
        group.BlocksTouch = false;
        return Tween.Value(group.Alpha, 0, alpha => group.Alpha = alpha).In(seconds).With(Ease.InQuad).On(Object).RealTime().AsTask();
    }
}
