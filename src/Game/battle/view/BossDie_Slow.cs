namespace HVT;

/// <summary>Plays the death animation of a boss in slow motion.</summary>
public sealed class BossDie_Slow : Component
{
    private const float SlowMotionFactor = 0.3f;

    private bool _isSlowed;

    public Animator? animator;

    /// <summary>Animation state to slow down.</summary>
    public string State = "die";

    protected override void OnCreate() => animator ??= Object.GetInChildren<Animator>(includeInactive: true);

    protected override void OnUpdate() => Set(animator is { } it && it.State() == State && !it.IsFinished());

    protected override void OnDisable() => Set(false);

    private void Set(bool slow)
    {
        if (slow == _isSlowed)
            return;
        _isSlowed = slow;
        IngameManager.GetInstanceOrNull()?.SetSlowMotion(slow ? SlowMotionFactor : 1);
    }
}
