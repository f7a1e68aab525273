using System.Numerics;

namespace HVT;

public abstract partial class Game
{
    [KeyOf<ItemInfo>] private const int RuinItemKey = 114001;
    private const float DropSpacing = 0.6f;

    private int ruinKillCount;

    // Result of the last drop. The next drop reuses the list.
    private readonly List<IngamePickUpObject> _pickupCache = [];

    /// <summary>Rolls a drop table and places the items around a position. The next drop reuses the returned list.</summary>
    public List<IngamePickUpObject> DropIngameObject(int dropKey, Vector2 position)
    {
        var items = ItemDropManager.RollRewards(dropKey);
        _pickupCache.Clear();
        for (var i = 0; i < items.Count; i++)
        {
            if (items[i].item_type != EItemType.Ingame)
                continue;
            var type = Table.Item_Ingame[items[i].item_key_number].item_type;
            if ((type == EIngameItemType.xp && !DropExpObject) || (type == EIngameItemType.gold && !EnableGoldSystem))
                continue;
            if (CreateIngameObject(items[i], position + PositionGetter_RandomPoint.CalcHexPosition(i) * DropSpacing) is IngamePickUpObject pickUp)
                _pickupCache.Add(pickUp);
        }
        return _pickupCache;
    }

    public IIngameItem CreateIngameObject(ItemInfo item, Vector2 position)
    {
        var created = ResourceManager.Instantiate(item.ingame_resource, position)!;
        var pickUp = created.Get<IIngameItem>() ?? throw new InvalidOperationException($"item {item.key_number}: \"{item.ingame_resource}\" has no {nameof(IIngameItem)}.");
        pickUp.Setup(Table.Item_Ingame[item.item_key_number], item.item_amount);
        return pickUp;
    }

    /// <summary>Counts a kill. After every <c>stage_box_kill_count</c> kills, spawns a chest near the hero.</summary>
    public void AddRuinKillCount()
    {
        ruinKillCount++;
        var interval = Table.Const.stage_box_kill_count;
        if (CurStage.ingame_box <= 0 || interval <= 0 || ruinKillCount % interval != 0)
            return;
        for (var tries = 11; tries > 0; tries--)
        {
            var place = CurPlayer.Position + PositionGetterBase.GetRandomDirection() * GlobalRandom.Range((float)Table.Const.stage_box_range_min, Table.Const.stage_box_range_max);
            if (!IsReachableByHero(place))
                continue;
            CreateIngameObject(Table.Item[RuinItemKey], place);
            return;
        }
    }

    /// <summary>Pulls the final boss's drops to the hero when the run ends. Returns the number of drops.</summary>
    public static int MagnetOnlyFinalBossMonsterItems()
    {
        var count = 0;
        for (var i = 0; i < IngamePickUpObject._allPickups.Count; i++)
            if (IngamePickUpObject._allPickups[i] is { fromFinalBoss: true } pickUp)
            {
                pickUp.OnHit();
                count++;
            }
        return count;
    }
}
