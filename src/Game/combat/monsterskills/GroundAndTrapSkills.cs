using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Base of skills that create damage areas.</summary>
public abstract class MonsterSkillBase_Ground : MonsterSkillBase_OneAnimationOneEvent
{
    protected MonsterAction_DOTGround action_dotGround { get; } = new();

    protected override void Configure(MonsterSkillInfo row)
    {
        action_dotGround.damageAffector = Affector<DamageTargetAffector>();
        action_dotGround.key = row.res_projectile;
    }

    protected void CreateArea(Vector2 position) => action_dotGround.Activate(Monster).Object.Position = position;
}

/// <summary>Creates damage areas around the monster.</summary>
public sealed class MonsterSkill_AttackSplashDrop : MonsterSkillBase_Ground
{
    private const float PlacementDistance = 4;

    private int m_dotCount;

    public override string AnimationName => "attack_splash_drop";

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        m_dotCount = row.param1;
    }

    public override void Attack()
    {
        for (var i = 0; i < m_dotCount; i++)
            CreateArea(Monster.Position + MonsterActionUtil.GetShotDirection(EMultiShotAngleType.RandomSplit, Vector2.Zero, i, m_dotCount, 360) * PlacementDistance);
    }
}

/// <summary>Creates a damage area below the monster.</summary>
public sealed class MonsterSkill_PoisonArea : MonsterSkillBase_Ground
{
    public override string AnimationName => "";

    public override void Attack() => CreateArea(Monster.Position);
}

/// <summary>Leaves a trail of damage areas until the monster dies.</summary>
public sealed class MonsterSkill_MovePoisonArea : MonsterSkillBase_Ground
{
    private float m_interval = 0.1f; // seconds

    public override string AnimationName => "move_poison_area";

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        m_interval = row.param1.ToTime();
    }

    public override void Attack() => StartCoroutine(LeaveTrail());

    private IEnumerator LeaveTrail()
    {
        while (true)
        {
            CreateArea(Monster.Position);
            yield return Wait.Seconds(m_interval);
        }
    }
}

/// <summary>Breathes fire in a cone that turns with the monster.</summary>
public sealed class MonsterSkill_Flame : MonsterSkillBase_Ground
{
    public override string AnimationName => "flame";

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        action_dotGround.scale = row.GetRange(Level) * 0.01f;
    }

    public override void Attack() => action_dotGround.ActivateFlame(Monster);

    public override void Tick(float step)
    {
        base.Tick(step);
        if (action_dotGround.dot is { } flame)
            flame.Object.Rotation = Util.SignedAngle(Monster.Movement.Front);
    }
}

/// <summary>Places mines around the monster.</summary>
public sealed class MonsterSkill_AttackMineSplash : MonsterSkillBase_OneAnimationOneEvent
{
    private const float PlacementDistance = 4;

    private readonly SkillAction_Triggerable action_mine = new();
    private int m_dotCount;

    public override string AnimationName => "attack_mine_splash";

    protected override void Configure(MonsterSkillInfo row)
    {
        m_dotCount = row.param1;
        action_mine.damageAffector = Affector<DamageRangeAffector>();
        action_mine.damageAffector.effect = LoadTemplate(row.res_dmg_eff);
        (action_mine.damageAffector.Radius, action_mine.projKey) = (row.param2 * 0.01f, row.res_projectile);
    }

    public override void Attack()
    {
        action_mine.damageAffector.Initialize(Monster, this);
        for (var i = 0; i < m_dotCount; i++)
            action_mine.Activate(Monster.Position + PositionGetterBase.GetRandomDirection() * PlacementDistance);
    }
}

/// <summary>Places thorns below the hero, unless there are some already.</summary>
public sealed class MonsterSkill_SummonThorn : MonsterSkillBase_OneAnimationOneEvent
{
    private readonly SkillAction_Triggerable action_thorn = new();

    public override string AnimationName => "summon_thorn";

    protected override void Configure(MonsterSkillInfo row)
    {
        action_thorn.damageAffector = Affector<DamageRangeAffector>();
        (action_thorn.damageAffector.Radius, action_thorn.projKey) = (row.param1 * 0.01f, row.res_projectile);
    }

    public override void Attack()
    {
        if (Thorn.ExistsNear(Player.Position, action_thorn.damageAffector.Radius))
            return;
        action_thorn.damageAffector.Initialize(Monster, this);
        action_thorn.Activate(Player.Position);
    }
}

/// <summary>After a delay, the monster explodes and dies.</summary>
public sealed class MonsterSkill_ExplosionArea : MonsterSkillBase_OneAnimationOneEvent
{
    private readonly MonsterAction_DamageRange action_damage = new();
    private float m_explodeDelay = 3; // seconds

    public override string AnimationName => "explosion_area";

    protected override void Configure(MonsterSkillInfo row)
    {
        m_explodeDelay = row.attack_speed.ToTime();
        action_damage.damageAffector = Affector<DamageRangeAffector>();
        action_damage.Setup(row.GetDamageRate(Level), row.GetRange(Level) * 0.01f, LoadTemplate(row.res_dmg_eff));
    }

    protected override IEnumerator Action()
    {
        if (!IsBoss)
            Monster.Show("explosion_area"); // the monster swells before it explodes
        yield return Wait.Seconds(m_explodeDelay);
        yield return base.Action();
    }

    public override void Attack()
    {
        action_damage.Activate(Monster, Monster.Position);
        Monster.Dead();
    }
}

public class MonsterSkill_SummonMonsters : MonsterSkillBase_Summon
{
    protected override void Configure(MonsterSkillInfo row)
    {
        m_delay = row.attack_speed.ToTime();
        (action_summonMonster.monsterKey, action_summonMonster.monsterCount) = (row.param1, Math.Max(1, row.param2));
        action_summonMonster.m_spawnDist = row.param3 * 0.01f;
        (action_summonMonster.linkDie, action_summonMonster.dieAction) = (true, MonsterLink_Die.EDieAction.Die);
    }
}

public sealed class MonsterSkill_SummonTraps : MonsterSkill_SummonMonsters;

/// <summary>Summons monsters only once. Damage to one of them is dealt to all, including the summoner.</summary>
public sealed class MonsterSkill_SummonMonsterOnce : MonsterSkill_SummonMonsters
{
    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        action_summonMonster.m_spawnDist = row.param4 * 0.01f;
        action_summonMonster.linkDamage = true;
        SetOriginCooltime(0);
    }
}
