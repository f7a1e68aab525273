namespace HVT;

/// <summary>
/// Skill selection of modes in which the hero starts with a complete skill set: the weapon skill, five attack skills and six buffs at
/// maximum level.
/// </summary>
public sealed partial class IngameSkill
{
    private const int AttackSkillsPerSkillSet = 5;
    private const int BuffsPerSkillSet = 6;

    public int GameMode_RerollCount => RerollCount;

    public bool HasPendingSkillSet => _data.bossmode_selections.Count > 0;

    public void GameMode_RollSelection()
    {
        var maxLevel = Table.Const.max_skill_level;
        var skillSet = new List<SkillLearnData>();
        if (GetCurrentWeaponSkillOrDefault() is { } weapon)
            skillSet.Add(new(weapon, maxLevel));
        foreach (var info in Draw(ESkillCategory.attack, AttackSkillsPerSkillSet).Concat(Draw(ESkillCategory.buff, BuffsPerSkillSet)))
            skillSet.Add(new(info, maxLevel));

        foreach (var formula in Table.SkillFormula.Values)
        {
            var index = skillSet.FindIndex(card => card.skillInfo.key_number == formula.skill1);
            if (index >= 0 && (formula.skill2 <= 0 || skillSet.Exists(card => card.skillInfo.key_number == formula.skill2))
                && Table.Skill.Values.FirstOrDefault(info => info.appear_formula == formula.key_number) is { } evolved)
                skillSet[index] = new(evolved, 1);
        }
        _data.bossmode_selections = skillSet.ConvertAll(card => new SkillSelection { skillKey = card.skillInfo.key_number, level = card.level });

        List<SkillInfo> Draw(ESkillCategory category, int count) =>
            GetLearnableSkills(category).SelectWeightRandom(static info => info.gacha_rate, count);
    }

    public List<SkillLearnData> GameMode_GetCurrentSelections() =>
        _data.bossmode_selections.ConvertAll(card => new SkillLearnData(Table.Skill[card.skillKey], card.level));

    public void GameMode_RerollSelection()
    {
        _data.skillRerollCnt++;
        GameMode_RollSelection();
    }

    public static int GameMode_GetRerollCost(int previousRerolls) => previousRerolls switch
    {
        0 => Table.Const.gamemode_skill_reroll_cost_1,
        1 => Table.Const.gamemode_skill_reroll_cost_2,
        2 => Table.Const.gamemode_skill_reroll_cost_3,
        3 => Table.Const.gamemode_skill_reroll_cost_4,
        4 => Table.Const.gamemode_skill_reroll_cost_5,
        5 => Table.Const.gamemode_skill_reroll_cost_6,
        6 => Table.Const.gamemode_skill_reroll_cost_7,
        7 => Table.Const.gamemode_skill_reroll_cost_8,
        8 => Table.Const.gamemode_skill_reroll_cost_9,
        _ => Table.Const.gamemode_skill_reroll_cost_10,
    };

    /// <summary>Number of free rerolls per run, at most 10.</summary>
    public static int GameMode_FreeCount()
    {
        var free = 0;
        while (free < 10 && GameMode_GetRerollCost(free) == 0)
            free++;
        return free;
    }

    /// <summary>Replaces all learned skills with the skill set on offer. Does nothing if no set is on offer.</summary>
    public void GameMode_AcceptSelection()
    {
        if (!HasPendingSkillSet)
            return;
        var skillSet = _data.bossmode_selections;
        _data.bossmode_selections = [];
        RemoveAllSkills();
        foreach (var card in skillSet)
        {
            var learned = LearnSkill(Table.Skill[card.skillKey]);
            learned._data.level = card.level;
            if (card.level > 1) // new skills have level 1 already, and setting it again would reset them
                Game.Current.Skills.Find(skill => skill.Key == card.skillKey)?.SetLevel(card.level);
        }
        ReplaceObsoleteCards();
    }
}
