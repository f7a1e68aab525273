/*
 * Draws the equipment screen from the player's current data: worn gear, hero stats, the sorted bag
 * and the scrolls. RefreshInvenUI redraws these parts in one pass and keeps no copy of them, so
 * the events for inventory and equipment changes, the sort button and OnShow can all call it
 * without passing what changed. OnShow also builds the hero model and resets the scroll position.
 * OnCreate has to run first, because it gives each gear slot the type that the redraw looks up.
 */
using System.Globalization;
using Emberwatch.Engine;

namespace HVT;

/// <summary>What the hero wears, what lies in the bag, and the scrolls that make gear better.</summary>
[ResourcePath("UI/Outgame/Canvas_AccessoryInventory/Canvas_AccessoryInventory")]
public sealed class Canvas_EquipMain : UiView
{
    /// <summary>
    /// Paired with equipSlots by index, so the order here decides which slot shows which type, and
    /// equipSlots needs at least six entries.
    /// </summary>
    private static readonly EEquipType[] equipSlotTypes = [EEquipType.weapon, EEquipType.necklet, EEquipType.glove, EEquipType.armor, EEquipType.belt, EEquipType.shoes];

    public EquipmentSlot_Equip[] equipSlots = [];
    public SceneObject characterRanderModelParent = null!;
    public SizeSetter<AccessoryItemSlot_Inventory> invSlots = null!;
    public SizeSetter<ItemSlotBase> upgradeItemSlots = null!;
    public SceneObject objInven = null!, objInvenEmpty = null!;
    public SceneObject objUpgradeItemTitle = null!, objUpgradeItems = null!;
    public ScrollView scroll_inv = null!;
    public ButtonBase sortButton = null!, mergeButton = null!, btn_characterMain = null!;
    public Text textSort = null!, textDamage = null!, textHp = null!;

    public override EUnlockContent UnlockContent => EUnlockContent.equipment;

    protected override void OnCreate()
    {
        base.OnCreate();
        for (var i = 0; i < equipSlotTypes.Length; i++)
            equipSlots[i].Initialize(equipSlotTypes[i]);
        invSlots.DestroyAllChildren();
        upgradeItemSlots.DestroyAllChildren();
        sortButton.SetListener(OnClick_InventorySort);
    }

    protected override void OnEnable()
    {
        // Registered only while the screen is enabled. Changes made in the meantime are picked up
        // by the full redraw in OnShow.
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.Inventory_Changed, Equip_InventoryChanged);
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.Equipment_Changed, Equip_EquipmentChanged);
    }

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);

    public override void OnShow()
    {
        RefreshInvenUI();
        Refresh_CharacterModel();
        scroll_inv.NormalizedPosition = new(0, 1);
    }

    public void RefreshInvenUI()
    {
        // A slot without worn gear has to be emptied explicitly, or it would keep showing the item
        // that was taken off.
        foreach (var slot in equipSlots)
            if (Player.Equipment.GetEquippedCacheOrNull(slot.SlotType) is { } worn)
                slot.SetAccessory(worn.Equipment);
            else
                slot.SetEmpty();

        var status = MainHero.CreateFullStatus();
        textDamage.Value = Whole(status.GetValue(EStat.Damage));
        textHp.Value = Whole(status.GetValue(EStat.MaxHp));

        // ConvertAll creates a new list, so sorting it for display leaves the order of the
        // player's inventory untouched.
        var items = Player.Equipment.Inventory.ConvertAll(static piece => piece.Equipment);
        Player.Equipment.SortItems(items, Player.Equipment.SortType);
        objInven.SetActive(items.Count > 0);
        objInvenEmpty.SetActive(items.Count == 0);
        invSlots.SetSize(items.Count);
        for (var i = 0; i < items.Count; i++)
            invSlots[i].Setup(items[i]);
        textSort.Value = LocalizationManager.GetLocalizedString(Player.Equipment.SortType switch
        {
            EAccSortType.Level => "outgame_equip_sort_level",
            EAccSortType.Type => "outgame_equip_sort_type",
            _ => "outgame_equip_sort_rank",
        });

        // Keeps only currencies whose table row has the scroll subtype. Without any, both the
        // heading and the list are hidden.
        var scrolls = Player.Currency.GetAllCurrency().FindAll(static held => Table.Currency[held.key].sub_type == ECurrencySubType.Scroll);
        objUpgradeItemTitle.SetActive(scrolls.Count > 0);
        objUpgradeItems.SetActive(scrolls.Count > 0);
        upgradeItemSlots.SetSize(scrolls.Count);
        for (var i = 0; i < scrolls.Count; i++)
            upgradeItemSlots[i].Setup(scrolls[i]);
    }

    /// <summary>The hero who leads, with the weapon that he wears.</summary>
    public void Refresh_CharacterModel()
    {
        var drawing = characterRanderModelParent.GetInChildren<RigView>(includeInactive: true)!;
        // Takes the part after the last underscore, so a resource "a_b_c" gives "c", and a name
        // without an underscore is used whole. Null if no weapon is worn.
        var weapon = Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)?.Info.resource.Split('_')[^1];
        drawing.Rig = "Characters/" + MainHero.Info.resource_path.Split('/')[^1];
        drawing.Weapon = weapon is not null && Assets.HasRig("Weapons/" + weapon) ? "Weapons/" + weapon : "";
    }

    public void OnClick_InventorySort()
    {
        // Steps through the sort values 0, 1 and 2 and back to 0: from 2, (2 + 1) % 3 is 0. A
        // further sort type needs a larger divisor here and its own label in RefreshInvenUI.
        Player.Equipment.SetSortType((EAccSortType)(((int)Player.Equipment.SortType + 1) % 3));
        RefreshInvenUI();
    }

    /// <summary>
    /// Exactly the first hero in the Main state for normal play. Callers use the result without a
    /// null check, so one hero must have that state before this screen is drawn.
    /// </summary>
    private static CharacterCache MainHero => Player.Character.CharacterCaches.Find(static hero => hero.GetPlayState(EPlayStateGroup.Normal) == ECharacterPlayState.Main)!;

    private void Equip_EquipmentChanged(object[] arguments) => RefreshInvenUI();

    private void Equip_InventoryChanged(object[] arguments) => RefreshInvenUI();

    /// <summary>
    /// MathF.Round rounds halves to the even neighbour, so 2.5 becomes "2" and 3.5 becomes "4".
    /// </summary>
    private static string Whole(float value) => MathF.Round(value).ToString("0", CultureInfo.InvariantCulture);
}
