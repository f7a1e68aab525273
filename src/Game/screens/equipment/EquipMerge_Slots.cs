namespace HVT;

/// <summary>An inventory item on the merge screen.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class EquipMerge_InvSlot : Component
{
    private const float blockOriginAlpha = 0.5f;
    private const float blockLockAlpha = 0.8f;

    /// <summary>Dark overlays that cover the item.</summary>
    public Image[] objectBlock = [];
    public SceneObject objectSelected = null!, objectAlert = null!, objectLock = null!, objEquipped = null!;
    public ItemSlotBase slot = null!;

    public EquipmentItem? Accessory { get; private set; }

    public bool IsSelected { get; private set; }

    public bool IsEnable { get; private set; }

    public void SetAccessory(EquipmentItem item)
    {
        Accessory = item;
        slot.Setup(item);
        objEquipped.SetActive(Player.Equipment.GetCacheOrNull(item.UID) is { IsEquipped: true });
    }

    public void SetEnable(bool isEnabled)
    {
        IsEnable = isEnabled;
        SetBlockAlpha(isEnabled ? 0 : blockOriginAlpha);
    }

    public void SetLockState(bool isLocked)
    {
        objectLock.SetActive(isLocked);
        SetBlockAlpha(isLocked ? blockLockAlpha : IsEnable ? 0 : blockOriginAlpha);
    }

    public void SetSelected(bool isSelected)
    {
        if (isSelected)
            SetBlockAlpha(blockOriginAlpha);
        IsSelected = isSelected;
        objectSelected.SetActive(isSelected);
    }

    /// <summary>Marks the item if the player has enough items of its kind to merge them.</summary>
    public void SetIsTarget(bool isMergeable) => objectAlert.SetActive(isMergeable);

    public void SetBlockAlpha(float alpha)
    {
        foreach (var overlay in objectBlock)
            overlay.Alpha = alpha;
    }
}

/// <summary>A merge slot: empty, with a selected item, or with a placeholder for the item that is required.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class EquipMerge_MergeTargetSlot : Component
{
    private const float PlaceholderAlpha = 0.5f;

    public SceneObject objectBg = null!, objTypeGhost = null!;
    public ItemSlotBase slot = null!, ghostSlot = null!;
    public Image imgGhostType = null!;
    public Sprite sprWeapon = null!, sprNecklet = null!, sprGlove = null!, sprArmor = null!, sprBelt = null!, sprShoes = null!;
    public Color ghostFrameColor3, ghostFrameColor4, ghostFrameColor5;

    /// <summary>Null if the slot is empty or shows a placeholder.</summary>
    public EquipmentItem? Accessory { get; private set; }

    public void SetEmpty()
    {
        Accessory = null;
        Show(objectBg);
    }

    public void SetAccessory(EquipmentItem item)
    {
        Accessory = item;
        Show(slot.Object);
        slot.Setup(item);
        SetSlotAlpha(1);
    }

    /// <summary>
    /// Shows a placeholder for the required item. Merging requires the same item, reinforcing any item of the same type
    /// and rank.
    /// </summary>
    public void SetGhost(EquipmentItem item)
    {
        Accessory = null;
        if (Player.Equipment.CanMerge(item))
        {
            Show(slot.Object);
            slot.Setup(new EquipmentItem(item.Key));
            SetSlotAlpha(PlaceholderAlpha);
        }
        else if (Player.Equipment.CanReinforce(item))
        {
            Show(objTypeGhost);
            ghostSlot.Setup(item);
            imgGhostType.Sprite = item.EquipType switch
            {
                EEquipType.weapon => sprWeapon,
                EEquipType.necklet => sprNecklet,
                EEquipType.glove => sprGlove,
                EEquipType.armor => sprArmor,
                EEquipType.belt => sprBelt,
                _ => sprShoes,
            };
            imgGhostType.Color = item.Rank switch
            {
                < ERank.Epic => ghostFrameColor3,
                ERank.Epic => ghostFrameColor4,
                ERank.Legend => ghostFrameColor5,
                _ => Color.Black,
            };
        }
    }

    public void SetSlotAlpha(float alpha) => slot.Object.GetOrAdd<UiGroup>().Alpha = alpha;

    private void Show(SceneObject activeObject)
    {
        objectBg.SetActive(activeObject == objectBg);
        objTypeGhost.SetActive(activeObject == objTypeGhost);
        slot.Object.SetActive(activeObject == slot.Object);
    }
}

/// <summary>Compares an item before and after the merge.</summary>
public sealed class EquipMerge_MergeDesc : Component
{
    public Text textName = null!, textMaxLevelPrev = null!, textMaxLevelNext = null!;
    public Text textStatName = null!, textStatPrev = null!, textStatNext = null!, textTrait = null!;
    public SceneObject objTrait = null!;

    public void SetItem(EquipmentItem before, EquipmentItem after)
    {
        textName.Value = LocalizationManager.GetLocalizedString("outgame_equip_merge_maxlevel");
        textMaxLevelPrev.Value = before.MaxLevel.ToString();
        textMaxLevelNext.Value = after.MaxLevel.ToString();
        textStatName.Value = before.AllOptions is [var stat, ..] ? UiStringConverter.StatNameToString(stat.stat) : "";
        textStatPrev.Value = Write(before);
        textStatNext.Value = Write(after);
        var newTrait = after.AllTraits.Find(trait => trait.applyRank > (int)before.Rank && trait.applyRank == (int)after.Rank);
        objTrait.SetActive(newTrait is not null);
        if (newTrait is not null)
            textTrait.Value = Table.Trait[newTrait.traitKey].GetDescString(newTrait.traitLevel);

        static string Write(EquipmentItem item) => item.AllOptions is [var stat, ..] ? UiStringConverter.StatValueToString(stat) : "";
    }
}
