/*
 * Keeps the kills and item amounts of a run in the saved run's own stage object, so a resumed
 * battle continues from them. Init attaches that object and rebuilds the running totals from it;
 * it must come before anything is counted. During the battle, the AddReward methods update the
 * totals and the saved records side by side. At the end, GetRewards converts the records, plus
 * extras for a win, into account items, without using the running totals. It only builds the list
 * and doesn't credit the player.
 */
namespace HVT;

/// <summary>Counts the kills and collected items of a run. At the end, converts the items to the player's rewards.</summary>
public sealed class IngameStage
{
    [KeyOf<ItemIngameInfo>] private const int GoldItemKey = 250002;
    [KeyOf<ItemIngameInfo>] private const int ResearchPointItemKey = 250017;

    /// <summary>
    /// Buffer shared by all conversions, so a result must be copied before the next one starts.
    /// </summary>
    private readonly List<ItemData> _cachedList = [];
    /// <summary>
    /// Placeholder until Init replaces it; anything counted before then doesn't reach the run.
    /// </summary>
    private IngameSaveData_Stage _data = new();

    public long RewardGold { get; private set; }

    public long RewardResearchPoint { get; private set; }

    /// <summary>Number of collected items without currencies, for the HUD.</summary>
    public long RewardItems { get; private set; }

    /// <summary>The rewards of the run. Empty until <see cref="GetRewards"/> is called.</summary>
    public List<ItemData> rewardItems { get; } = [];

    public int KillCount => _data.kill;

    /// <summary>Restores the counters from the saved run.</summary>
    public void Init()
    {
        _data = IngamePlayer.CurrentRun.stage;
        // Gold and research points are assigned because AddReward keeps one record per key. The
        // other items are summed, so this expects totals that start at zero.
        foreach (var item in _data.rewards)
        {
            if (item.key == GoldItemKey)
                RewardGold = item.amount;
            else if (item.key == ResearchPointItemKey)
                RewardResearchPoint = item.amount;
            else if (Table.Item_Ingame[item.key].item_type != EIngameItemType.gem)
                RewardItems += item.amount;
        }
    }

    public void AddKillCount() => _data.kill++;

    public void AddReward_Gold(int gold)
    {
        RewardGold += gold;
        AddReward(GoldItemKey, gold);
    }

    public void AddReward_ResearchPoint(int points)
    {
        RewardResearchPoint += points;
        AddReward(ResearchPointItemKey, points);
    }

    /// <summary>
    /// addCount affects only the running total; the item is saved either way. Init recounts from
    /// the records by item type, not by this flag.
    /// </summary>
    public void AddReward_Item(int key, int amount, bool addCount)
    {
        if (addCount)
            RewardItems += amount;
        AddReward(key, amount);
        UiEvents.Raise(UiEvent.Ingame_UpdateReward);
    }

    /// <summary>
    /// Changes only the saved records: the running totals stay as they are, and no UI event is
    /// raised.
    /// </summary>
    public void AddRewards(params ReadOnlySpan<ItemSaveData> items)
    {
        foreach (var item in items)
            AddReward(item.key, item.amount);
    }

    private void AddReward(int key, long amount)
    {
        for (var i = 0; i < _data.rewards.Count; i++)
            if (_data.rewards[i].key == key)
            {
                _data.rewards[i].amount += amount;
                return;
            }
        _data.rewards.Add(new ItemSaveData { key = key, amount = amount });
    }

    /// <summary>Returns the rewards. Random ones are rolled only once, so that the result screen shows what was paid.</summary>
    public List<ItemData> GetRewards()
    {
        if (rewardItems.Count == 0)
            ConfirmIngameRewards();
        return rewardItems;
    }

    /// <summary>
    /// Rebuilds the list from scratch, rolling random rewards again. Use GetRewards to keep an
    /// earlier result.
    /// </summary>
    public void ConfirmIngameRewards()
    {
        rewardItems.Clear();
        if (Game.Current.Win)
        {
            var stage = Game.Current.CurStage;
            if (stage.game_type != EGameType.normal && stage.clear_reward >= 1)
                foreach (var item in ItemDropManager.RollRewards(stage.clear_reward))
                    rewardItems.AddRange(IngameItemToRealItem(item.item_key_number, item.item_amount));
            rewardItems.Add(new ItemData(CurrencyKey.AccountExp, stage.xp));
        }
        // Collected items are paid after a defeat too. AddRange copies each result before the next
        // conversion clears the buffer.
        foreach (var item in _data.rewards)
            rewardItems.AddRange(IngameItemToRealItem(item.key, item.amount));
        rewardItems.Merge();
    }

    /// <summary>Converts an item collected in battle to items for the player's account. The next call reuses the returned list.</summary>
    public List<ItemData> IngameItemToRealItem(int key, long amount)
    {
        _cachedList.Clear();
        var type = Table.Item_Ingame[key].item_type;
        switch (type)
        {
            case EIngameItemType.gold:
                _cachedList.Add(new ItemData(CurrencyKey.Gold, amount));
                break;
            case EIngameItemType.research_point:
                _cachedList.Add(new ItemData(CurrencyKey.ResearchPoint, amount));
                break;
            case EIngameItemType.gem:
                _cachedList.Add(new ItemData(CurrencyKey.Gem, amount));
                break;
            case EIngameItemType.scroll:
                DrawCurrencies(info => info.sub_type == ECurrencySubType.Scroll);
                break;
            case >= EIngameItemType.relic1 and <= EIngameItemType.relic3:
                // The rank follows from the position in the enum, so relic1 to relic3 must stay
                // consecutive: relic2 gives 1 + 1 = rank 2. The equipment case below works the
                // same way.
                DrawCurrencies(info => info.sub_type == ECurrencySubType.relic && info.rank == type - EIngameItemType.relic1 + 1);
                break;
            case >= EIngameItemType.equip1 and <= EIngameItemType.equip5:
                var equipment = Table.Equip.Values.Where(info => info.equip_rank == type - EIngameItemType.equip1 + 1).ToList();
                for (var left = amount; left > 0; left--)
                    _cachedList.Add(new ItemData(equipment.SelectRandom()!.key_number, 1, EItemType.Equip));
                break;
        }
        _cachedList.Merge();
        return _cachedList;

        void DrawCurrencies(Func<CurrencyInfo, bool> filter)
        {
            // Each unit is a separate draw from the full list, so an amount of 3 can yield the
            // same currency more than once.
            var currencies = Table.Currency.Values.Where(filter).ToList();
            for (var left = amount; left > 0; left--)
                _cachedList.Add(new ItemData(currencies.SelectRandom()!.key_number, 1));
        }
    }
}
