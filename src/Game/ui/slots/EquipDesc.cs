namespace HVT;

/// <summary>Details of a piece of equipment: rank, level, main stat and traits.</summary>
public sealed class EquipDesc : Component
{
    public ItemTier imgTier = null!;
    public ItemSlotBase slot = null!;
    public Text text_level = null!;
    public Text text_baseStatName = null!;
    public Text text_baseStatValue = null!;
    public Image img_baseStat = null!;
    public EquipDesc_ItemOption[] descOptions = [];
    public Sprite? statIcon_Hp, statIcon_Damage, statIcon_CritDamage, statIcon_AttackSpeed;

    private EquipmentItem? _displayedItem;

    /// <summary>Shows an item. If the item is already shown, its main stat counts up to the new value.</summary>
    public void Setup(EquipmentItem item)
    {
        imgTier.SetRank(item.Rank);
        slot.Setup(item);
        text_level.Value = $"{item.Level}/{item.MaxLevel}";
        ShowStat(item.AllOptions.Count > 0 ? item.AllOptions[0] : default, animate: item == _displayedItem);
        _displayedItem = item;
        for (var i = 0; i < descOptions.Length; i++)
        {
            descOptions[i].Object.SetActive(i < item.AllTraits.Count);
            if (i < item.AllTraits.Count)
                descOptions[i].Setup(item.AllTraits[i], item.Rank);
        }
    }

    private void ShowStat(StatModifyData stat, bool animate)
    {
        img_baseStat.Sprite = stat.stat switch
        {
            EStat.Damage => statIcon_Damage,
            EStat.MaxHp => statIcon_Hp,
            _ => null,
        };
        var countingText = text_baseStatValue.Object.Get<CountingText>()!;
        Func<long, string> format = value => UiStringConverter.StatValueToString(new StatModifyData(stat.stat, stat.modifierType, value));
        if (animate)
            countingText.CountTo((long)stat.value, format);
        else
            countingText.Set((long)stat.value, format);
    }
}

/// <summary>One trait of an item. Locked and grayed out until the item has the required rank.</summary>
public sealed class EquipDesc_ItemOption : Component
{
    public Text text_main = null!;
    public SceneObject obj_lock = null!;
    public Image rankIcon = null!;
    public Color statTextColor_Active = Color.White;
    public Color statTextColor_Deactive = new(0.5f, 0.5f, 0.5f);
    public Sprite[] rankColorSprites = [];

    public void Setup(TraitData trait, ERank rank)
    {
        text_main.Value = Table.Trait[trait.traitKey].GetDescString(trait.traitLevel);
        SetLockedState((int)rank >= trait.applyRank);
        SetRankColor((ERank)trait.applyRank);
    }

    public void SetLockedState(bool unlocked)
    {
        text_main.Color = unlocked ? statTextColor_Active : statTextColor_Deactive;
        obj_lock.SetActive(!unlocked);
    }

    public void SetRankColor(ERank rank) => rankIcon.Sprite = rankColorSprites[(int)rank - 1];
}
