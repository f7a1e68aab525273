namespace HVT;

/// <summary>Slows the battle down while a boss plays its death.</summary>
public sealed class BossDie_Slow : Component
{
    private const float Slow = 0.3f;

    private bool _slow;

    public Animator? animator;

    /// <summary>The state that is worth the time.</summary>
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
