namespace HVT.AutoMove;

/// <summary>Chooses one of the skills on offer.</summary>
public abstract class SkillSelectAlgorithm
{
    public static SkillSelectAlgorithm? CreateAlgorithm(ESkillSelectAlgorithm value) => value switch
    {
        ESkillSelectAlgorithm.First => new SelectFirstSkill(),
        ESkillSelectAlgorithm.ActiveSkill => new SelectActiveSkill(),
        _ => null,
    };

    public abstract SkillInfo CalcSelection(List<SkillInfo> offer);
}

public sealed class SelectFirstSkill : SkillSelectAlgorithm
{
    public override SkillInfo CalcSelection(List<SkillInfo> offer) => offer[0];
}

/// <summary>Chooses a random attack skill, or any skill if no attack skill is on offer.</summary>
public sealed class SelectActiveSkill : SkillSelectAlgorithm
{
    public override SkillInfo CalcSelection(List<SkillInfo> offer)
    {
        var attacks = offer.FindAll(static info => info.skill_type == ESkillCategory.attack);
        return (attacks.Count > 0 ? attacks : offer).SelectRandom()!;
    }
}
