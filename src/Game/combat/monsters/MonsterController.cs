using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>
/// A monster, configured by its table row. It walks to the hero, attacks him and uses skills. Monsters are pooled, so
/// <see cref="Init"/> has to reset everything.
/// </summary>
public partial class MonsterController : CharacterBase, IMarkerEventListener, IKnockbackable
{
    private const float MeleeRange = 0.6f; // distance from the edge of the monster's body to the center of the hero
    private const int AttackAnimationLayer = 1;

    private MonsterAttack? m_attack;
    private SpriteModel? _spriteModel;
    private Animator? _anim;
    private bool _isPlayingAttackAnimation;
    private float _landingTimeLeft; // seconds left of the landing animation

    public MonsterInfo Info { get; private set; } = null!;

    public int Level { get; private set; }

    public float ShotRadius { get; private set; } = 1.3f;

    /// <summary>Whether the monster walks to the hero. Otherwise, it keeps the velocity that its wave has set.</summary>
    public bool FollowPlayer { get; set; }

    public EBossType BossType { get; set; }

    public MonsterLinker? m_linker { get; internal set; }

    public EMonsterType MonsterType => Info.type;

    public bool m_immuneKnockback { get; private set; }

    public bool IsTrap => Info.type is EMonsterType.Block or EMonsterType.Obstacle;

    /// <summary>Whether this monster was summoned by another monster.</summary>
    public bool SpawnedByMonster => m_linker is not null && m_linker.Spawner != this;

    public Actor Actor { get; private set; } = null!;

    protected static PC Player => Game.Current.CurPlayer;

    public static MonsterController CreateMonster(int key, int level)
    {
        var info = Table.Monster[key];
        var monster = ResourceManager.Instantiate<MonsterController>("Monsters/Base/monsterBase" + info.type switch
        {
            EMonsterType.Normal when info.size == EMonsterSize.S => "_small",
            EMonsterType.Elite => "_elite",
            EMonsterType.Boss => "_boss",
            EMonsterType.Wall => "_wall",
            EMonsterType.Block => "_block",
            EMonsterType.Obstacle => "_obstacle",
            _ => "",
        })!;
        monster.Init(key, level);
        return monster;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Actor = Object.Get<Actor>()!;
    }

    public virtual void Init(int key, int level)
    {
        // A raid boss that revives is initialized again, so remove its previous skills first.
        ReleaseSkillsAndAttack();
        _knockbacks.Clear();
        _currentMove.SecondsLeft = _landingTimeLeft = 0;
        m_isKnockback = false;
        m_linker = null;
        FollowPlayer = true;
        BossType = EBossType.None;
        (Info, Level) = (Table.Monster[key], level);
        InitStats();
        InitDamageable();
        _deathAnimationTime = -1;
        m_immuneKnockback = Info.type is EMonsterType.Elite or EMonsterType.Boss or EMonsterType.Block or EMonsterType.Obstacle;
        ShotRadius = Info.attack_range * 0.01f;
        InitVisual();
        if (Info.skill_group > 0)
            InitSkills(Table.MonsterSkillGroup[Info.skill_group]);
        m_attack = CreateAttack();
        if (!IsTrap)
            Game.Current.Register(this);
    }

    private void InitStats()
    {
        var (consts, stageStats, levelsGained) = (Table.Const, Game.Current.GlobalStageStatus, Level - 1);
        Status.Clear();
        Status.SetMaxValue(EStat.CritChance, consts.max_ability_critical_chance.ToRate());
        Status.SetMaxValue(EStat.CritDamage, consts.max_ability_critical_damage.ToRate());
        Status.SetMaxValue(EStat.Defence, consts.max_ability_armor.ToRate());
        Add(EStat.Damage, Info.dmg + Info.level_dmg * levelsGained);
        Add(EStat.CritChance, Info.critical_rate.ToRate());
        Add(EStat.CritDamage, Info.critical_dmg.ToRate());
        Add(EStat.Defence, Info.armor.ToRate());
        MaxHp = Hp = Math.Max(1, (int)((Info.hp + Info.level_hp * levelsGained) * (1 + stageStats.GetValue(EGlobalStat.MonsterHpIncrement))));
        Movement.MoveSpeed = (1 + stageStats.GetValue(EGlobalStat.MonsterSpeedIncrement)) * Info.move_speed * 0.01f;

        void Add(EStat stat, float value) => Status.AddModifier(stat, new StatModifier(value, EModifierType.Flat, Info));
    }

    private void InitVisual()
    {
        Actor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(Info.resource_path));
        var model = Actor.Renderer!.Object;
        _spriteModel = model.GetInChildren<SpriteModel>(includeInactive: true);
        _anim = model.GetInChildren<Animator>(includeInactive: true);
        model.LocalPosition = new Vector2(0, -Radius); // align the feet with the bottom of the collider
        view!.SetModel(model);
        if (Info.type == EMonsterType.Obstacle && model.GetInChildren<AnchorRotationWithFlip>() is { } anchorRotation)
            anchorRotation.Target = Player.Object;
        view.SetColliderEnable(true);

