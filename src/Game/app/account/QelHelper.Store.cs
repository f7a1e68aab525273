using System.Globalization;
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
/// Store purchases. The game server grants the items first; then the purchase is confirmed at the platform and the store.
/// If the game ends in between, the next start confirms it, and the items arrive by mail.
/// </summary>
public static partial class QelHelper
{
    private const int Permyriad = 10000;

    /// <summary>Errors after which the player was not charged, so that the game server can cancel the transaction.</summary>
    private static readonly string[] s_cancelled = ["User cancelled purchase", "failed a fake store purchase"];

    /// <summary>Purchases that were granted but not confirmed. The store would return them instead of selling again.</summary>
    private static readonly List<TarnPurchaseResult> s_unclosed = [];

    /// <returns>Null if the store is unavailable.</returns>
    public static async Task<StoreProduct[]?> GetProductsAsync(string[] inAppId)
    {
        if (!TarnSdk.IsInitialized)
            return null; // the startup has logged the reason
        var products = inAppId.Select(static id => new StoreProductDefinition(id, StoreProductType.Consumable)).ToList();
        return await Attempt(nameof(GetProductsAsync), async () => (await TarnSdk.Purchase.GetProductsAsync(products)).ToArray());
    }

    /// <summary>Whether the player canceled the last purchase.</summary>
    public static bool PurchaseWasCancelled { get; private set; }

    /// <summary>Buys a product in the store. Its items arrive by mail.</summary>
    /// <returns>Null if nothing was bought.</returns>
    public static async Task<ShopPurchaseResponse?> TarnPurchaseAsync(StoreType storeType, string shopItemId, string inAppId, CancellationToken cancel = default)
    {
        PurchaseWasCancelled = false;
        if (TarnSdk.IsInitialized && !TarnSdk.Auth.IsLogin)
            await Attempt(nameof(SignIn.BringGuestBack), SignIn.BringGuestBack);
        foreach (var old in s_unclosed.ToArray())
            if (await CloseAsync(old))
                s_unclosed.Remove(old);
        // Everything that can fail without the player being charged comes first.
        if (await GetProductsAsync([inAppId]) is not [var product, ..] || !int.TryParse(tarnLoginInfo?.tarn_MemberID, CultureInfo.InvariantCulture, out var member))
            return null;
        var price = (long)(product.LocalizedPrice * Permyriad);
        if ((await Api.Shop.RegisterPurchaseTransactionAsync((int)storeType, shopItemId, product.IsoCurrencyCode, price, cancel)).Response is not { } registered)
            return null;
        var granted = await PayAsync();
        // The store returned an older purchase, which was already granted and is confirmed now. Buy again.
        if (granted is { Item: UserGift.CameBefore })
            granted = await PayAsync();
        return granted is { Item: UserGift.CameBefore } ? null : granted;

        async Task<ShopPurchaseResponse?> PayAsync()
        {
            var bought = await TarnPurchaseAsync(inAppId);
            PurchaseWasCancelled = bought.Error == s_cancelled[0];
            if (bought.tarnPurchaseInfo is { } paid)
                return s_unclosed.Exists(old => old.PayId == paid.PayId) ? null : await PurchaseAsync(product, paid, registered.TransactionId, price, member);
            if (s_cancelled.Contains(bought.Error))
                await Api.Shop.CancelPurchaseTransactionAsync((int)storeType, shopItemId, registered.TransactionId, cancel);
            else
                Log.Error(Tag, "Tarn_Purchase Fail - " + bought.Error);
            return null;
        }
    }

    /// <summary>Buys a product in the store and has the platform verify it. Errors are returned, not thrown.</summary>
    public static async Task<InAppPurchaseResult> TarnPurchaseAsync(string inAppId)
    {
        try
        {
            return new InAppPurchaseResult(inAppId, await TarnSdk.Purchase.PurchaseAsync(inAppId, userPayload: null), "");
        }
        catch (Exception error)
        {
            Action<string, string> log = s_cancelled.Contains(error.Message) ? Log.Info : Log.Error;
            log(Tag, "PurchaseAsync fail - \n" + error.Message);
            return new InAppPurchaseResult(inAppId, null, error.Message);
        }
    }

    /// <summary>Confirms open purchases of earlier runs. Load the mail after this, as it contains their items.</summary>
    public static async Task ConfirmPendingPurchaseAsync()
    {
        foreach (var paid in await GetPendingProductsAsync() ?? [])
            await CloseAsync(paid);
    }

    public static Task<List<TarnPurchaseResult>?> GetPendingProductsAsync() => Attempt(nameof(GetPendingProductsAsync), static () => TarnSdk.Purchase.GetPendingProductsAsync());

    public static Task<bool> RestoreAsync() => Attempt(nameof(RestoreAsync), static () => TarnSdk.Purchase.RestoreAsync());

    /// <summary>Requests the items from the game server, which grants them only once per payment.</summary>
    private static async Task<ShopPurchaseResponse?> PurchaseAsync(StoreProduct product, TarnPurchaseResult paid, string transaction, long price, int member)
    {
        try
        {
            var granted = (await Api.Shop.PurchaseAsync(
                product.Id, transaction, tarnAppId.ToString(CultureInfo.InvariantCulture), paid.ReceiptId, paid.PayId.ToString(CultureInfo.InvariantCulture),
                member, product.IsoCurrencyCode, price)).Response;
            if (granted is not null && !await CloseAsync(paid))
                s_unclosed.Add(paid);
            return granted;
        }
        catch (Exception error) when (error is not ApiAbortException)
        {
            Log.Error(Tag, $"PurchaseAsync fail - {error}");
            return null;
        }
    }

    /// <summary>Confirms a purchase after its items were granted. If that fails, the next start tries again.</summary>
    private static Task<bool> CloseAsync(TarnPurchaseResult paid) => Attempt("ConfirmPending Purchase", async () =>
    {
        await TarnSdk.Purchase.ConfirmPendingPurchaseAsync(paid.PayId);
        return true;
    });
}
