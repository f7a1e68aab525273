namespace HVT;

/// <summary>A card on offer: the skill, and its level once the card is taken.</summary>
public readonly record struct SkillLearnData(SkillInfo skillInfo, int level);

/// <summary>A learned skill.</summary>
public sealed class IngameSkillCache(SkillData data)
{
    internal readonly SkillData _data = data;

    public SkillInfo Info { get; } = Table.Skill[data.skillKey];

    public int MaxLevel => GetMaxLevel(Info);

    public int Level => _data.level;

    public bool IsMaxLevel => Level >= MaxLevel;

    /// <summary>Damage dealt in this battle. For evolved skills, includes the skill they evolved from.</summary>
    public double Damage => DamageRecorder.GetValue(Info.key_number)
        + (Info.IsUpgradeSkill ? DamageRecorder.GetValue(Table.SkillFormula[Info.appear_formula].skill1) : 0);

    public static int GetMaxLevel(SkillInfo info) => info.IsUpgradeSkill ? 1 : Table.Const.max_skill_level;
}
