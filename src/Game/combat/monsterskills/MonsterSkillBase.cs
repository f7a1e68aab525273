using System.Collections;
using Bramwick.ActionTool;

namespace HVT;

/// <summary>
/// Base of monster skills, configured by a table row. A skill runs in phases, e.g. start, attack and end. A boss can have an
/// animation for each phase, which determines its duration and the time of the hit. Otherwise, the durations are fixed.
/// </summary>
public abstract class MonsterSkillBase : CoolTimeSkill
{
    protected MonsterController Monster => (MonsterController)activator!;

    protected static PC Player => Game.Current.CurPlayer;

    protected bool IsBoss => Monster.MonsterType == EMonsterType.Boss;

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        Configure(MonsterSkillInfo!);
    }

    /// <summary>Applies the table row for the current level.</summary>
    protected abstract void Configure(MonsterSkillInfo row);

    /// <summary>Creates a phase that plays an animation. Returns null if the monster doesn't have this animation.</summary>
    protected MonsterSkillAnimator? CreateAnimOrNull(string animName, int index, MonsterController monster, Action? actionOrNull = null)
    {
        var name = MonsterSkillInfo!.ChangeAnimationNameIfOverride(animName, index);
        return monster.Actor.GetActionData(name) is null ? null : new MonsterSkillAnim_Actor(this, name, actionOrNull);
    }

    /// <summary>
    /// Creates the phases of a skill from a boss's animations, e.g. "rush_multi_start", "rush_multi_move" and
    /// "rush_multi_end". Returns <paramref name="fallback"/> if the monster isn't a boss or has no start animation.
    /// </summary>
    protected MonsterSkillPhases CreatePhases(string name, string middleSuffix, MonsterSkillPhases fallback, Action? onMiddleHit = null, Action? onEndHit = null) => !IsBoss
        ? fallback
        : MonsterSkillPhases.CreateFromAnimations(CreateAnimOrNull(name + "_start", 0, Monster), CreateAnimOrNull($"{name}_{middleSuffix}", 1, Monster, onMiddleHit),
            CreateAnimOrNull(name + "_end", 2, Monster, onEndHit), fallback);

    protected T Affector<T>(EDamageTagFlag tag = EDamageTagFlag.None) where T : DamageAffector, new()
    {
        var affector = Object.GetOrAdd<T>();
        (affector.DamageRate, affector.DamageTag) = (MonsterSkillInfo!.GetDamageRate(Level), tag);
        return affector;
    }

    protected static Template? LoadTemplate(string path) => path.Length > 0 ? ResourceManager.LoadAsset<Template>(path) : null;
}

/// <summary>A phase of a monster's skill: plays an animation and runs an action, e.g. a hit.</summary>
public abstract class MonsterSkillAnimator
{
    protected Action? m_action;

    /// <summary>Plays the animation, and runs the action at the time of the hit. Returns the duration in seconds.</summary>
    public abstract float PlayAnim(Damageable damageable);

    public void SetAction(Action action) => m_action = action;
}

public sealed class MonsterSkillAnim_Actor : MonsterSkillAnimator
{
    private readonly Skill m_routineOwner;
    private readonly string animationName;

    public MonsterSkillAnim_Actor(Skill owner, string animationName, Action? action = null) =>
        (m_routineOwner, this.animationName, m_action) = (owner, animationName, action);

    public override float PlayAnim(Damageable damageable)
    {
        var actor = ((MonsterController)damageable).Actor;
        if (actor.PlayAction(animationName) is not { } action)
            return 0;
        if (m_action is not null)
            m_routineOwner.StartCoroutine(HitAfterDelay(actor.FindMarker(EMarkerType.Default_1)?.Data.Time ?? 0));
        return action.Duration;
    }

    private IEnumerator HitAfterDelay(float delay)
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        m_action!();
    }
}

public sealed class MonsterSkillAnim_Script : MonsterSkillAnimator
{
    private const float RecoveryTime = 0.15f; // seconds that an elite pauses after the hit

    private readonly float m_duration;
    private readonly string _animationName;
    private readonly bool _hasWindUp;

    /// <param name="animationName">The animation to play. If the monster doesn't have it, a hit plays the default attack animation.</param>
    /// <param name="windUp">Whether elites play a wind-up before the hit. Not needed if the skill shows another warning.</param>
    public MonsterSkillAnim_Script(float duration, Action? action = null, string animationName = "", bool windUp = true)
    {
        m_duration = duration == 0 ? float.Epsilon : duration; // a phase without a duration lasts a single frame
        (m_action, _animationName, _hasWindUp) = (action, animationName, windUp);
    }

