using System.Numerics;

namespace Bramwick.ActionTool;

public readonly record struct AnimationPlayInfo(string AnimationName, float Transition = 0, int Layer = 0, float NormalizedTimeOffset = 0);

/// <summary>Base class for models of actors. Has to be on the root object of the template.</summary>
public class RendererBase : Component
{
    /// <summary>World position from which projectiles are fired.</summary>
    public virtual Vector2 ProjFirePosition => Object.Position;

    public virtual void PlayAnimation(AnimationPlayInfo info) { }

    public virtual void UpdateTime(float flowTime) { }
}

/// <summary>A model with an <see cref="Animator"/>.</summary>
public class AnimatorRenderer : RendererBase
{
    public Animator? m_animator;
    private RigView? _rig;

    public override Vector2 ProjFirePosition =>
        _rig is not null && (_rig.TryGetAnchor("muzzle", out var place) || _rig.TryGetAnchor("weapon", out place)) ? place : base.ProjFirePosition;

    protected override void OnCreate()
    {
        m_animator ??= Object.GetInChildren<Animator>(includeInactive: true);
        _rig = Object.GetInChildren<RigView>(includeInactive: true);
        if (m_animator is not null)
            m_animator.KeepStateOnDisable = true;
    }

    /// <summary>Plays an animation and shows its first frame immediately. Doesn't restart a loop that is already playing.</summary>
    public override void PlayAnimation(AnimationPlayInfo info)
    {
        if (m_animator?.IsLooping(info.Layer) == true && m_animator.GetState(info.Layer) == info.AnimationName)
            return;
        if (m_animator is null || !m_animator.Play(info.AnimationName, info.Layer, info.NormalizedTimeOffset * m_animator.GetStateLength(info.AnimationName)))
            return;
        m_animator.Advance(0);
    }
}
