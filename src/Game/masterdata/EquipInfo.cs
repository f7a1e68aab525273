namespace HVT;

public enum EEquipType
{
    None = 0,
    weapon = 1,
    necklet = 2,
    glove = 3,
    armor = 4,
    belt = 5,
    shoes = 6,
}

/// <summary>An equipment item at one rank.</summary>
public sealed class EquipInfo : TableInfo<int>
{
    public int key_number;
    public string equip_name = "";
    public string resource = "";
    public int equip_group; // shared by all ranks of the same item
    public int equip_rank;
    public EEquipType equip_type;
    public int hp; // HP bonus at level 1; 0 = none
    public int dmg; // damage bonus at level 1; 0 = none
    public int level_amount; // added to hp or dmg per level above 1
    public int level_max;
    public int reinforce_max;
    public int reinforce_amount; // added to hp or dmg per reinforcement level
    public int reinforce_level_amount; // increase of the max. level per reinforcement level
    public int equip_trait;

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(equip_name);
    public ERank Rank => (ERank)equip_rank;

    public List<StatModifyData> GetNonZeroStats(int level, int reinforce)
    {
        var stats = new List<StatModifyData>(2);
        if (hp > 0)
            stats.Add(new StatModifyData(EStat.MaxHp, EModifierType.Flat, CalcStatValue(hp, level, reinforce)));
        if (dmg > 0)
            stats.Add(new StatModifyData(EStat.Damage, EModifierType.Flat, CalcStatValue(dmg, level, reinforce)));
        return stats;
    }

    public float GetValue(EStat stat, int level, int reinforce) => stat switch
    {
        EStat.Damage => CalcStatValue(dmg, level, reinforce),
        EStat.MaxHp => CalcStatValue(hp, level, reinforce),
        _ => 0f,
    };

    private int CalcStatValue(int baseValue, int level, int reinforce) =>
        baseValue + level_amount * (level - 1) + reinforce * reinforce_amount;

    public override void CheckDataValidate()
    {
        CheckSpriteExist("resource", resource);
        CheckLocalizedStringExist("equip_name", equip_name);
    }
}
