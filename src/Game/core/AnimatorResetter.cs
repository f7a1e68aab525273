namespace Bramwick.Core;

/// <summary>Puts an animation back to its first state each time the object is switched on, in that very frame. Nobody uses it yet.</summary>
public sealed class AnimatorResetter : Component
{
    public Animator? anim;

    private string defaultState = "";

    protected override void OnCreate()
    {
        if (anim is null)
            return;
        anim.KeepState = true;
        defaultState = anim.State();
    }

    protected override void OnEnable()
    {
        if (anim is null)
            return;
        anim.Play(defaultState);
        anim.Advance(0);
    }
}