    public override float PlayAnim(Damageable damageable)
    {
        if (damageable is MonsterController { IsDead: false } monster)
        {
            if (m_action is null)
                monster.Show(_animationName);
            else if (monster.PlayAttackAnimation(_animationName, windUp: _hasWindUp && monster.MonsterType == EMonsterType.Elite) is > 0 and var hitTime)
            {
                monster.StartCoroutine(HitAfterDelay(monster, hitTime));
                return Math.Max(m_duration, hitTime + RecoveryTime);
            }
        }
        m_action?.Invoke();
        return m_duration;
    }

    private IEnumerator HitAfterDelay(MonsterController elite, float delay)
    {
        yield return Wait.Seconds(delay);
        if (!elite.IsDead)
            m_action!();
    }
}

/// <summary>Base of skills with one animation and one attack.</summary>
public abstract class MonsterSkillBase_OneAnimationOneEvent : MonsterSkillBase
{
    private MonsterSkillAnimator m_anim = null!;

    public abstract string AnimationName { get; }

    public abstract void Attack();

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        m_anim = (IsBoss ? CreateAnimOrNull(AnimationName, 0, Monster, Attack) : null) ?? new MonsterSkillAnim_Script(0, Attack, AnimationName);
    }

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(m_anim.PlayAnim(activator!));
    }
}

/// <summary>The three phases of a skill. Each lasts as long as the boss's animation, or for a fixed time.</summary>
public sealed class MonsterSkillPhases
{
    public MonsterSkillAnimator Start { get; private init; } = null!;

    public MonsterSkillAnimator Middle { get; private init; } = null!;

    public MonsterSkillAnimator End { get; private init; } = null!;

    /// <summary>Whether each phase lasts for a fixed time. Otherwise, it lasts as long as the boss's animation.</summary>
    public bool HasFixedDurations { get; private init; }

    public static MonsterSkillPhases CreateFromAnimations(MonsterSkillAnimator? start, MonsterSkillAnimator? middle, MonsterSkillAnimator? end, MonsterSkillPhases fallback) =>
        start is null ? fallback : new() { Start = start, Middle = middle ?? new MonsterSkillAnim_Script(0), End = end ?? new MonsterSkillAnim_Script(0) };

    public static MonsterSkillPhases CreateWithFixedDurations(MonsterSkillAnim_Script start, MonsterSkillAnim_Script middle, MonsterSkillAnim_Script end) =>
        new() { Start = start, Middle = middle, End = end, HasFixedDurations = true };
}

/// <summary>Base of skills that fire volleys at the hero. The direction is set once, before the first volley.</summary>
public abstract class MonsterSkillBase_Shot : MonsterSkillBase
{
    private MonsterSkillPhases _phases = null!;

    protected MonsterAction_MultiShot action_multiShot { get; } = new();

    /// <summary>Whether each volley has its own animation. Otherwise, one animation starts all volleys.</summary>
    protected bool PlayAnimationPerAttack { get; set; } = true;

    protected override void Configure(MonsterSkillInfo row)
    {
        action_multiShot.Setup(row.res_projectile);
        action_multiShot.launcher = Object.GetOrAdd<ProjectileLauncher>();
        action_multiShot.affector = Affector<DamageTargetAffector>(EDamageTagFlag.Projectile);
    }

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        var fixedPhases = MonsterSkillPhases.CreateWithFixedDurations(new(0), new(0, Attack), new(0));
        _phases = CreatePhases("multishot", "attack", fixedPhases, Attack);
    }

    public virtual void Attack()
    {
        if (PlayAnimationPerAttack)
            action_multiShot.Shot(activator!);
        else
            StartCoroutine(action_multiShot.ShootCo(activator!));
    }

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(_phases.Start.PlayAnim(activator!));
        action_multiShot.SetFront(Player.Position - Monster.Position);
        if (PlayAnimationPerAttack)
        {
            StartCoroutine(action_multiShot.ShootCo(Monster, _phases.Middle));
            yield return Wait.Seconds(action_multiShot.Duration);
        }
        else
            yield return Wait.Seconds(_phases.Middle.PlayAnim(activator!));
        yield return Wait.Seconds(_phases.End.PlayAnim(activator!));
    }
}

/// <summary>Base of skills that summon monsters. Not available in the first seconds after the monster has spawned.</summary>
public abstract class MonsterSkillBase_Summon : MonsterSkillBase_OneAnimationOneEvent
{
    private float m_lifeTimer;

    protected float m_delay = 10; // seconds until the first use

    protected MonsterAction_SummonMonster action_summonMonster { get; } = new();

    public override string AnimationName => "summon";

    public override bool CanActivate() => Game.Current.AllowsSummons && base.CanActivate() && m_delay <= m_lifeTimer;

    public override void Setup(MonsterSkillInfo info)
    {
        base.Setup(info);
        m_lifeTimer = 0;
    }

    public override void Tick(float step)
    {
        base.Tick(step);
        m_lifeTimer += step;
    }

    public override void Attack() => action_summonMonster.Activate(Monster);
}
