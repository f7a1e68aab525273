using System.Numerics;

namespace HVT;

public enum EPlayerState
{
    Idle = 0,
    Move = 1,
    Dead = 2,
}

/// <summary>
/// The hero on the battlefield. All party members share this object: switching heroes loads the data of another member,
/// so other classes shouldn't cache any of it.
/// </summary>
public sealed partial class PC : CharacterBase
{
    private static readonly EStat[] s_skillStats = [EStat.CooltimeReduction, EStat.IncBuffDuration, EStat.IncBulletSpeed, EStat.IncBulletScale, EStat.IncAttackRange];

    private readonly List<Skill> m_skills = [];
    private EPlayerState _state = (EPlayerState)(-1);
    private Animator? _anim;
    private RigView? _rig;

    /// <summary>Highest damage of a non-critical skill hit. Damage numbers are scaled relative to it.</summary>
    public static int s_highestDamageHit { get; private set; }

    /// <summary>The party member who is currently fighting.</summary>
    public IngameCharacterCache Cache { get; private set; } = null!;

    public CharacterInfo Info => Cache.Info;

    public EPlayerState State => _state;

    public PCCollect? collect { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        collect = Object.Get<PCCollect>();
    }

    public void Init(IngameCharacterCache cache)
    {
        Cache = cache;
        Status = cache.Status; // shared, not copied: changes of the party member's stats also apply to the hero
        InitDamageable();
        MaxHp = cache.MaxHp;
        Movement.MoveSpeed = Info.GetMoveSpeed();
        foreach (var stat in Status.Keys)
            RefreshStat(stat);
        foreach (var stat in s_skillStats) // even if the new hero lacks the stat: that resets the previous hero's bonus
            RefreshStat(stat);
        RefreshStat(EStat.IncAcquireRange);
        SetRenderer(Info.resource_path);
        ResumeAllSkills();
        SetState(EPlayerState.Idle);
    }

    /// <summary>Applies the current value of a stat, e.g. to the movement speed or to the skills.</summary>
    public void RefreshStat(EStat stat)
    {
        var value = Status.GetValue(stat);
        switch (stat)
        {
            case EStat.IncAcquireRange:
                collect?.SetRadius(1 + value);
                break;
            case EStat.MaxHp:
                Cache.CalcMaxHp();
                SetMaxHp(Cache.MaxHp, maintainHpRate: true);
                break;
            case EStat.MoveSpeed:
                var bonus = HpRate < LowHealthBonusThreshold ? Status.GetValue(EStat.IncMovementUnder25) : 0;
                Movement.MoveSpeed = Info.GetMoveSpeed() * (1 + Status.GetPercentAdd(EStat.MoveSpeed) + bonus);
                break;
            case EStat.CooltimeReduction or EStat.IncBuffDuration or EStat.IncBulletSpeed or EStat.IncBulletScale or EStat.IncAttackRange:
                for (var i = 0; i < m_skills.Count; i++)
                    ApplyStat(stat, value, m_skills[i]);
                break;
        }
    }

    private static void ApplyStat(EStat stat, float value, Skill skill)
    {
        switch (stat)
        {
            case EStat.CooltimeReduction:
                (skill as CoolTimeSkill)?.SetCooltimeReduction(value);
                break;
            case EStat.IncBuffDuration:
                (skill as IHasDuration)?.ApplyDurationIncrement(value);
                break;
            case EStat.IncBulletSpeed:
                (skill as IHasSpeed)?.ApplySpeedIncrement(value);
                break;
            case EStat.IncBulletScale:
                (skill as IBulletScale)?.ApplyScaleIncrement(value);
                break;
            case EStat.IncAttackRange:
                (skill as IHasRange)?.ApplyRangeIncrement(value);
                break;
        }
    }

    protected override void OnUpdate()
    {
        UpdateSkills();
        UpdateHealthEffects();
    }

    public void UpdateSkills()
    {
        if (IsDead)
            return;
        for (var i = 0; i < m_skills.Count; i++)
        {
            m_skills[i].Tick(Time.Delta);
            if (m_skills[i].CanActivate())
                m_skills[i].Activate();
        }
    }

    /// <summary>Makes the hero walk in a direction, always at full speed. A zero vector stops him.</summary>
    public void SetMoveDirection(Vector2 direction)
    {
        if (IsDead)
            return;
        if (direction.LengthSquared() < 1e-10f)
        {
            SetVelocity(Vector2.Zero);
            SetState(EPlayerState.Idle);
            return;
        }
        SetVelocity(Vector2.Normalize(direction) * Movement.MoveSpeed);
        SetState(EPlayerState.Move);
        view?.LookAt(direction);
    }

    // ---- model and animations

    public void SetState(EPlayerState state)
    {
        if (state == _state)
            return;
        _state = state;
        PlayAnim(state switch
        {
            EPlayerState.Move => "chr1_move",
            EPlayerState.Dead => "chr1_die",
            _ => "chr1_idle",
        });
    }

    /// <summary>Plays an animation, if the model has it.</summary>
    public void PlayAnim(string state)
    {
        if (_anim is not null && _anim.HasState(state))
            _anim.Play(state);
    }

    public void Idle()
    {
        SetViewActive(true);
        SetState(EPlayerState.Idle);
    }

    /// <summary>Replaces the model. The new one starts with its idle animation.</summary>
    public void SetRenderer(string path)
    {
        if (_rig.IsAlive())
            _rig.Color = Color.White;
        _hitReactionTimeLeft = 0;
        view!.DestroyModel();
        var model = ResourceManager.Instantiate(path, Object)!;
        model.LocalPosition = new Vector2(0, -Radius); // puts the feet at the lower edge of the physics body
        view.SetModel(model);
        _anim = model.GetInChildren<Animator>();
        _rig = model.GetInChildren<RigView>();
    }

    public override void SetViewActive(bool active)
    {
        base.SetViewActive(active);
        IngameManager.Instance.Ui?.SetHealthBarVisible(this, active);
    }

    // ---- skills

    public void EquipSkill(Skill skill)
    {
        foreach (var stat in s_skillStats)
            ApplyStat(stat, Status.GetValue(stat), skill);
        skill.SetActivator(this);
        if (skill.Info?.skill_type == ESkillCategory.attack)
        {
            m_skills.Add(skill);
            skill.Object.SetActive(!IsDead); // skills are inactive while the hero is dead
        }
        if (skill.Object.Active)
            skill.Activate();
    }

    public void UnEquipSkill(Skill skill) => m_skills.Remove(skill);

    public void PauseAllSkills() => SetSkillsActive(false);

    public void ResumeAllSkills() => SetSkillsActive(true);

    private void SetSkillsActive(bool active)
    {
        for (var i = 0; i < m_skills.Count; i++)
            m_skills[i].Object.SetActive(active);
    }

    public static void RecordHighestDamage(in AttackResultData data)
    {
        if (data.source is not Skill skill)
            return;
        if (!data.crit && data.realDamage > s_highestDamageHit)
            s_highestDamageHit = data.realDamage;
        DamageRecorder.RecordDamage(skill.Key, data.realDamage);
    }
}
