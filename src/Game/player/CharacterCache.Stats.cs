/*
 * Computes the hero's stats from separate layers. OriginStatus holds the base values and is
 * rebuilt by RefreshStat, while LearnAbility adds upgrades to UpgradeStatus, or to
 * Player.Character.GlobalStatus if they count for all heroes. CreateBaseStatus merges these three
 * layers, and CreateFullStatus adds caps, talents and equipment. After construction the layers are
 * empty until LearnAbilities has run. To learn again, call ResetAbility first, since modifiers add
 * up.
 */
namespace HVT;

public sealed partial class CharacterCache
{
    // Sources of stat modifiers. All modifiers of a source can be removed together.
    public const string SOURCE_INFO = "Character(Default)";
    public const string SOURCE_LEVEL = "Character(Level)";
    public const string SOURCE_UPGRADE = "Character(Upgrade)";
    public const string SOURCE_TALENT = "Talent";
    public const string SOURCE_TALENT_EPIC = "Talent(Epic)";

    /// <summary>The hero's base stats, including the growth per level.</summary>
    public Status<EStat> OriginStatus { get; } = new();

    /// <summary>Stat upgrades from levels and ranks that apply to this hero only.</summary>
    public Status<EStat> UpgradeStatus { get; } = new();

    /// <summary>Keys of the skills that are offered to this hero only, in unlock order.</summary>
    public List<int> UniqueSkills { get; } = [];

    /// <summary>The hero's stats without equipment and talents. Includes global upgrades that other heroes have learned.</summary>
    public Status<EStat> CreateBaseStatus()
    {
        // A new object for each call, so the caps that CreateFullStatus sets don't end up on the
        // hero's own layers.
        var status = new Status<EStat>();
        AddBaseStats(status);
        return status;
    }

    private void AddBaseStats(Status<EStat> status)
    {
        status.MergeFrom(OriginStatus);
        status.MergeFrom(UpgradeStatus);
        status.MergeFrom(Player.Character.GlobalStatus);
    }

    /// <summary>The hero's total stats at the start of a battle, with equipment and talents.</summary>
    public Status<EStat> CreateFullStatus()
    {
        var rules = Table.Const;
        var status = new Status<EStat>();
        // Caps come from the constants table and exist only in the full stats. The result of
        // CreateBaseStatus has none.
        status.SetMaxValue(EStat.CritChance, rules.max_ability_critical_chance.ToRate());
        status.SetMaxValue(EStat.CritDamage, rules.max_ability_critical_damage.ToRate());
        status.SetMaxValue(EStat.Defence, rules.max_ability_armor.ToRate());
        status.SetMaxValue(EStat.DamageReduction, rules.max_ability_damage_reduction.ToRate());
        status.SetMaxValue(EStat.CooltimeReduction, rules.max_ability_cooltime.ToRate());
        AddBaseStats(status);
        // Talents belong to the player, so every hero gets the same ones. Normal talents are flat,
        // while each epic talent brings its own modifier type from the table, by trait level.
        foreach (var (stat, value) in Player.Camp_Growth.abilities)
            status.AddModifier(stat, new StatModifier(value, EModifierType.Flat, SOURCE_TALENT));
        foreach (var trait in Player.Camp_Growth.traits)
        {
            var change = Table.Trait[trait.traitKey].GetStatModifyData(trait.traitLevel);
            status.AddModifier(change.stat, new StatModifier(change.value, change.modifierType, SOURCE_TALENT_EPIC));
        }
        foreach (var piece in Player.Equipment.EquippedItems)
            piece.Equipment.ApplyTo(status);
        return status;
    }

    /// <summary>Applies all upgrades up to the current rank and level. Call <see cref="ResetAbility"/> before.</summary>
    internal void LearnAbilities()
    {
        // At rank 2, the rows of ranks 1 and 2 apply. Rank rows come before level rows, which also
        // sets the order in UniqueSkills. Unlocked is not checked here.
        foreach (var row in upgradeRankData)
            if (row.rank <= Rank)
                LearnAbility(row);
        foreach (var row in upgradeLevelData)
            if (row.level <= Level)
                LearnAbility(row);
        RefreshStat();
    }

    /// <summary>
    /// Leaves GlobalStatus alone, because it also holds the upgrades of other heroes. Code that
    /// learns everything again must clear it once for all heroes, or the global modifiers count
    /// twice.
    /// </summary>
    internal void ResetAbility()
    {
        UniqueSkills.Clear();
        UpgradeStatus.Clear();
    }

    /// <summary>
    /// Adds one upgrade without checking whether it was added before, so call it once per row.
    /// </summary>
    private void LearnAbility(CharacterUpgradeInfo? row)
    {
        if (row is null)
            return;
        // For this ability, the amount is the key of a skill and not a stat value, so it must not
        // reach the switch below.
        if (row.ability == EUpgradeAbility.skill_unlock)
        {
            UniqueSkills.Add(row.amount);
            return;
        }
        // HP and flat damage use the amount as it stands. The others are rates and go through
        // ToRate. An ability without a case throws, so a new one in the table needs a case here.
        var (stat, type, value) = row.ability switch
        {
            EUpgradeAbility.ability_hp => (EStat.MaxHp, EModifierType.Flat, row.amount),
            EUpgradeAbility.ability_damage => (EStat.Damage, EModifierType.Flat, row.amount),
            EUpgradeAbility.ability_damage_inc => (EStat.Damage, EModifierType.PercendAdd, row.amount.ToRate()),
            EUpgradeAbility.ability_skillrange => (EStat.IncAttackRange, EModifierType.Flat, row.amount.ToRate()),
            EUpgradeAbility.ability_cooltime => (EStat.CooltimeReduction, EModifierType.Flat, row.amount.ToRate()),
            EUpgradeAbility.ability_crit_rate => (EStat.CritChance, EModifierType.Flat, row.amount.ToRate()),
            _ => throw new InvalidOperationException($"Hero upgrade {row.key_number} has the unknown ability {row.ability}."),
        };
        (row.IsGlobal ? Player.Character.GlobalStatus : UpgradeStatus).AddModifier(stat, new StatModifier(value, type, SOURCE_UPGRADE));
    }

    private void RefreshStat()
    {
        // Without this, each level-up would add the base stats once more. Upgrades are kept in
        // other layers and survive.
        OriginStatus.Clear();
        Add(EStat.CritChance, Info.critical_rate.ToRate(), SOURCE_INFO);
        Add(EStat.CritDamage, Info.critical_damage.ToRate(), SOURCE_INFO);
        Add(EStat.Defence, Info.defense.ToRate(), SOURCE_INFO);
        Add(EStat.RegenHp_sub, Info.heal.ToRate(), SOURCE_INFO);
        Add(EStat.Damage, Info.dmg, SOURCE_INFO);
        Add(EStat.MaxHp, Info.hp, SOURCE_INFO);
        // Level 1 has no growth yet. With a level_dmg of 3, level 11 adds 3 * 10 = 30 to the base
        // damage.
        Add(EStat.Damage, Info.level_dmg * (Level - 1), SOURCE_LEVEL);
        Add(EStat.MaxHp, Info.level_hp * (Level - 1), SOURCE_LEVEL);

        void Add(EStat stat, float value, string source) => OriginStatus.AddModifier(stat, new StatModifier(value, EModifierType.Flat, source));
    }
}
