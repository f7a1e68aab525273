/*
 * Holds what skills of heroes and monsters share: their table row, level, user and running
 * activations. One of the Setup overloads has to come first, since it sets Key and MaxLevel;
 * SetActivator then attaches the skill's object to its user. Activate starts Run, which wraps the
 * subclass's Action and counts it while it runs.
 */
namespace HVT;

/// <summary>An ability of the hero or of a monster: a component on an object of its own below whoever uses it.</summary>
public abstract class Skill : Component
{
    /// <summary>
    /// A count instead of a flag, because activations can overlap: if one of two ends, 1 remains
    /// and IsActivating stays true.
    /// </summary>
    private int m_activatingCount;

    public int Key { get; private set; }

    public int Level { get; private set; } = 1;

    public int MaxLevel { get; private set; }

    /// <summary>Null for skills of monsters.</summary>
    public SkillInfo? Info { get; private set; }

    /// <summary>Null for skills of the hero.</summary>
    public MonsterSkillInfo? MonsterSkillInfo { get; private set; }

    public Damageable? activator { get; private set; }

    public bool IsActivating => m_activatingCount > 0;

    /// <summary>
    /// A routine stopped midway never reaches the decrement in Run, so the count starts afresh
    /// here.
    /// </summary>
    protected override void OnEnable() => m_activatingCount = 0;

    public virtual bool CanActivate() => true;

    public virtual void Setup(SkillInfo info)
    {
        Info = info;
        Key = info.key_number;
        MaxLevel = IngameSkillCache.MaxLevelOf(info);
    }

    public virtual void Setup(MonsterSkillInfo info)
    {
        MonsterSkillInfo = info;
        Key = info.key_number;
        MaxLevel = int.MaxValue;
    }

    public virtual void OnRemoved() { }

    public virtual void SetActivator(Damageable user)
    {
        activator = user;
        Object.SetParent(user.Object, keepWorld: false);
        Object.LocalPosition = default;
    }

    public virtual void Tick(float step) { }

    public virtual void LevelUp()
    {
        if (Level != MaxLevel)
            SetLevel(Level + 1);
    }

    /// <summary>
    /// Takes any level without checking MaxLevel, and calls OnLevelChanged even if the level stays
    /// the same. SkillFactory's SetLevel(1) thus initializes a new skill.
    /// </summary>
    public virtual void SetLevel(int level)
    {
        Level = level;
        OnLevelChanged();
    }

    public virtual void OnLevelChanged() { }

    public virtual void Activate() => StartRoutine(Run());

    protected abstract System.Collections.IEnumerator Action();

    public void Destroy()
    {
        // Runs first, while the skill's object still exists.
        OnRemoved();
        Object.Destroy();
    }

    private System.Collections.IEnumerator Run()
    {
        m_activatingCount++;
        yield return Action();
        m_activatingCount--;
    }
}

public interface IHasDuration
{
    void ApplyDurationIncrement(float value);
}

public interface IHasSpeed
{
    void ApplySpeedIncrement(float value);
}

public interface IBulletScale
{
    void ApplyScaleIncrement(float value);
}

public interface IHasRange
{
    void ApplyRangeIncrement(float value);
}
