/*
 * Pairs the one or two skills behind an evolved skill, and tells whether a skill takes part and
 * which partner it needs.
 */
namespace HVT;

/// <summary>The skills required for an evolved skill to be offered.</summary>
public sealed class SkillFormulaInfo : TableInfo<int>
{
    public int key_number;
    public int skill1;
    public int skill1_level;
    public int skill2; // 0 = no second skill required
    public int skill2_level;

    public override int Key => key_number;

    public bool HasSkill(int skillKey) => skillKey == skill1 || (skill2 > 0 && skillKey == skill2);

    /// <summary>
    /// With skill1 = 5 and skill2 = 0, asking for 5 gives 0, and so does any skill outside the
    /// formula.
    /// </summary>
    public int GetOtherSkill(int skillKey)
    {
        if (skillKey == skill1)
            return skill2;
        return skill2 > 0 && skillKey == skill2 ? skill1 : 0;
    }

    public override void CheckDataValidate()
    {
        CheckOptionalKey(Table.Skill, "skill1", skill1);
        CheckOptionalKey(Table.Skill, "skill2", skill2);
    }
}
