namespace HVT;

/// <summary>Health bar of a boss, shown instead of the experience bar. Recent damage stays visible in a pale color.</summary>
[ResourcePath("UI/Ingame/Canvas_BossHp")]
public sealed class Canvas_BossHp : UiView
{
    private const float RecentDamageShrinkDelay = 0.35f; // seconds after the last hit until the pale part of the bar shrinks
    private const float RecentDamageShrinkSpeed = 0.7f; // speed at which the pale part shrinks, in bar lengths per second

    private MonsterController? _boss;
    private float _shrinkDelayLeft;

    public Slider slider = null!;
    public Slider recentDamageSlider = null!;
    public Text textName = null!;

    /// <summary>Sets the boss whose health is shown. Call it again after the boss has revived.</summary>
    public void Setup(Damageable target)
    {
        DetachBoss();
        _boss = (MonsterController)target;
        _boss.onHpChanged += OnHpChanged;
        _boss.onDead += OnBossDead;
        recentDamageSlider.Value = slider.Value = _boss.HpRate;
        textName.Value = Game.Current.Rank;
    }

    private void OnHpChanged(Damageable boss)
    {
        slider.Value = boss.HpRate;
        _shrinkDelayLeft = RecentDamageShrinkDelay;
    }

    private void OnBossDead(Damageable boss) => DetachBoss();

    private void DetachBoss()
    {
        if (_boss is null)
            return;
        _boss.onHpChanged -= OnHpChanged;
        _boss.onDead -= OnBossDead;
        _boss = null;
    }

    protected override void OnUpdate()
    {
        _shrinkDelayLeft -= Time.Delta;
        if (_shrinkDelayLeft <= 0 || recentDamageSlider.Value < slider.Value)
            recentDamageSlider.Value = Math.Max(slider.Value, recentDamageSlider.Value - RecentDamageShrinkSpeed * Time.Delta);
    }

    protected override void OnDestroy()
    {
        DetachBoss();
        base.OnDestroy();
    }
}
