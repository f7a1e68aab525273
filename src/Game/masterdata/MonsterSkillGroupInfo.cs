namespace HVT;

/// <summary>Up to five skills of a monster. Each skill is used only while the monster's HP is between its two bounds.</summary>
public sealed class MonsterSkillGroupInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public string desc = "";
    public int skill_hp_from_1; // upper bound of the HP at which skill 1 is used, in 1/10000 of max. HP
    public int skill_hp_to_1; // lower bound of the HP at which skill 1 is used
    public int skill_key_1; // key of the monster skill; 0 = no skill
    public int skill_level_1;
    public int skill_hp_from_2;
    public int skill_hp_to_2;
    public int skill_key_2;
    public int skill_level_2;
    public int skill_hp_from_3;
    public int skill_hp_to_3;
    public int skill_key_3;
    public int skill_level_3;
    public int skill_hp_from_4;
    public int skill_hp_to_4;
    public int skill_key_4;
    public int skill_level_4;
    public int skill_hp_from_5;
    public int skill_hp_to_5;
    public int skill_key_5;
    public int skill_level_5;

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckOptionalKey(Table.MonsterSkill, "skill_key_1", skill_key_1);
        CheckOptionalKey(Table.MonsterSkill, "skill_key_2", skill_key_2);
        CheckOptionalKey(Table.MonsterSkill, "skill_key_3", skill_key_3);
        CheckOptionalKey(Table.MonsterSkill, "skill_key_4", skill_key_4);
        CheckOptionalKey(Table.MonsterSkill, "skill_key_5", skill_key_5);
    }
}
