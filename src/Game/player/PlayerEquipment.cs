namespace HVT;

/// <summary>The player's equipment, equipped and in the inventory, with the rules for upgrading it.</summary>
public sealed partial class PlayerEquipment
{
    public const int MERGE_ITEM_COUNT = 3;
    public const int REINFORCE_ITEM_COUNT = 2;
    public const int MAX_RANK = 5;

    private const long LastReservedUid = 100;

    private Dictionary<long, EquipmentCache> m_caches = [];
    private IdGenerator m_idGenerator = new(LastReservedUid);

    /// <summary>Items that are not equipped, oldest first.</summary>
    public List<EquipmentCache> Inventory { get; private set; } = [];

    /// <summary>Equipped items, at most one of each type.</summary>
    public List<EquipmentCache> EquippedItems { get; private set; } = [];

    private static DbSet<EquipmentData> Records => Player.DbContext.Equipments;

    public void Init()
    {
        (m_caches, Inventory, EquippedItems) = ([], [], []);
        foreach (var (uid, record) in Records)
        {
            if (!Table.Equip.ContainsKey(record.key))
            {
                // Keep the record in the save: a later version may have this item again.
                Log.Warning("PlayerEquipment", $"Ignoring item {uid}: the table equip has no row {record.key}.");
                continue;
            }
            var piece = new EquipmentCache(record);
            (record.equipped ? EquippedItems : Inventory).Add(piece);
            m_caches.Add(uid, piece);
        }
        m_idGenerator = new IdGenerator(Records.Count == 0 ? LastReservedUid : Records.Entities.Keys.Max());
        UpdateHighTierAlert();
        UpdateLevelUpAlert();
        UpdateMergeAlert();
    }

    public EquipmentCache? GetCacheOrNull(long uid) => m_caches.GetValueOrDefault(uid);

    public EquipmentCache? GetEquippedCacheOrNull(EEquipType type) => EquippedItems.Find(piece => piece.EquipType == type);

    public List<EquipmentCache> ToCaches(List<EquipmentItem> items) => items.ConvertAll(item => m_caches[item.UID]);

    /// <summary>Adds a new item to the inventory.</summary>
    public EquipmentCache CreateCache(EquipmentData record)
    {
        (record.uid, record.equipped) = (m_idGenerator.Generate(), false);
        Records.Add(record);
        var piece = new EquipmentCache(record);
        m_caches.Add(record.uid, piece);
        Inventory.Add(piece);
        return piece;
    }

    public void RemoveCaches(List<EquipmentCache> pieces)
    {
        foreach (var piece in pieces)
        {
            Records.Remove(piece.UID);
            m_caches.Remove(piece.UID);
            (piece.IsEquipped ? EquippedItems : Inventory).Remove(piece);
        }
    }

    public List<EquipmentCache> AddItemsToInventory_Internal(List<EquipmentData> records) => records.ConvertAll(CreateCache);

    /// <summary>Adds the items without saving: the caller has to save.</summary>
    public List<EquipmentCache> AddItemsToInventory(List<EquipmentData> records)
    {
        var pieces = AddItemsToInventory_Internal(records);
        OnInventoryChanged();
        return pieces;
    }

    public async Task<List<EquipmentCache>> SendRequest_AddItemsToInventory(List<EquipmentData> records)
    {
        var pieces = AddItemsToInventory_Internal(records);
        await Player.DbContext.SaveChanges(false);
        OnInventoryChanged();
        return pieces;
    }

    public bool IsHighTierThanEquip(EquipmentItem item) => GetEquippedCacheOrNull(item.EquipType) is not { } equipped || equipped.Rank < item.Rank;

    public bool HasHighTierInventoryItem() => Inventory.Exists(piece => IsHighTierThanEquip(piece.Equipment));

    public void UpdateHighTierAlert() => AlertManager.SetAlert(eAlertType.AccessoryHighTier, HasHighTierInventoryItem());

    public void UpdateLevelUpAlert() => AlertManager.SetAlert(eAlertType.AccessoryLevelUp, EquippedItems.Exists(piece => CanLevelUp(piece.Equipment)));

    public void UpdateMergeAlert() => AlertManager.SetAlert(eAlertType.AccessoryMerge, FindMergeCandidates().Count > 0);

    /// <summary>Finds all items that can be merged or reinforced because the player owns enough of the same kind.</summary>
    public HashSet<EquipmentItem> FindMergeCandidates()
    {
        var pieces = Inventory.Concat(EquippedItems).Select(static piece => piece.Equipment).ToList();
        return
        [
            .. FindGroupedItems(MERGE_ITEM_COUNT, CanMerge, static item => (item.EquipGroup, item.Rank, item.Reinforce)),
            .. FindGroupedItems(REINFORCE_ITEM_COUNT, CanReinforce, static item => ((int)item.EquipType, item.Rank, item.Reinforce)),
        ];

        IEnumerable<EquipmentItem> FindGroupedItems(int count, Func<EquipmentItem, bool> predicate, Func<EquipmentItem, (int, ERank, int)> getGroupKey) =>
            pieces.Where(predicate).GroupBy(getGroupKey).Where(group => group.Count() >= count).SelectMany(static group => group);
    }

    public void OnInventoryChanged()
    {
        UpdateHighTierAlert();
        UpdateMergeAlert();
        UiEvents.Raise(UiEvent.Inventory_Changed);
    }

    public void OnEquipmentChanged()
    {
        UpdateLevelUpAlert();
        UpdateMergeAlert();
        UiEvents.Raise(UiEvent.Equipment_Changed);
    }

    public void OnChanged()
    {
        OnEquipmentChanged();
        OnInventoryChanged();
    }
}
