namespace HVT;

/// <summary>A card of an offer: the skill, and the level it has after taking it.</summary>
public readonly record struct SkillLearnData(SkillInfo skillInfo, int level);

/// <summary>One learned skill over its record in the run save.</summary>
public sealed class IngameSkillCache(SkillData data)
{
    internal readonly SkillData _data = data;

    public SkillInfo Info { get; } = Table.Skill[data.skillKey];

    public int MaxLevel => MaxLevelOf(Info);

    public int Level => _data.level;

    public bool IsMaxLevel => Level >= MaxLevel;

    /// <summary>What it has done in this battle; an evolved one also before it evolved.</summary>
    public double Damage => DamageRecorder.GetValue(Info.key_number)
        + (Info.IsUpgradeSkill ? DamageRecorder.GetValue(Table.SkillFormula[Info.appear_formula].skill1) : 0);

    public static int MaxLevelOf(SkillInfo info) => info.IsUpgradeSkill ? 1 : Table.Const.max_skill_level;
}
