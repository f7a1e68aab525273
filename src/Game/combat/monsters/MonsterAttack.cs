namespace HVT;

/// <summary>A monster's basic attack, with a minimum time between two attacks.</summary>
public abstract class MonsterAttack
{
    protected float m_timer;
    protected float m_attackInterval; // seconds

    public MonsterController Monster { get; protected set; } = null!;

    public abstract void Update(float step);
}

/// <summary>Attacks as soon as the hero is in range. The attack interval also elapses while the monster walks.</summary>
public sealed class MonsterMeleeAttack : MonsterAttack
{
    public void Setup(MonsterController monster, float interval) => (Monster, m_attackInterval, m_timer) = (monster, interval, 0);

    public override void Update(float step)
    {
        m_timer += step;
        if (m_timer < m_attackInterval || !Monster.view!.ColliderEnabled || !Monster.IsPlayerInMeleeAttackRange())
            return;
        m_timer = 0;
        if (!Monster.IsUsingSkill) // don't interrupt the animation of a skill
            Monster.PlayAttackAnimation();
        Game.Current.Attack(Monster, Game.Current.CurPlayer, new SkillDamageData(1));
    }
}

/// <summary>Attacks with a ranged skill, but ignores that skill's cooldown.</summary>
public sealed class MonsterRangeAttack : MonsterAttack
{
    private float m_shotRadius;
    private Skill m_shot = null!;

    public void Setup(MonsterController monster, float interval, float shotRadius, Skill shot) =>
        (Monster, m_attackInterval, m_timer, m_shotRadius, m_shot) = (monster, interval, 0, shotRadius, shot);

    public override void Update(float step)
    {
        m_timer += step;
        var offset = Game.Current.CurPlayer.Position - Monster.Position;
        if (m_timer < m_attackInterval || offset.Length() >= m_shotRadius)
            return;
        m_timer = 0;
        Monster.view!.LookAt(offset);
        m_shot.Activate();
    }
}
