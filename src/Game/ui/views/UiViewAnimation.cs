using Emberwatch.Engine;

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

    public SceneObject panel = null!;
    public Image bg = null!;

    public override Task Play()
    {
        Tween.Scale(panel, 1).From(0.8f).In(Seconds).RealTime();
        Tween.Value(0.1f, 0.93f, alpha => bg.Alpha = alpha).In(Seconds).On(bg.Object).RealTime();
        return Async.RealDelay(Seconds);
    }
}
