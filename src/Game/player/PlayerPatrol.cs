namespace HVT;

/// <summary>The patrol: idle rewards that accumulate over time, up to a maximum.</summary>
public sealed class PlayerPatrol
{
    [KeyOf<ProductInfo>] public const int BOOST_AD_PRODUCT_KEY = 264011;
    [KeyOf<ProductInfo>] public const int BOOST_ENERGY_PRODUCT_KEY = 264012;

    private ProductCache? _adBoostProduct;
    private ProductCache? _energyBoostProduct;

    // The patrol times are in seconds.
    public int MinPatrolTime { get; private set; }
    public int MaxPatrolTime { get; private set; }
    public int PatrolBoostTime { get; private set; }

    public ProductCache AdBoostProduct => _adBoostProduct ??= GetAndObserveProduct(BOOST_AD_PRODUCT_KEY);

    public ProductCache EnergyBoostProduct => _energyBoostProduct ??= GetAndObserveProduct(BOOST_ENERGY_PRODUCT_KEY);

    private static CommonData Common => Player.DbContext.Common.Entity;

    public void Init()
    {
        MinPatrolTime = Table.Const.patrol_min_second;
        MaxPatrolTime = Table.Const.patrol_max_second;
        PatrolBoostTime = Table.Const.patrol_boost_reward_time;
        UpdateAlert();
    }

    public TimeSpan GetCurrentPatrolTime()
    {
        PlayerTime.ClampToNow(ref Common.patrolDate);
        return TimeSpan.FromSeconds(Math.Min((ServerTime.UtcNow - Common.patrolDate).TotalSeconds, MaxPatrolTime));
    }

    public bool CanReceivePatrolReward() => GetCurrentPatrolTime().TotalSeconds >= MinPatrolTime;

    public List<ItemData> GetCurrentTimePatrolRewards() => CalcPatrolRewards(Player.OutgamePlayer.Level, GetCurrentPatrolTime());

    public List<ItemData> GetPatrolBoostRewards() => CalcPatrolRewards(Player.OutgamePlayer.Level, TimeSpan.FromSeconds(PatrolBoostTime));

    public static List<ItemData> CalcPatrolRewards(int level, TimeSpan duration)
    {
        var row = Table.Level.Values.First(row => row.outgame_level == level);
        var rewards = new List<ItemData>
        {
            new(CurrencyKey.Gold, (int)(duration.TotalHours * row.patrol_gold)),
            new(CurrencyKey.AccountExp, (int)(duration.TotalHours * row.patrol_xp)),
            new(CurrencyKey.RandomScroll, (int)(duration.TotalHours * row.patrol_scroll)),
        };
        rewards.RemoveAll(static reward => reward.amount < 1);
        return rewards;
    }

    /// <summary>Claims and returns the rewards. Returns null if the patrol time is still too short.</summary>
    public async Task<List<ItemData>?> Request_ReceivePatrol()
    {
        if (!CanReceivePatrolReward())
            return Player.FailWithNull(EPlayerError._CannotRewardToday);
        var rewards = Player.Currency.RollRandomScroll(GetCurrentTimePatrolRewards());
        var now = ServerTime.UtcNow;
        Player.Currency.Add(rewards);
        Common.patrolDate = now;
        QuestProgress.Add(EQuestConditionType.patrol);
        await Player.DbContext.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(OutgameTrackingType.outgame_patrol_normal, "", 0);
        NotificationManager_HVT.Instance.SendNotification(
            LocalizationManager.GetLocalizedString("outgame_common_push_patrol_title"),
            LocalizationManager.GetLocalizedString("outgame_common_push_patrol_content"),
            ServerTime.Now.AddSeconds(MaxPatrolTime),
            NotificationManager_HVT.GetLocalPushId(ENotificationContent.Patrol, 0));
        UpdateAlert();
        return rewards;
    }

    public Task<List<ItemData>?> Request_ReceiveBoost_Ad() =>
        ClaimBoostRewards(AdBoostProduct, EPlayerError.Patrol_NoBosstAd, OutgameTrackingType.outgame_patrol_boost_ad);

    public Task<List<ItemData>?> Request_ReceiveBoost_Energy() =>
        ClaimBoostRewards(EnergyBoostProduct, EPlayerError.Patrol_NoBosstEnergy, OutgameTrackingType.outgame_patrol_boost_energy);

    /// <summary>Updates the notification dots. Not called by a timer, so a dot can appear with a delay.</summary>
    public void UpdateAlert()
    {
        var isUnlocked = Player.Unlock.IsContentsUnlocked(EUnlockContent.patrol);
        AlertManager.SetAlert(eAlertType.PatrolBoost, isUnlocked && AdBoostProduct.GetLeftBuyCount() >= 1);
        AlertManager.SetAlert(eAlertType.PatrolNormal, isUnlocked && CanReceivePatrolReward());
    }

    private async Task<List<ItemData>?> ClaimBoostRewards(ProductCache product, EPlayerError limitError, OutgameTrackingType tracking)
    {
        if (product.GetLeftBuyCount() < 1)
            return Player.FailWithNull(limitError);
        var rewards = Player.Currency.RollRandomScroll(GetPatrolBoostRewards());
        if (!await product.SendRequest_TryPurchase(onPaid: Deliver))
            return null;
        TrackingEventManager.Instance.SendTrackingEventOutgame(tracking, "", 0);
        UpdateAlert();
        return rewards;

        void Deliver()
        {
            Player.Currency.Add(rewards);
            OnBoostCompleted();
        }
    }

    private static void OnBoostCompleted()
    {
        QuestProgress.Add(EQuestConditionType.patrol_boost);
        QuestProgress.Add(EQuestConditionType.patrol);
    }

    private ProductCache GetAndObserveProduct(int key)
    {
        var product = Player.Shop.GetProductCache(key);
        product.onProductChanged += _ => UpdateAlert();
        return product;
    }
}
