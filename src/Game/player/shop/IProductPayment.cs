namespace HVT.Shop;

/// <summary>A payment method for products.</summary>
public interface IProductPayment
{
    /// <summary>The error to report after a failed payment.</summary>
    EPlayerError PayFailReason { get; }

    Task<bool> TryConsumeCost();

    /// <summary>Whether the player can afford the price.</summary>
    bool HasCost();
}

public sealed class FreePayment : IProductPayment
{
    public static readonly FreePayment Default = new();

    public EPlayerError PayFailReason => EPlayerError._Unknown;

    public Task<bool> TryConsumeCost() => Task.FromResult(true);

    public bool HasCost() => true;
}

public sealed class CurrencyPayment(int currencyKey, long amount) : IProductPayment
{
    private readonly int _currencyKey = currencyKey;
    private readonly long _amount = amount;

    public EPlayerError PayFailReason => EPlayerError._ShortCurrency;

    public Task<bool> TryConsumeCost() => Task.FromResult(Player.Currency.TryConsume(_currencyKey, _amount));

    public bool HasCost() => Player.Currency.HasCurrency(_currencyKey, _amount);
}

/// <summary>Pays by watching a video ad to the end.</summary>
public sealed class AdPayment(string adType) : IProductPayment
{
    public EPlayerError PayFailReason { get; private set; }

    public async Task<bool> TryConsumeCost()
    {
        bool? wasWatched = null;
        GameManager.Instance.RequestAds(adType, result => wasWatched = result);
        await Async.Until(() => wasWatched is not null, Player.Login);
        PayFailReason = GameManager.Instance.curAdErrorType switch
        {
            VideoAdResultType.FailedNoAvailableAds => EPlayerError.Ad_noAd,
            VideoAdResultType.FailedNetworkError => EPlayerError.Ad_network,
            VideoAdResultType.FailedLimitCap => EPlayerError.Ad_limit,
            VideoAdResultType.FailedUserCancel => EPlayerError.Ad_userCancel,
            VideoAdResultType.FailedEtc => EPlayerError.Ad_etc,
            _ => EPlayerError._Unknown,
        };
        return wasWatched!.Value;
    }

    public bool HasCost() => true;
}

/// <summary>An in-app purchase with real money. The server delivers the items by mail.</summary>
public sealed class IAPPayment(string shopItemId) : IProductPayment
{
    private readonly string _shopItemId = shopItemId;

    public EPlayerError PayFailReason { get; private set; }

    public StoreProduct? GetProduct() => QelShop.Find(_shopItemId)?.Product;

    public async Task<bool> TryConsumeCost()
    {
        PayFailReason = EPlayerError._Unknown;
        if (QelShop.Find(_shopItemId) is not { } item)
            return false;
        Track(ShopTrackingType.shop_iap_start_xx);
        var isBought = await QelHelper.TarnPurchaseAsync(Qels.Common.Proto.StoreType.Android, _shopItemId, item.AndroidProductId) is not null;
        if (QelHelper.WasPurchaseCanceled)
            PayFailReason = EPlayerError.IAP_UserCancel;
        Track(isBought ? ShopTrackingType.shop_iap_success_xx : ShopTrackingType.shop_iap_fail_xx);
        return isBought;

        void Track(ShopTrackingType type) => TrackingEventManager.Instance.SendTrackingEventShop(type, item.ShopId, 0, 0);
    }

    public bool HasCost() => true;
}
