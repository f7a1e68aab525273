using System.Collections;

namespace HVT;

/// <summary>
/// A skill of the hero or of a monster, on a child object of its owner. Call <see cref="Setup(SkillInfo)"/>,
/// <see cref="SetLevel"/> and <see cref="SetActivator"/> first. Then the owner calls <see cref="Tick"/> and
/// <see cref="Activate"/>, and at the end <see cref="Destroy"/>.
/// </summary>
public abstract class Skill : Component
{
    private readonly List<AffectorBase> m_allAffects = [];
    private int m_activatingCount;

    public string Name { get; private set; } = "";

    public int Key { get; private set; }

    public int Level { get; private set; } = 1;

    public int MaxLevel { get; private set; }

    /// <summary>Null for skills of monsters.</summary>
    public SkillInfo? Info { get; private set; }

    /// <summary>Null for skills of the hero.</summary>
    public MonsterSkillInfo? MonsterSkillInfo { get; private set; }

    public Damageable? activator { get; private set; }

    /// <summary>Whether the skill is active. Several activations can run at the same time.</summary>
    public bool IsActivating => m_activatingCount > 0;

    protected override void OnCreate() => Object.CollectInChildren(m_allAffects);

    protected override void OnEnable() => m_activatingCount = 0;

    public virtual bool CanActivate() => true;

    public virtual void Setup(SkillInfo info)
    {
        Info = info;
        Key = info.key_number;
        Setup(IngameSkillCache.GetMaxLevel(info), info.Name_Localized);
    }

    public virtual void Setup(MonsterSkillInfo info)
    {
        MonsterSkillInfo = info;
        Key = info.key_number;
        Setup(int.MaxValue, info.name);
    }

    public virtual void Setup(int maxLevel, string name) => (MaxLevel, Name) = (maxLevel, name);

    public virtual void OnRemoved() { }

    /// <summary>Sets the owner. Called again after each level-up.</summary>
    public virtual void SetActivator(Damageable user)
    {
        activator = user;
        Object.SetParent(user.Object, keepWorldTransform: false);
        Object.LocalPosition = default;
        for (var i = 0; i < m_allAffects.Count; i++)
            m_allAffects[i].Initialize(user, this);
    }

    public virtual void Tick(float step) { }

    public virtual void LevelUp()
    {
        if (Level != MaxLevel)
            SetLevel(Level + 1);
    }

    public virtual void SetLevel(int level)
    {
        Level = level;
        OnLevelChanged();
    }

    public virtual void OnLevelChanged() { }

    public virtual void Activate() => StartCoroutine(RunAction());

    /// <summary>Coroutine that runs each time the skill is activated.</summary>
    protected abstract IEnumerator Action();

    /// <summary>Called at the event markers of the owner's animation. Currently not overridden.</summary>
    public virtual void OnMarker(Bramwick.ActionTool.EMarkerType marker) { }

    /// <summary>Destroys the skill immediately, with all its coroutines. Skills aren't pooled.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        OnRemoved();
        Object.DestroyNow();
    }

    private IEnumerator RunAction()
    {
        m_activatingCount++;
        try
        {
            yield return Action();
        }
        finally
        {
            m_activatingCount--; // also after an exception: otherwise, the monster could never move again
        }
    }
}

/// <summary>A skill whose duration grows with <see cref="EStat.IncBuffDuration"/>.</summary>
public interface IHasDuration
{
    /// <param name="value">The hero's total bonus, as a fraction. Replaces the previous value.</param>
    void ApplyDurationIncrement(float value);
}

/// <summary>A skill whose projectile speed grows with <see cref="EStat.IncBulletSpeed"/>.</summary>
public interface IHasSpeed
{
    void ApplySpeedIncrement(float value);
}

/// <summary>A skill whose projectile size grows with <see cref="EStat.IncBulletScale"/>.</summary>
public interface IBulletScale
{
    void ApplyScaleIncrement(float value);
}

/// <summary>A skill whose range grows with <see cref="EStat.IncAttackRange"/>.</summary>
public interface IHasRange
{
    void ApplyRangeIncrement(float value);
}
