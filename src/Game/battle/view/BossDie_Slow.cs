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

    protected override void OnUpdate() => SetSlowMotion(animator is { } it && it.GetState() == State && !it.IsFinished());

    protected override void OnDisable() => SetSlowMotion(false);

    private void SetSlowMotion(bool slow)
    {
        if (slow == _isSlowed)
            return;
        _isSlowed = slow;
        IngameManager.GetInstanceOrNull()?.SetSlowMotion(slow ? SlowMotionFactor : 1);
    }
}
