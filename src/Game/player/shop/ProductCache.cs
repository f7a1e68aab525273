using HVT.Shop;

namespace HVT;

public sealed class ShopProductRewards
{
    public List<ItemData> initItems = [];

    /// <summary>Rewards that a package grants over time. Only used for display.</summary>
    public List<ItemData> periodItems = [];
}

/// <summary>A product with its price and rewards, and how often the player has bought it.</summary>
public sealed partial class ProductCache : IComparable<ProductCache>
{
    private const int NoLimit = 99999;

    private readonly GameContentDbContext _db;
    private readonly IProductPayment m_payment;
    private readonly ShopProductRewards m_rewards = new();

    public ProductCache(ProductInfo info, GameContentDbContext db)
    {
        (Info, _db) = (info, db);
        m_payment = info.pay_type switch
        {
            EPayType.Free => FreePayment.Default,
            EPayType.IAP => new IAPPayment(info.shop_item_id),
            EPayType.Currency => new CurrencyPayment(info.pay_key, info.pay_amount),
            EPayType.Ad => new AdPayment($"product_{info.key_number}"),
            _ => throw new ArgumentException($"Product {info.key_number} has the unknown pay_type {info.pay_type}."),
        };
        InitRewards();
    }

    /// <summary>Raised after a purchase, and when the daily purchase limit is reset.</summary>
    public event Action<ProductCache>? onProductChanged;

    public ProductInfo Info { get; }

    public int Key => Info.key_number;

    public int GetBuyLimit() => Info.pay_limit == 0 ? NoLimit : Info.pay_limit;

    public int GetBoughtCount() => _db.Product.TryGetValue(Key, out var record) ? record.boughtCount : 0;

    public int GetLeftBuyCount() => Info.pay_limit == 0 ? NoLimit : Math.Max(Info.pay_limit - GetBoughtCount(), 0);

    public bool WasBought() => GetBoughtCount() > 0;

    /// <summary>
    /// Resets the purchase count of an offer that is being replaced. Doesn't raise <see cref="onProductChanged"/>.
    /// </summary>
    public void ResetBoughtCount()
    {
        if (_db.Product.TryGetValue(Key, out var record))
            record.boughtCount = 0;
    }

    /// <summary>Resets the daily purchase limit, and raises <see cref="onProductChanged"/>.</summary>
    public void ResetBoughCount()
    {
        _db.Product.Remove(Key);
        onProductChanged?.Invoke(this);
    }

    public TimeSpan GetLeftTimeToReset() =>
        Info.refresh_type == ERefreshType.Daily ? Player.Time.GetDayRefreshTime() - ServerTime.UtcNow : TimeSpan.Zero;

    /// <summary>The price as formatted by the store; empty if the store doesn't know the product.</summary>
    public string GetLocalizedPriceString() => (m_payment as IAPPayment)?.GetProduct()?.LocalizedPriceText ?? "";

    /// <summary>Text of the buy button: the store's price, or "Buy" if the store has none.</summary>
    public string GetPriceLabel() => GetLocalizedPriceString() is { Length: > 0 } price ? price : LocalizationManager.GetLocalizedString("label_buy");

    public ItemData? GetCost() => Info.pay_type == EPayType.Currency ? new ItemData(Info.pay_key, Info.pay_amount) : null;

    /// <summary>The product's rewards. Empty for a loot box that hasn't been opened yet.</summary>
    public ShopProductRewards GetRewards() => m_rewards;

    public bool HasPurchaseCost() => m_payment.HasCost();

    /// <summary>
    /// Whether the product contains pieces of a hero at max. rank, which would be useless. Always false for loot boxes, whose
    /// content is random.
    /// </summary>
    public bool HasUselessHeroPieces() => Info.reward_type != ERewardType.Gacha
        && Player.Character.CharacterCaches.Exists(hero => hero.IsMaxRank && m_rewards.initItems.Exists(item => item.key == hero.Info.piece_currency));

    public int CompareTo(ProductCache? other) => other is null ? 1 : Info.order.CompareTo(other.Info.order);

    /// <summary>Rolls new rewards for a loot box. Does nothing for other products, whose rewards are fixed.</summary>
    public void RollRewards()
    {
        if (Info.reward_type != ERewardType.Gacha)
            return;
        m_rewards.initItems.Clear();
        m_rewards.periodItems.Clear();
        for (var left = Info.gacha_amount; left > 0; left--)
            foreach (var item in ItemDropManager.RollRewards(Info.rewards[0]))
                m_rewards.initItems.Add(new ItemData(item));
    }

    private void InitRewards()
    {
        if (Info.reward_type == ERewardType.Package)
        {
            var group = Table.ItemGroup[Info.rewards[0]];
            m_rewards.initItems = ItemInfo.GetRewards(group.initial_item);
            m_rewards.periodItems = ItemInfo.GetRewards(group.period_item);
        }
        else if (Info.reward_type == ERewardType.Item)
            m_rewards.initItems = ItemInfo.GetRewards(Info.rewards);
    }
}
