namespace HVT;

/// <summary>Slows the battle down while a boss plays its death.</summary>
public sealed class BossDie_Slow : Component
{
    private const float Slow = 0.3f;

    private bool _slow;

    public Animator? animator;

    /// <summary>The state that is worth the time.</summary>
    public string State = "335_boss_cactus_die";

    protected override void OnUpdate() => Set(animator?.State() == State);

    protected override void OnDisable() => Set(false);

    private void Set(bool slow)
    {
        if (slow == _slow)
            return;
        _slow = slow;
        IngameManager.GetInstanceOrNull()?.SetSlowMotion(slow ? Slow : 1);
    }
}
