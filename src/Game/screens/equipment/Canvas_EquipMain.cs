using System.Collections;

namespace HVT;

/// <summary>The equipment tab, with the equipped items, the inventory and the upgrade scrolls.</summary>
[ResourcePath("UI/Outgame/Canvas_AccessoryInventory/Canvas_AccessoryInventory")]
public sealed partial class Canvas_EquipMain : UiView
{
    private const float TutorialDelaySeconds = 0.2f;
    private const float TutorialSeconds = 4;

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

    /// <summary>Effects for equipping an item, one for each rank.</summary>
    public SceneObject[] particle_playerEquip = [];

    private RankEffects _equipEffects = null!;
    private List<EquipmentItem> _inventoryItems = [];
    private IncrementalList<AccessoryItemSlot_Inventory> _inventoryList = null!;

    public override EUnlockContent UnlockContent => EUnlockContent.equipment;

    protected override void OnCreate()
    {
        base.OnCreate();
        _equipEffects = new RankEffects(this, particle_playerEquip);
        Initialize();
        invSlots.DestroyAllChildren();
        _inventoryList = new IncrementalList<AccessoryItemSlot_Inventory>(this, invSlots, (inventorySlot, index) =>
        {
            inventorySlot.Setup(_inventoryItems[index]);
            inventorySlot.slot.SetListener(_ => OnClick_InventorySlot(inventorySlot));
        });
        upgradeItemSlots.DestroyAllChildren();
        sortButton.SetListener(OnClick_InventorySort);
        mergeButton.SetListener(OnClick_InventoryMerge);
        btn_characterMain.SetListener(OnClick_CharacterMain);
        ConnectDebugButtons();
    }

    public void Initialize()
    {
        for (var i = 0; i < equipSlotTypes.Length; i++)
        {
            var equipSlot = equipSlots[i];
            equipSlot.Initialize(equipSlotTypes[i]);
            equipSlot.slot.SetListener(_ => OnClick_EquipSlot(equipSlot));
        }
    }

    protected override void OnEnable()
    {
        Subscribe(UiEvent.Inventory_Changed, Equip_InventoryChanged);
        Subscribe(UiEvent.Equipment_Changed, Equip_EquipmentChanged);
        _equipEffects.Hide();
    }

    public override void OnShow()
    {
        Refresh();
        scroll_inv.StopMovement();
        scroll_inv.VerticalPosition = 1;
        if (!Player.DbContext.Common.Entity.showTutorial_equip)
            StartCoroutine(ShowTutorial());
    }

    public void Refresh()
    {
        RefreshInvenUI();
        Refresh_CharacterModel();
    }

    public void RefreshInvenUI()
    {
        foreach (var slot in equipSlots)
            if (Player.Equipment.GetEquippedCacheOrNull(slot.SlotType) is { } equipped)
                slot.SetAccessory(equipped.Equipment);
            else
                slot.SetEmpty();

        var status = MainHero.CreateFullStatus();
        textDamage.CountTo(RoundToLong(status.GetValue(EStat.Damage)));
        textHp.CountTo(RoundToLong(status.GetValue(EStat.MaxHp)));

        var items = Player.Equipment.Inventory.ConvertAll(static piece => piece.Equipment);
        Player.Equipment.SortItems(items, Player.Equipment.SortType);
        objInven.SetActive(items.Count > 0);
        objInvenEmpty.SetActive(items.Count == 0);
        _inventoryItems = items;
        _inventoryList.Show(items.Count);
        textSort.Value = EquipmentSortOrder.Name;

        var scrolls = Player.Currency.GetAllCurrency().FindAll(static currency => Table.Currency[currency.key].sub_type == ECurrencySubType.Scroll);
        objUpgradeItemTitle.SetActive(scrolls.Count > 0);
        objUpgradeItems.SetActive(scrolls.Count > 0);
        upgradeItemSlots.Fill(scrolls); // no click handlers: a click only shows the tooltip
    }

    /// <summary>Shows the main hero with the equipped weapon.</summary>
    public void Refresh_CharacterModel() => OutgameManager.CreateCharacter(MainHero, characterRanderModelParent);

    /// <summary>Plays the effects for a newly equipped item.</summary>
    public void DoAnim_Equip(EquipmentItem item)
    {
        if (item.EquipType == EEquipType.weapon)
            Refresh_CharacterModel();
        Array.Find(equipSlots, slot => slot.SlotType == item.EquipType)?.DoAnim_Equip();
        _equipEffects.Play((int)item.Rank);
    }

    public void DoAnim_UnEquip(EquipmentItem item)
    {
        if (item.EquipType == EEquipType.weapon)
            Refresh_CharacterModel();
    }

    public void OnClick_EquipSlot(EquipmentSlot_Equip slot)
    {
        if (Player.Equipment.GetEquippedCacheOrNull(slot.SlotType) is { } equipped)
            UiManager.Add<Canvas_EquipDescription>().Setup(equipped.Equipment);
    }

    public void OnClick_InventorySlot(AccessoryItemSlot_Inventory inventorySlot)
    {
        if (inventorySlot.Equipment is { } item)
            UiManager.Add<Canvas_EquipDescription>().Setup(item);
    }

    public void OnClick_InventorySort()
    {
        EquipmentSortOrder.SelectNext();
        RefreshInvenUI();
    }

    public void OnClick_InventoryMerge() => UiManager.Change<Canvas_EquipMerge>();

    public void OnClick_CharacterMain() => UiManager.Change<Canvas_CharacterMain>().Setup();

    private static CharacterCache MainHero => Player.Character.GetHeroInSlot(ECharacterPlayState.Main);

    private void Equip_EquipmentChanged(object[] arguments) => RefreshInvenUI();

    private void Equip_InventoryChanged(object[] arguments) => RefreshInvenUI();

    /// <summary>Shows a tutorial message about equipment. Each player only sees the message once.</summary>
    private IEnumerator ShowTutorial()
    {
        Player.DbContext.Common.Entity.showTutorial_equip = true;
        yield return Wait.Seconds(TutorialDelaySeconds);
        ResourceManager.DestroyAfterTime(UiGuide_Chr.Say(Object, "outgame_guide_weapon", TutorialSeconds).Object, TutorialSeconds + 1);
        yield return Wait.Seconds(TutorialSeconds);
        Player.DbContext.SaveChanges(false).Forget();
    }

    private static long RoundToLong(float value) => (long)MathF.Round(value);
}
