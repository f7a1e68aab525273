using System.Numerics;

namespace HVT;

public enum EPlayerState
{
    Idle = 0,
    Move = 1,
    Dead = 2,
}

/// <summary>
/// The hero on the battlefield. The party shares this one object: trading places fills it with another member's data,
/// so nobody keeps anything of the hero for longer than a frame.
/// </summary>
public sealed partial class PC : CharacterBase
{
    private static readonly EStat[] s_ofSkills = [EStat.CooltimeReduction, EStat.IncBuffDuration, EStat.IncBulletSpeed, EStat.IncBulletScale, EStat.IncAttackRange];

    private readonly List<Skill> m_skills = [];
    private EPlayerState _state = (EPlayerState)(-1);
    private Animator? _anim;
    private RigView? _body;

    /// <summary>The hero's best hit with a skill that was not critical, for the size of damage numbers.</summary>
    public static int s_highestDamageHit { get; private set; }

    /// <summary>The member of the party that this object stands for now.</summary>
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
        Status = cache.Status; // shared: what the party gains reaches the hero at once
        InitDamageable();
        MaxHp = cache.MaxHp;
        Movement.MoveSpeed = Info.GetMoveSpeed();
        foreach (var stat in Status.Keys)
            RefreshStat(stat);
        foreach (var stat in s_ofSkills) // the hero before may have had what this one lacks
            RefreshStat(stat);
        RefreshStat(EStat.IncAcquireRange);
        SetRenderer(Info.resource_path);
        ResumeAllSkills();
        SetState(EPlayerState.Idle);
    }

    /// <summary>Takes over one stat after it changed.</summary>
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
                var bonus = HpRate < NearDeath ? Status.GetValue(EStat.IncMovementUnder25) : 0;
                Movement.MoveSpeed = Info.GetMoveSpeed() * (1 + Status.GetPercentAdd(EStat.MoveSpeed) + bonus);
                break;
            case EStat.CooltimeReduction or EStat.IncBuffDuration or EStat.IncBulletSpeed or EStat.IncBulletScale or EStat.IncAttackRange:
                for (var i = 0; i < m_skills.Count; i++)
                    Apply(stat, value, m_skills[i]);
                break;
        }
    }

    private static void Apply(EStat stat, float value, Skill skill)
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

    // ---- every frame

    protected override void OnUpdate()
    {
        UpdateSkills();
        UpdateHealth();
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

    /// <summary>Only the direction counts; zero stops.</summary>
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

    // ---- look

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

    /// <summary>States that the model lacks are passed over.</summary>
    public void PlayAnim(string state)
    {
        if (_anim is not null && _anim.Has(state))
            _anim.Play(state);
    }

    public void Idle()
    {
        SetViewActive(true);
        SetState(EPlayerState.Idle);
    }

    /// <summary>A new model begins idle by itself.</summary>
    public void SetRenderer(string path)
    {
        if (_body.Alive())
            _body.Color = Color.White;
        _pain = 0;
        view!.DestroyModel();
        var model = ResourceManager.Instantiate(path, Object)!;
        model.LocalPosition = new Vector2(0, -Radius); // the body is the feet
        view.SetModel(model);
        _anim = model.GetInChildren<Animator>();
        _body = model.GetInChildren<RigView>();
    }

    public override void SetViewActive(bool active)
    {
        base.SetViewActive(active);
        IngameManager.Instance.Screens?.ShowHealthBar(this, active);
    }

    // ---- skills

    public void EquipSkill(Skill skill)
    {
        foreach (var stat in s_ofSkills)
            Apply(stat, Status.GetValue(stat), skill);
        skill.SetActivator(this);
        if (skill.Info?.skill_type == ESkillCategory.attack)
        {
            m_skills.Add(skill);
            skill.Object.SetActive(!IsDead); // rests with him until he gets up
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
