namespace HVT;

/// <summary>The shop's products and daily offers.</summary>
public sealed class PlayerShop
{
    [KeyOf<ProductInfo>] private const int RerollProductKey = 263002;
    [KeyOf<ProductInfo>] private const int BeginnerPackageKey = 260001;
    private const int RandomOfferCount = 5;

    private readonly Dictionary<int, ProductCache> m_productCache = [];
    private readonly List<ProductCache> _dailyProducts = [];

    /// <summary>The product for re-rolling the daily offers.</summary>
    public ProductCache RerollProduct => GetProductCache(RerollProductKey);

    private static DbEntity<CommonData> Common => Player.DbContext.Common;

    public void Init()
    {
        foreach (var (key, row) in Table.Product)
            m_productCache.Add(key, new ProductCache(row, Player.DbContext));
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
        UpdateDailyShopItems();
        UpdateAlert();
    }

    public ProductCache GetProductCache(int productKey) => m_productCache[productKey];

    /// <summary>All products, in table order.</summary>
    public List<ProductCache> GetAllProducts() => [.. m_productCache.Values];

    /// <summary>The daily offers. The same list instance is updated every day.</summary>
    public List<ProductCache> GetDailyProducts() => _dailyProducts;

    /// <summary>Whether the shop has a free product that can be claimed now.</summary>
    private bool HasFreeProduct() => m_productCache.Values.Any(product =>
        product.Info is { pay_type: EPayType.Free, category: EProductCategory.Shop_Box or EProductCategory.Shop_Daily or EProductCategory.Shop_Gold }
        && product.GetLeftBuyCount() > 0
        && (product.Info.category != EProductCategory.Shop_Daily || _dailyProducts.Contains(product)));

    /// <summary>Marks a one-time purchase as bought, in case the game was closed before the purchase was saved.</summary>
    /// <param name="idOrNameKey">The product's store id or name key, as contained in the mail that delivers it.</param>
    public void MarkAsBought(string idOrNameKey)
    {
        foreach (var product in m_productCache.Values)
            if (product.Info is { pay_type: EPayType.IAP, refresh_type: null or ERefreshType.None } row && (row.shop_item_id == idOrNameKey || row.name == idOrNameKey))
                product.MarkAsBought();
    }

    public void DeleteCache(int productKey) => m_productCache.Remove(productKey);

    /// <summary>Rolls new daily offers if a new day has started, otherwise restores the saved offers.</summary>
    public void UpdateDailyShopItems()
    {
        if (!Player.Time.IsSameDayWithServerTime(Common.Entity.shop_daily_fresh_date))
            RollDailyShopItems();
        else if (_dailyProducts.Count == 0)
            _dailyProducts.AddRange(Common.Entity.shop_daily_items.Where(m_productCache.ContainsKey).Select(GetProductCache));
    }

    /// <summary>Rolls new daily offers. Some are selected at random, others are always available. The caller has to save.</summary>
    public void RollDailyShopItems()
    {
        var rows = Table.Product.Values.Where(static row => row.category == EProductCategory.Shop_Daily).ToList();
        var offers = rows.SelectWeightRandom(static row => row.gacha_rate, RandomOfferCount).Concat(rows.Where(static row => row.group > 0)).ToList();
        foreach (var oldOffer in _dailyProducts)
            oldOffer.ResetBoughtCount();
        _dailyProducts.Clear();
        _dailyProducts.AddRange(offers.Select(row => GetProductCache(row.key_number)));
        var keys = Common.Entity.shop_daily_items;
        keys.Clear();
        keys.AddRange(offers.Select(static row => row.key_number));
        Common.Entity.shop_daily_fresh_date = ServerTime.UtcNow;
        Common.IsDirty = true;
    }

    public Task SendRequest_RerollDailyShopProducts() => RerollProduct.SendRequest_TryPurchase(onPaid: RollDailyShopItems);

    public void UpdateAlert()
    {
        // Currently unused: no screen shows the notification dot Package_Beginner.
        AlertManager.SetAlert(eAlertType.Package_Beginner, !GetProductCache(BeginnerPackageKey).WasBought());
        AlertManager.SetAlert(eAlertType.Shop, Player.Unlock.IsContentsUnlocked(EUnlockContent.shop) && HasFreeProduct());
    }

    private void OnDayChanged(DateTime now)
    {
        foreach (var (key, row) in Table.Product)
            if (row.refresh_type == ERefreshType.Daily && m_productCache.TryGetValue(key, out var product))
                product.ResetBoughCount();
        RollDailyShopItems();
        UpdateAlert();
    }
}
