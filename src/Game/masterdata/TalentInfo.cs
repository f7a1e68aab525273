/*
 * Describes one talent: its place in the learning order, its price and the bonus it grants. The
 * bonus is either a plain amount, held in the row itself, or a trait, for which the row holds only
 * a key and a level and leaves text and amount to TraitInfo. Table.Trait must therefore be loaded
 * before the description or the check of such a row is used.
 */
namespace HVT;

public enum ETalentType
{
    Basic = 0,
    Epic = 1,
}

/// <summary>What a talent grants to every hero.</summary>
public enum EAbilityType
{
    /// <summary>
    /// Table rows may give a member by name or by number, so renaming or renumbering one changes
    /// how existing rows load.
    /// </summary>
    dmg = 0,
    hp = 1,
    defense = 2,
    heal = 3,
    trait = 4,
}

/// <summary>A talent. Talents are learned in order, separately for each type.</summary>
public sealed class TalentInfo : TableInfo<int>
{
    public int key_number;
    public int order; // position in the learning order: 1, 2, 3... without gaps
    public string title = "";
    public string desc1 = "";
    public string resource = "";
    public string resource_gray = "";
    public ETalentType talent_type;
    public int talent_level; // required account level
    public int currency_key;
    public int currency_amount;
    public EAbilityType ability_type;
    public int ability_amount; // flat for dmg and hp, otherwise in 1/10000
    public int trait;
    public int trait_level;

    public override int Key => key_number;

    public string Title_Localized => LocalizationManager.GetLocalizedString(title);
    public string Desc_Localized => LocalizationManager.GetLocalizedString(desc1);

    /// <summary>
    /// Amounts in 1/10000 go through ToRate first, flat ones are inserted unchanged. The last arm
    /// needs trait to be a key of Table.Trait.
    /// </summary>
    public string GetDescString() => ability_type switch
    {
        EAbilityType.dmg => LocalizationManager.Format("talent_desc_dmg", ability_amount),
        EAbilityType.hp => LocalizationManager.Format("talent_desc_hp", ability_amount),
        EAbilityType.defense => LocalizationManager.Format("talent_desc_defense", ability_amount.ToRate()),
        EAbilityType.heal => LocalizationManager.Format("talent_desc_heal", ability_amount.ToRate()),
        _ => Table.Trait[trait].GetDescString(trait_level),
    };

    public ItemData GetCost() => new(currency_key, currency_amount);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("title", title);
        CheckLocalizedStringExist("desc1", desc1);
        CheckOptionalKey(Table.Trait, "trait", trait);
    }
}
