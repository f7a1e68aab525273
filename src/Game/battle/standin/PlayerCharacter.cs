/*
 * Builds one CharacterCache for each hero in the table and turns its table row into battle stats.
 * IngameCharacterCache calls CreateFullStatus once per party member, and each call returns a new
 * Status, so bonuses added during a run don't reach the next one.
 */
namespace HVT;

/// <summary>A hero at level 1, without anything but the first weapon.</summary>
public sealed class CharacterCache(CharacterInfo info)
{
    public CharacterInfo Info { get; } = info;

    public int Level => 1;

    public List<int> UniqueSkills { get; } = [];

    public Status<EStat> CreateFullStatus()
    {
        var status = new Status<EStat>();
        // Sets upper limits for five stats; regeneration, damage and maximum health get none here.
        status.SetMaxValue(EStat.CritChance, Table.Const.max_ability_critical_chance.ToRate());
        status.SetMaxValue(EStat.CritDamage, Table.Const.max_ability_critical_damage.ToRate());
        status.SetMaxValue(EStat.Defence, Table.Const.max_ability_armor.ToRate());
        status.SetMaxValue(EStat.DamageReduction, Table.Const.max_ability_damage_reduction.ToRate());
        status.SetMaxValue(EStat.CooltimeReduction, Table.Const.max_ability_cooltime.ToRate());
        Add(EStat.CritChance, Info.critical_rate.ToRate());
        Add(EStat.CritDamage, Info.critical_damage.ToRate());
        Add(EStat.Defence, Info.defense.ToRate());
        // Share of maximum health that a waiting hero regains per tick, e.g. 0.02 of 500 is 10.
        Add(EStat.RegenHp_sub, Info.heal.ToRate());
        // Damage and health are absolute numbers, so they aren't converted with ToRate like the
        // others.
        Add(EStat.Damage, Info.dmg);
        Add(EStat.MaxHp, Info.hp);
        if (Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon) is { } weapon)
            foreach (var stat in weapon.info.GetNonZeroStats(1, 0))
                status.AddModifier(stat.stat, new StatModifier(stat.value, stat.modifierType, weapon.info));
        return status;

        void Add(EStat stat, float value) => status.AddModifier(stat, new StatModifier(value, EModifierType.Flat, Info));
    }
}

public sealed class PlayerCharacter
{
    private readonly Dictionary<int, CharacterCache> _heroes = [];

    public PlayerCharacter()
    {
        foreach (var hero in Table.Character.Values)
            _heroes[hero.key_number] = new CharacterCache(hero);
    }

    /// <summary>
    /// Null for a key that isn't in the character table.
    /// </summary>
    public CharacterCache? GetCache(int key) => _heroes.GetValueOrDefault(key);
}