        // Start at a random time, so that the monsters of a group don't walk in sync.
        Actor.PlayLoopAction("move");
        var startTime = GlobalRandom.Value * (Actor.GetActionData("move")?.Duration ?? 0);
        Actor.UpdateTime(startTime);
        _anim?.Advance(startTime);
    }

    private MonsterAttack? CreateAttack()
    {
        var interval = Info.attack_speed.ToTime();
        if (Info.attack_type == EAttackType.melee)
        {
            var meleeAttack = PoolManager.Instance.GetClass<MonsterMeleeAttack>();
            meleeAttack.Setup(this, interval);
            return meleeAttack;
        }
        if (Info.attack_type != EAttackType.range)
            return null;
        shot = SkillFactory.CreateNewSkill(Table.MonsterSkill[Info.range_skill], 1);
        shot.SetActivator(this);
        var attack = PoolManager.Instance.GetClass<MonsterRangeAttack>();
        attack.Setup(this, interval, ShotRadius, shot);
        return attack;
    }

    protected override void OnUpdate()
    {
        var step = Time.Delta;
        if (step <= 0)
            return;
        UpdateForcedMovement(step);
        StopFinishedAttackAnimation();
        if (IsDead)
        {
            UpdateDeath(step);
            return;
        }
        _landingTimeLeft -= step;
        if (CanMove())
            UpdateMove();
        else
            SetVelocity_(Vector2.Zero); // TargetVelocity stays unchanged, so that the monster can continue later
        UpdateAttack(step);
        if (!IsDead)
            UpdateSkill(step);
    }

    protected virtual bool CanMove() => _landingTimeLeft <= 0 && _currentMove.SecondsLeft <= 0 && !m_isKnockback && m_currentActivatingSkill is null;

    protected virtual void UpdateMove()
    {
        if (!FollowPlayer)
        {
            SetVelocity_(Movement.TargetVelocity);
            view!.LookAt(Movement.TargetVelocity);
            return;
        }
        var offset = Player.Position - Position;
        if (IsPlayerInMeleeAttackRange())
            SetVelocity_(Vector2.Zero);
        else
            SetVelocity(Util.NormalizeOrZero(offset) * Movement.MoveSpeed);
        view!.LookAt(offset);
    }

    public bool IsPlayerInMeleeAttackRange()
    {
        var range = Radius + MeleeRange;
        return Vector2.DistanceSquared(Position, Player.Position) < range * range;
    }

    protected virtual void UpdateAttack(float step)
    {
        if (m_playerTouchSkill is { IsActivating: false } && IsPlayerInMeleeAttackRange())
            m_playerTouchSkill.Activate();
        m_attack?.Update(step);
    }

    public override void TakeDamage(int damage)
    {
        base.TakeDamage(damage);
        Effects.Play("Effect/Etc/hitEff", Position);
        SoundController.Instance.PlaySoundByKey(Info.hit_sound);
        FlashWhite();
        _anim?.Play("hit", 2);
        m_linker?.OnDamaged(this, damage);
    }

    protected virtual void FlashWhite() => _spriteModel?.FlashWhite();

    /// <summary>Shows a damage number. Its size depends on the damage, relative to the highest damage the hero has dealt.</summary>
    public void ShowDamageText(int damage, bool crit)
    {
        if (crit)
            BattleSound.CriticalHit.Play();
        var size = 1f;
        if (!crit && PC.s_highestDamageHit >= 1)
            size = 0.6f + 0.4f * Math.Clamp(((float)damage / PC.s_highestDamageHit - 0.4f) / 0.6f, 0, 1);
        IngameManager.Instance.Ui?.ShowDamage(Position, damage, crit, 0.2f + 0.2f * Radius, size);
    }

    /// <summary>Plays an attack animation on top of the walk animation.</summary>
    /// <param name="windUp">Plays the animation from the start, so that the player can react. Otherwise skips to the hit.</param>
    /// <returns>Seconds until the hit.</returns>
    public float PlayAttackAnimation(string animationName = "", bool windUp = false)
    {
        if (Actor.GetActionData(animationName) is null)
            animationName = "attack";
        var hitTime = GetHitTime(animationName);
        _anim?.Play(animationName, AttackAnimationLayer, windUp ? 0 : Math.Max(0, hitTime - 0.08f));
        _isPlayingAttackAnimation = true;
        return windUp ? hitTime : 0;
    }

    /// <summary>Stops a finished attack animation. Its last frame would otherwise distort the walk animation.</summary>
    private void StopFinishedAttackAnimation()
    {
        if (!_isPlayingAttackAnimation || _anim?.IsFinished(AttackAnimationLayer) == false)
            return;
        _isPlayingAttackAnimation = false;
        _anim?.Stop(AttackAnimationLayer);
    }

    /// <summary>Plays the animation with this name, if the monster has it.</summary>
    public void Show(string animationName)
    {
        if (Actor.GetActionData(animationName) is not null)
            Actor.PlayAction(animationName);
    }

    /// <summary>Plays the landing animation of a boss that drops from the sky. The boss can't move meanwhile.</summary>
    public void PlayLandingAnimation()
    {
        if (Actor.GetActionData("skyattack_end") is not null)
            _landingTimeLeft = Actor.PlayAction("skyattack_end", () => Actor.PlayLoopAction("move"))?.Duration ?? 0;
    }

    /// <summary>Returns the time from the start of an attack animation to its hit, in seconds.</summary>
    public float GetHitTime(string animationName) => Actor.GetActionData(animationName) is { GameDesignData: [{ Time: var time }, ..] } ? time : 0;

    public void PlayAnim(string state, bool loop)
    {
        if (loop)
            Actor.PlayLoopAction(state);
        else
            Actor.PlayAction(state);
    }

    public void OnMarkerEventInvoke(EMarkerType signal) => m_currentActivatingSkill?.OnMarker(signal);
}
