namespace Bramwick.Core;

/// <summary>
/// Restarts the animator in its initial state each time the object is enabled. The first frame already shows that state.
/// Currently unused.
/// </summary>
public sealed class AnimatorResetter : Component
{
    public Animator? anim;

    private string defaultState = "";

    protected override void OnCreate()
    {
        if (anim is null)
            return;
        anim.KeepStateOnDisable = true;
        defaultState = anim.GetState();
    }

    protected override void OnEnable()
    {
        if (anim is null)
            return;
        anim.Play(defaultState);
        anim.Advance(0);
    }
}
