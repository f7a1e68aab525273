/*
 * Computes the strength of a trait at a given level and offers it in two forms: as text for the
 * player and as a stat modifier for the game. Both start from GetAmount, then scale rates
 * differently: the modifier needs a fraction, the text a percentage. The row itself is not
 * changed, so one row serves all levels.
 */
namespace HVT;

/// <summary>A stat bonus from equipment or a talent. Its amount grows with the trait's level.</summary>
public sealed class TraitInfo : TableInfo<int>
{
    public int key_number;
    public string trait_target = "";
    public string function = "";
    public string trait_type = "";
    public string trait_value_type = ""; // "rate" = amounts are in 1/10000
    public int trait_amount;
    /// <summary>
    /// With trait_amount 500 and 100 here, level 3 gives 500 + 100 * 2 = 700.
    /// </summary>
    public int trait_amount_level; // added per level above 1
    public string desc = ""; // localization key; {0} is the value
    public string desc2 = "";
    public int resource_icon;

    public override int Key => key_number;

    public string TraitDesc_Localized => LocalizationManager.GetLocalizedString(desc);

    /// <summary>
    /// The comparison is case-sensitive; any other text makes the amount a plain number.
    /// </summary>
    private bool IsRate => trait_value_type == "rate";

    /// <summary>
    /// A rate of 700 becomes 0.07; a plain 700 stays 700.
    /// </summary>
    public float GetTraitValue(int level) => IsRate ? GetAmount(level) * 0.0001f : GetAmount(level);

    public string GetDescString(int level)
    {
        // Held as a float so that the percentage is rounded only by the F0 format: a rate of 740
        // becomes 7.4 and is shown as 7. The percent sign, if wanted, has to come from the
        // localized text.
        float amount = GetAmount(level);
        return string.Format(TraitDesc_Localized, (IsRate ? amount * 0.01f : amount).ToString("F0"));
    }

    public StatModifyData GetStatModifyData(int level)
    {
        // Maps the table's text to a stat and to the way the amount is applied. Only hp, movement
        // and dmg_all use PercendAdd; the rest are Flat. The match is exact, and an unknown text
        // throws here, when the modifier is built, not while the table loads. A new trait_type
        // therefore needs an arm here.
        var (stat, type) = trait_type switch
        {
            "critical_rate" => (EStat.CritChance, EModifierType.Flat),
            "critical_dmg" => (EStat.CritDamage, EModifierType.Flat),
            "magnet" => (EStat.IncAcquireRange, EModifierType.Flat),
            "hp" => (EStat.MaxHp, EModifierType.PercendAdd),
            "movement" => (EStat.MoveSpeed, EModifierType.PercendAdd),
            "dmg_all" => (EStat.Damage, EModifierType.PercendAdd),
            "skill_cool" => (EStat.CooltimeReduction, EModifierType.Flat),
            "bullet_speed" => (EStat.IncBulletSpeed, EModifierType.Flat),
            "bullet_size" => (EStat.IncBulletScale, EModifierType.Flat),
            "xp" => (EStat.IncXp, EModifierType.Flat),
            "gold" => (EStat.IncGold, EModifierType.Flat),
            "heal_amount" => (EStat.IncHeal, EModifierType.Flat),
            "dmg_to_boss" => (EStat.IncDmgToBoss, EModifierType.Flat),
            "dmg_from_boss" => (EStat.DecDmgFromBoss, EModifierType.Flat),
            "dmg_from_trap" => (EStat.DecDmgFromTrap, EModifierType.Flat),
            "dmg_from_magnet" => (EStat.DecDmgFromMagnet, EModifierType.Flat),
            "dmg_from_bullet" => (EStat.DecDmgFromBullet, EModifierType.Flat),
            "weapon_dmg" => (EStat.IncWeaponDamage, EModifierType.Flat),
            "heal_levelup" => (EStat.HealOnLevelUp, EModifierType.Flat),
            "movement_under25" => (EStat.IncMovementUnder25, EModifierType.Flat),
            "heal_amount_under25" => (EStat.IncHealUnder25, EModifierType.Flat),
            "free_random_active_skill" => (EStat.ActiveSkillOnStart, EModifierType.Flat),
            "free_skill_change" => (EStat.FreeSkillChange, EModifierType.Flat),
            "weapon_skill_free" => (EStat.WeaponSkillOnStart, EModifierType.Flat),
            "weapon_knockback" => (EStat.IncWeaponKnockback, EModifierType.Flat),
            "weapon_kill_once" => (EStat.WeaponCullingStrikeNormalMonster, EModifierType.Flat),
            "weapon_add_bullet" => (EStat.WeaponAdditionalBullet, EModifierType.Flat),
            _ => throw new InvalidOperationException($"Trait {key_number} has the unknown trait_type \"{trait_type}\"."),
        };
        return new StatModifyData(stat, type, GetTraitValue(level));
    }

    /// <summary>
    /// Levels count from 1, where the result is trait_amount alone.
    /// </summary>
    private int GetAmount(int level) => trait_amount + trait_amount_level * (level - 1);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("desc", desc);
    }
}
