using System.Collections;

namespace HVT;

/// <summary>Base of jump attacks. A marker shows where the monster will land and deal damage.</summary>
public abstract class MonsterSkillBase_Leap : MonsterSkillBase
{
    private const float m_guideTime = 1; // seconds that the landing marker is visible before the last phase, the landing

    private readonly MonsterAction_ColliderActive action_collision = new();
    private readonly MonsterAction_DamageRange action_damageRange = new();
    private readonly MonsterAction_SpawnObject action_guideCircle = new() { destroyAfterTime = m_guideTime };
    private float m_flyTime = 4;
    private float m_dmgRange;
    private MonsterSkillPhases _phases = null!;
    private Handle<PoolableGameObject> _landingMarker;

    protected MonsterAction_MoveToPlayer action_move { get; } = new();

    /// <summary>Seconds until the highest point of the jump. Only used by monsters without a jump animation.</summary>
    protected virtual float RiseTime => 0;

    protected override void Configure(MonsterSkillInfo row)
    {
        m_flyTime = row.param2.ToTime();
        m_dmgRange = row.GetRange(Level) * 0.01f;
        action_damageRange.damageAffector = Affector<DamageRangeAffector>();
        action_damageRange.Setup(row.GetDamageRate(Level), m_dmgRange, LoadTemplate(row.res_dmg_eff));
        action_guideCircle.targetTemplate = LoadTemplate(row.res_1);
    }

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        var fixedPhases = MonsterSkillPhases.CreateWithFixedDurations(new(RiseTime), new(m_flyTime, animationName: "skyattack_start"), new(0.5f, Attack, windUp: false));
        _phases = CreatePhases("skyattack", "idle", fixedPhases, onEndHit: Attack);
        action_guideCircle.destroyAfterTime = m_guideTime + (_phases.HasFixedDurations ? 0 : Monster.GetHitTime("skyattack_end"));
    }

    public void Attack() => action_damageRange.Activate(Monster, Monster.Position);

    /// <summary>Hides the marker if the monster dies during the jump.</summary>
    public override void OnRemoved() => ResourceManager.Destroy(_landingMarker.Get()?.Object);

    protected abstract float GetTakeoffDuration(float phaseDuration);

    protected abstract void MoveToLandingPosition();

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(GetTakeoffDuration(_phases.Start.PlayAnim(activator!)));

        _phases.Middle.PlayAnim(activator!);
        action_collision.Activate(false, Monster);
        yield return Wait.Seconds(m_flyTime - m_guideTime);

        MoveToLandingPosition();
        _landingMarker = action_guideCircle.Activate(Monster, Monster.Position)?.Get<PoolableGameObject>();
        if (_phases.HasFixedDurations)
            StartCoroutine(PlayLandingAnimation());
        yield return Wait.Seconds(m_guideTime);

        var end = _phases.End.PlayAnim(activator!);
        if (Monster.Actor.FindEventWithTag(Bramwick.ActionTool.EEventTag.DamageEffect) is { } impact)
            impact.Scale = new(m_dmgRange);
        action_collision.Activate(true, Monster);
        yield return Wait.Seconds(end);
    }

    /// <summary>Starts the landing animation early, so that the monster touches the ground when the damage is dealt.</summary>
    private IEnumerator PlayLandingAnimation()
    {
        yield return Wait.Seconds(m_guideTime - Monster.GetHitTime("skyattack_end"));
        Monster.Show("skyattack_end");
    }
}

/// <summary>The monster jumps onto the hero.</summary>
public sealed class MonsterSkill_SkyAttack : MonsterSkillBase_Leap
{
    private float m_jumpTime = 1;

    protected override float RiseTime => m_jumpTime;

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        m_jumpTime = row.param1.ToTime();
    }

    protected override float GetTakeoffDuration(float phaseDuration) => m_jumpTime;

    protected override void MoveToLandingPosition() => action_move.Activate(Monster, time: 0);
}

/// <summary>The monster jumps toward the hero, up to a maximum distance.</summary>
public sealed class MonsterSkill_JumpAttackSplashDamage : MonsterSkillBase_Leap
{
    private float m_jumpDistance = 1;

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        m_jumpDistance = row.param1 * 0.01f;
    }

    protected override float GetTakeoffDuration(float phaseDuration) => phaseDuration;

    protected override void MoveToLandingPosition() => action_move.Activate(Monster, m_jumpDistance, 0);
}

/// <summary>The monster disappears, then reappears near the hero.</summary>
public sealed class MonsterSkill_HideAndAttack : MonsterSkillBase
{
    private const float m_jumpTime = 1;

    private readonly MonsterAction_ColliderActive action_collision = new();
    private readonly MonsterAction_MoveToPlayer action_move = new();
    private float m_flyTime = 4;
    private float m_distanceFromPlayer;
    private MonsterSkillPhases _phases = null!;

    protected override void Configure(MonsterSkillInfo row) => (m_flyTime, m_distanceFromPlayer) = (row.duration_time.ToTime(), row.GetRange(Level) * 0.01f);

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        var fixedPhases = MonsterSkillPhases.CreateWithFixedDurations(new(m_jumpTime, animationName: "hide_and_attack_start"), new(m_flyTime), new(0.5f, animationName: "hide_and_attack_end"));
        _phases = CreatePhases("hide_and_attack", "idle", fixedPhases);
    }

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(_phases.Start.PlayAnim(activator!));
        _phases.Middle.PlayAnim(activator!);
        action_collision.Activate(false, Monster);
        PlaySmokeEffect();
        yield return Wait.Seconds(m_flyTime);
        var end = _phases.End.PlayAnim(activator!);
        action_move.MoveToNearPlayer(Monster, m_distanceFromPlayer);
        PlaySmokeEffect();
        action_collision.Activate(true, Monster);
        yield return Wait.Seconds(end);
    }

    /// <summary>Shows a smoke effect. Bosses have their own animations instead.</summary>
    private void PlaySmokeEffect()
    {
        if (_phases.HasFixedDurations)
            Effects.Play("Effect/Monster_Skills/fx_mon_spawn_00", Monster.Position);
    }
}
