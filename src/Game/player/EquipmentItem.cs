namespace HVT;

/// <summary>An equipment item with its stats and traits: one that the player owns, or a preview on a screen.</summary>
public sealed class EquipmentItem : ItemBase
{
    public const string SOURCE_EQUIPMENT = "Equipment";

    public EquipmentItem(int key) : this(key, 1, 0) { }

    public EquipmentItem(int key, int level, int reinforce) : this(Table.Equip[key], level, reinforce) { }

    public EquipmentItem(EquipInfo info, int level, int reinforce)
    {
        (Info, Level, Reinforce) = (info, level, reinforce);
        AllOptions = info.GetNonZeroStats(level, reinforce);
        AllTraits = Table.EquipTrait[info.equip_trait].GetTraitDatas();
    }

    public EquipInfo Info { get; }

    /// <summary>Unique id of the item; 0 if the player doesn't own it.</summary>
    public long UID { get; set; }
    public int Level { get; private set; }
    public int Reinforce { get; private set; }
    public List<StatModifyData> AllOptions { get; }
    public List<TraitData> AllTraits { get; }

    public override int Key => Info.key_number;
    public ERank Rank => Info.Rank;
    public EEquipType EquipType => Info.equip_type;
    public int EquipGroup => Info.equip_group;
    public int MaxLevel => Info.level_max + Reinforce * Info.reinforce_level_amount;
    public bool IsMaxLevel => Level >= MaxLevel;

    public void SetLevel(int level)
    {
        Level = Math.Min(level, MaxLevel);
        for (var i = 0; i < AllOptions.Count; i++)
            AllOptions[i] = new StatModifyData(AllOptions[i].stat, AllOptions[i].modifierType, Info.GetValue(AllOptions[i].stat, Level, Reinforce));
    }

    /// <summary>Sets the number of reinforcements. The stats remain unchanged until <see cref="SetLevel"/> is called.</summary>
    public void SetReinforce(int value) => Reinforce = value;

    public bool LevelUp(int amount)
    {
        if (Level == MaxLevel)
            return false;
        SetLevel(Level + amount);
        return true;
    }

    public void ApplyTo(Status<EStat> status)
    {
        foreach (var option in AllOptions)
            Add(option);
        foreach (var trait in AllTraits)
            if ((int)Rank >= trait.applyRank)
                Add(Table.Trait[trait.traitKey].GetStatModifyData(trait.traitLevel));

        void Add(StatModifyData change) => status.AddModifier(change.stat, new StatModifier(change.value, change.modifierType, SOURCE_EQUIPMENT));
    }
}
