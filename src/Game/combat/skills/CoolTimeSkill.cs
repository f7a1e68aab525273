namespace HVT;

/// <summary>A skill with a cooldown. If its table row has no cooldown, the skill can only be activated once.</summary>
public abstract class CoolTimeSkill : Skill
{
    private float m_coolTimer;
    private float m_coolTime;
    private float reduction;
    private bool m_enable;
    private int m_activeCount;

    /// <summary>Cooldown in seconds, after the owner's cooldown reduction.</summary>
    public float CoolTime { get; private set; }

    public float CoolTimeLeft => CoolTime - m_coolTimer;

    public override bool CanActivate() => base.CanActivate() && (m_enable ? CoolTime <= m_coolTimer : m_activeCount == 0);

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        InitCooldown(info.cool_time);
    }

    public override void Setup(MonsterSkillInfo info)
    {
        base.Setup(info);
        InitCooldown(info.cool_time);
    }

    private void InitCooldown(int milliseconds)
    {
        m_activeCount = 0;
        SetOriginCooltime(milliseconds.ToTime());
        RefreshCooltime();
    }

    public void SetOriginCooltime(float seconds)
    {
        m_enable = seconds > 0;
        m_coolTime = m_enable ? seconds : float.PositiveInfinity;
    }

    public void RefreshCooltime() => CoolTime = m_coolTime * (1 - reduction);

    public void SetCooltimeReduction(float value)
    {
        reduction = value;
        RefreshCooltime();
    }

    public void ResetCooltimeTimer() => m_coolTimer = 0;

    public override void Tick(float step) => m_coolTimer += step;

    public override void OnLevelChanged() => m_coolTimer = 0;

    public override void Activate()
    {
        m_activeCount++;
        m_coolTimer -= CoolTime;
        base.Activate();
    }
}
