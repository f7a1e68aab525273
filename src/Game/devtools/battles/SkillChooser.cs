namespace HVT;

/// <summary>Selects one of the offered skills, like a player who knows which skills evolve.</summary>
internal sealed class SkillChooser(PlayStyle style, Random random)
{
    private const int PreferredAttackSkillCount = 5;

    public SkillInfo Choose(IngameSkill skills)
    {
        var cards = skills.GetCurrentSelections();
        if (random.NextSingle() >= style.GoodChoiceRate)
            return cards[random.Next(cards.Count)];
        return cards.MaxBy(card => RateSkill(skills, card) + random.NextSingle())!;
    }

    private static float RateSkill(IngameSkill skills, SkillInfo card)
    {
        if (card.IsUpgradeSkill)
            return 100;
        var level = skills.GetSkillOrNull(card)?.Level ?? 0;
        if (card.skill_type == ESkillCategory.attack)
            return level > 0 ? 10 + level : skills.AttackSkills.Count < PreferredAttackSkillCount ? 9 : 4;
        // A buff is worth most if a learned attack skill needs it to evolve.
        return level > 0 ? 6 : EnablesEvolution(skills, card) ? 10 : 5;
    }

    private static bool EnablesEvolution(IngameSkill skills, SkillInfo buff)
    {
        foreach (var formula in Table.SkillFormula.Values)
            if (formula.skill2 == buff.key_number && skills.AttackSkills.Exists(skill => skill.Info.key_number == formula.skill1))
                return true;
        return false;
    }
}
