namespace HVT;

/// <summary>The data of one level of a hero skill.</summary>
public sealed class SkillLevelInfo : TableInfo<int>
{
    public int key_number;
    public int level;
    public string desc = "";
    public int damage; // in 1/10000 of the hero's damage stat, like damage2
    public int damage2;
    public int attack_value1; // depends on the skill: a count, or a radius in hundredths of a world unit
    public int attack_value2;
    public int attack_value3;

    public override int Key => key_number;

    public string Desc_Localized => LocalizationManager.GetLocalizedString(desc);
    public float DamageRate => damage.ToRate();
    public float DamageRate2 => damage2.ToRate();

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("desc", desc);
    }
}
