namespace HVT;

/// <summary>
/// The boss raid and its seasons. The season only changes at the start of a day, even if its end date has already passed.
/// </summary>
public sealed partial class PlayerChallenge_BossRaid
{
    [KeyOf<CharacterInfo>] private const int DefaultHeroKey = 30001; // hero shown in the ranking before the first raid

    private readonly List<ProductCache> _shopProducts = [];
    private BossRaidCache? _currentSeasonCache;

    /// <summary>Raised when another season has started.</summary>
    public event Action? seasonChaned;

    /// <summary>Null between seasons.</summary>
    public BossRaidCache? CurrentSeasonCache => _currentSeasonCache;

    private static DbSet<Challenge_BossRaidData> SeasonRecords => Player.DbContext.Challenge_BossRaid;

    private static DbEntity<CommonData> Common => Player.DbContext.Common;

    public void Init()
    {
        UpdateSeason(ServerTime.UtcNow);
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
    }

    public void OnDayChanged(DateTime now) => UpdateSeason(now);

    public void UpdateSeason(DateTime now)
    {
        var season = FindSeasonOrNull(now);
        if (season is not null && _currentSeasonCache?.SeasonInfo == season)
        {
            UpdateBossShopItems(); // a new day has started
            return;
        }
        ClearRanking();
        if (_currentSeasonCache is not null)
            Player.Mail.LoadMail().Forget(); // loads the rewards of the previous season, which the server sends by mail
        _currentSeasonCache = season is null ? null : CreateCache(season);
        if (season is null)
        {
            _shopProducts.Clear();
            return;
        }
        UpdateBossShopItems();
        seasonChaned?.Invoke();
    }

    /// <summary>
    /// Returns the season at this time, or null. Start and end dates are inclusive. If two seasons overlap, returns the first one in
    /// the table.
    /// </summary>
    public BossSeasonInfo? FindSeasonOrNull(DateTime time) =>
        Table.BossSeason.Values.FirstOrDefault(season => season.start_date <= time && time <= season.end_date);

    public BossSeasonInfo? FindPrevSeasonOrNull(BossSeasonInfo season) =>
        Table.BossSeason.Values.LastOrDefault(other => other.end_date < season.end_date);

    /// <summary>Returns the season with an id, or the current season if the id is unknown.</summary>
    public BossSeasonInfo? GetSeasonOrNull(string? id) =>
        Table.BossSeason.Values.FirstOrDefault(season => season.season_id == id) ?? _currentSeasonCache?.SeasonInfo;

    public BossRaidCache CreateCache(BossSeasonInfo season)
    {
        if (!SeasonRecords.TryGetValue(season.key_number, out var record))
            SeasonRecords.Add(record = new Challenge_BossRaidData { season_key = season.key_number, season_id = season.season_id, chrKey = DefaultHeroKey });
        return new BossRaidCache(season, record);
    }

    /// <summary>Pays the entry ticket. The caller then has to start the battle.</summary>
    public async Task<bool> SendRequest_Play()
    {
        if (_currentSeasonCache is not { } season)
            return false;
        if (!Player.Currency.TryConsume(season.enterCurrencyKey, 1))
            return Player.FailWith(EPlayerError._ShortCurrency);
        season.SeasonData.playCount++;
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>
    /// Claims and returns a reward for the number of raids played. Returns null if the player hasn't played enough raids, or if an
    /// earlier reward has to be claimed first.
    /// </summary>
    public async Task<List<ItemData>?> SendRequest_ReceiveBossPlayReward(BossPlayRewardInfo reward)
    {
        var record = _currentSeasonCache?.SeasonData;
        var index = _currentSeasonCache?.PlayRewards.IndexOf(reward) ?? -1;
        var error = record is null ? EPlayerError._Unknown
            : record.receivedPlayRewardCount >= index ? EPlayerError._AlreadyReceived
            : record.playCount < reward.play_time ? EPlayerError.BossRaid_RequirePlayCount
            : index != record.receivedPlayRewardCount + 1 ? EPlayerError._NotCorrectOrderReward
            : EPlayerError.None;
        if (error != EPlayerError.None)
            return Player.FailWithNull(error);
        record!.receivedPlayRewardCount = index;
        var rewards = reward.GetRewards();
        Player.Add(rewards);
        await Player.DbContext.SaveChanges(false);
        return rewards;
    }

    /// <summary>Today's products in the boss raid shop.</summary>
    public List<ProductCache> GetBossShopProducts() => _shopProducts;

    /// <summary>Restores the saved products of the boss raid shop, or selects new products if a new day has started.</summary>
    public void UpdateBossShopItems()
    {
        if (!PlayerTime.AreSameDay(Common.Entity.challenge_survival_shop_fresh_date, ServerTime.UtcNow))
            RollBossShopItems();
        _shopProducts.Clear();
        // A saved product may no longer exist in the product table.
        foreach (var key in Common.Entity.challenge_boss_shop_items)
            if (Table.Product.ContainsKey(key))
                _shopProducts.Add(Player.Shop.GetProductCache(key));
        _shopProducts.Sort();
    }

    /// <summary>Selects random products for the boss raid shop.</summary>
    public void RollBossShopItems()
    {
        var rows = Table.Product.Values.Where(static row => row.category == EProductCategory.Boss_Shop).ToList();
        var keys = Common.Entity.challenge_boss_shop_items;
        keys.Clear();
        keys.AddRange(rows.SelectWeightRandom(static row => row.gacha_rate, Table.Const.boss_raid_shop_item_count).Select(static row => row.key_number));
        Common.Entity.challenge_survival_shop_fresh_date = ServerTime.UtcNow;
        Common.IsDirty = true;
    }

    public DateTime GetShopResetTime() => PlayerTime.GetNextStartOfDay(ServerTime.UtcNow, 1);

    public DateTime GetSeasonEndTime() => _currentSeasonCache?.SeasonInfo.end_date ?? ServerTime.UtcNow;

    public void UpdateAlert() { } // the boss raid has no notification dot
}
