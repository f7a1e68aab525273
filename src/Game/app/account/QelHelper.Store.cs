using Qel.Common.Network;
using Qel.InAppPurchasing;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Purchase;

namespace HVT;

/// <summary>
/// Store purchases. The game server grants the items first; then the purchase is confirmed at the platform service and the store.
/// If the game is closed in between, the next start confirms the purchase, and the items arrive by mail.
/// </summary>
public static partial class QelHelper
{
    private const int PriceScale = 10000;

    /// <summary>Store errors which mean that the player was not charged. The game server then cancels the transaction.</summary>
    private static readonly string[] s_cancellationErrors = ["User cancelled purchase", "failed a fake store purchase"];

    /// <summary>
    /// Purchases whose items were granted, but which aren't confirmed yet. Until then, the store returns them instead of
    /// selling the product again.
    /// </summary>
    private static readonly List<TarnPurchaseResult> s_unconfirmedPurchases = [];

    /// <returns>Null if the store is unavailable.</returns>
    public static async Task<StoreProduct[]?> GetProductsAsync(string[] inAppId)
    {
        if (!TarnSdk.IsInitialized)
            return null; // the platform's client failed to initialize: the startup has logged the reason
        var products = inAppId.Select(static id => new StoreProductDefinition(id, StoreProductType.Consumable)).ToList();
        return await TryCallAsync(nameof(GetProductsAsync), async () => (await TarnSdk.Purchase.GetProductsAsync(products)).ToArray());
    }

    /// <summary>Whether the player canceled the last purchase.</summary>
    public static bool WasPurchaseCanceled { get; private set; }

    /// <summary>Buys a product in the store. Its items arrive by mail.</summary>
    /// <returns>Null if nothing was bought.</returns>
    public static async Task<ShopPurchaseResponse?> TarnPurchaseAsync(StoreType storeType, string shopItemId, string inAppId, CancellationToken cancel = default)
    {
        WasPurchaseCanceled = false;
        if (TarnSdk.IsInitialized && !TarnSdk.Auth.IsLogin)
            await TryCallAsync(nameof(SignIn.RestoreGuestLoginAsync), SignIn.RestoreGuestLoginAsync);
        foreach (var unconfirmed in s_unconfirmedPurchases.ToArray())
            if (await ConfirmPurchaseAsync(unconfirmed))
                s_unconfirmedPurchases.Remove(unconfirmed);
        // Do everything that can fail first, before the player is charged.
        if (await GetProductsAsync([inAppId]) is not [var product, ..] || !int.TryParse(tarnLoginInfo?.tarn_MemberID, out var memberId))
            return null;
        var price = (long)(product.LocalizedPrice * PriceScale);
        if ((await Api.Shop.RegisterPurchaseTransactionAsync((int)storeType, shopItemId, product.IsoCurrencyCode, price, cancel)).Response is not { } transaction)
            return null;
        var response = await PayAsync();
        // The store returned an older purchase, which was already granted and is confirmed by now. Buy the product again.
        if (response is { Item: UserGift.AlreadySentItem })
            response = await PayAsync();
        return response is { Item: UserGift.AlreadySentItem } ? null : response;

        async Task<ShopPurchaseResponse?> PayAsync()
        {
            var storeResult = await TarnPurchaseAsync(inAppId);
            WasPurchaseCanceled = storeResult.Error == s_cancellationErrors[0];
            if (storeResult.tarnPurchaseInfo is { } purchase)
                return s_unconfirmedPurchases.Exists(unconfirmed => unconfirmed.PayId == purchase.PayId) ? null : await PurchaseAsync(product, purchase, transaction.TransactionId, price, memberId);
            if (s_cancellationErrors.Contains(storeResult.Error))
                await Api.Shop.CancelPurchaseTransactionAsync((int)storeType, shopItemId, transaction.TransactionId, cancel);
            else
                Log.Error(Tag, "Tarn_Purchase Fail - " + storeResult.Error);
            return null;
        }
    }

    /// <summary>Buys a product in the store and has the platform service verify it. Errors are returned, not thrown.</summary>
    public static async Task<InAppPurchaseResult> TarnPurchaseAsync(string inAppId)
    {
        try
        {
            return new InAppPurchaseResult(inAppId, await TarnSdk.Purchase.PurchaseAsync(inAppId, userPayload: null), "");
        }
        catch (Exception error)
        {
            Action<string, string> log = s_cancellationErrors.Contains(error.Message) ? Log.Info : Log.Error;
            log(Tag, "PurchaseAsync fail - \n" + error.Message);
            return new InAppPurchaseResult(inAppId, null, error.Message);
        }
    }

    /// <summary>Confirms the pending purchases of earlier sessions. Load the mail afterwards: it contains the purchased items.</summary>
    public static async Task ConfirmPendingPurchaseAsync()
    {
        foreach (var purchase in await GetPendingProductsAsync() ?? [])
            await ConfirmPurchaseAsync(purchase);
    }

    public static Task<List<TarnPurchaseResult>?> GetPendingProductsAsync() => TryCallAsync(nameof(GetPendingProductsAsync), static () => TarnSdk.Purchase.GetPendingProductsAsync());

    public static Task<bool> RestoreAsync() => TryCallAsync(nameof(RestoreAsync), static () => TarnSdk.Purchase.RestoreAsync());

    /// <summary>Requests the items from the game server, which grants them only once per payment.</summary>
    private static async Task<ShopPurchaseResponse?> PurchaseAsync(StoreProduct product, TarnPurchaseResult purchase, string transaction, long price, int memberId)
    {
        try
        {
            var response = (await Api.Shop.PurchaseAsync(
                product.Id, transaction, tarnAppId.ToString(), purchase.ReceiptId, purchase.PayId.ToString(),
                memberId, product.IsoCurrencyCode, price)).Response;
            if (response is not null && !await ConfirmPurchaseAsync(purchase))
                s_unconfirmedPurchases.Add(purchase);
            return response;
        }
        catch (Exception error) when (error is not ApiAbortException)
        {
            Log.Error(Tag, $"PurchaseAsync fail - {error}");
            return null;
        }
    }

    /// <summary>Confirms a purchase after its items were granted. If that fails, the next start tries again.</summary>
    private static Task<bool> ConfirmPurchaseAsync(TarnPurchaseResult purchase) => TryCallAsync("ConfirmPending Purchase", async () =>
    {
        await TarnSdk.Purchase.ConfirmPendingPurchaseAsync(purchase.PayId);
        return true;
    });
}
