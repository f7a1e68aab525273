using System.Collections;

namespace HVT;

/// <summary>
/// An ability of the hero or of a creature: a component on an object of its own below whoever uses it. The order of its
/// life: Setup, SetLevel, SetActivator, then Tick and Activate by its owner, Destroy.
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

    /// <summary>Several activations can run at the same time.</summary>
    public bool IsActivating => m_activatingCount > 0;

    protected override void OnCreate() => Object.CollectInChildren(m_allAffects);

    protected override void OnEnable() => m_activatingCount = 0;

    public virtual bool CanActivate() => true;

    public virtual void Setup(SkillInfo info)
    {
        Info = info;
        Key = info.key_number;
        Setup(IngameSkillCache.MaxLevelOf(info), info.Name_Localized);
    }

    public virtual void Setup(MonsterSkillInfo info)
    {
        MonsterSkillInfo = info;
        Key = info.key_number;
        Setup(int.MaxValue, info.name);
    }

    public virtual void Setup(int maxLevel, string name) => (MaxLevel, Name) = (maxLevel, name);

    public virtual void OnRemoved() { }

    /// <summary>Also called again before each new activation after a level-up.</summary>
    public virtual void SetActivator(Damageable user)
    {
        activator = user;
        Object.SetParent(user.Object, keepWorld: false);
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

    public virtual void Activate() => StartRoutine(Run());

    /// <summary>What one activation does.</summary>
    protected abstract IEnumerator Action();

    /// <summary>A marker of its owner's running action. No skill asks for it: a creature's blow falls in <see cref="MonsterSkillAnim_Actor"/>.</summary>
    public virtual void OnMarker(Bramwick.ActionTool.EMarkerType marker) { }

    /// <summary>Ends all its routines at once. Skills are never pooled: each begins as its template says.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        OnRemoved();
        Object.DestroyNow();
    }

    private IEnumerator Run()
    {
        m_activatingCount++;
        try
        {
            yield return Action();
        }
        finally
        {
            m_activatingCount--; // also when it failed: its creature would stand still for ever
        }
    }
}

/// <summary>Lasts longer with <see cref="EStat.IncBuffDuration"/>. Like all increments a total, not a step.</summary>
public interface IHasDuration
{
    void ApplyDurationIncrement(float value);
}

/// <summary>Flies faster with <see cref="EStat.IncBulletSpeed"/>.</summary>
public interface IHasSpeed
{
    void ApplySpeedIncrement(float value);
}

/// <summary>Its shots grow with <see cref="EStat.IncBulletScale"/>.</summary>
public interface IBulletScale
{
    void ApplyScaleIncrement(float value);
}

/// <summary>Reaches further with <see cref="EStat.IncAttackRange"/>.</summary>
public interface IHasRange
{
    void ApplyRangeIncrement(float value);
}
