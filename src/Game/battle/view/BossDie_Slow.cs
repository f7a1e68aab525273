namespace HVT;

/// <summary>Plays the death animation of a boss in slow motion.</summary>
public sealed class BossDie_Slow : Component
{
    private const float Slow = 0.3f;

    private bool _slow;

    public Animator? animator;

    /// <summary>Animation state to slow down.</summary>
    public string State = "die";

    protected override void OnCreate() => animator ??= Object.GetInChildren<Animator>(includeInactive: true);

    protected override void OnUpdate() => Set(animator is { } it && it.State() == State && !it.Finished());

    protected override void OnDisable() => Set(false);

    private void Set(bool slow)
    {
        if (slow == _slow)
            return;
        _slow = slow;
        IngameManager.GetInstanceOrNull()?.SetSlowMotion(slow ? Slow : 1);
    }
}
