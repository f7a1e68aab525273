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
/// Purchases in the store. The game server grants first; only then is the purchase closed at platform and store. One that
/// stopped in between stays open there until the next start closes it, and the server sends its goods by mail.
/// </summary>
public static partial class QelHelper
{
    private const int Permyriad = 10000;

    /// <summary>After these the money was never taken, and the game server may forget the purchase.</summary>
    private static readonly string[] s_cancelled = ["User cancelled purchase", "failed a fake store purchase"];

    /// <summary>The player has their goods, but platform and store did not hear of it: they would sell these again instead of new ones.</summary>
    private static readonly List<TarnPurchaseResult> s_unclosed = [];

    /// <summary>Null when the store does not answer, or there is none.</summary>
    public static async Task<StoreProduct[]?> GetProductsAsync(string[] inAppId)
    {
        if (!TarnSdk.IsInitialized)
            return null; // the start-up has said why
        var products = inAppId.Select(static id => new StoreProductDefinition(id, StoreProductType.Consumable)).ToList();
        return await Attempt(nameof(GetProductsAsync), async () => (await TarnSdk.Purchase.GetProductsAsync(products)).ToArray());
    }

    /// <summary>The player himself ended the last purchase.</summary>
    public static bool PurchaseWasCancelled { get; private set; }

    /// <summary>Pays in the store; the goods come as a gift.</summary>
    /// <returns>Null when nothing was bought.</returns>
    public static async Task<ShopPurchaseResponse?> TarnPurchaseAsync(StoreType storeType, string shopItemId, string inAppId, CancellationToken cancel = default)
    {
        PurchaseWasCancelled = false;
        if (TarnSdk.IsInitialized && !TarnSdk.Auth.IsLogin)
            await Attempt(nameof(SignIn.BringGuestBack), SignIn.BringGuestBack);
        foreach (var old in s_unclosed.ToArray())
            if (await CloseAsync(old))
                s_unclosed.Remove(old);
        // Whatever could fail without the player's money comes first.
        if (await GetProductsAsync([inAppId]) is not [var product, ..] || !int.TryParse(tarnLoginInfo?.tarn_MemberID, CultureInfo.InvariantCulture, out var member))
            return null;
        var price = (long)(product.LocalizedPrice * Permyriad);
        if ((await Api.Shop.RegisterPurchaseTransactionAsync((int)storeType, shopItemId, product.IsoCurrencyCode, price, cancel)).Response is not { } registered)
            return null;
        var granted = await PayAsync();
        // The store hands back what it holds open. Goods that came by mail are closed by now, and the player wants new ones.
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

    /// <summary>The store's and the platform's part. Never throws.</summary>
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

    /// <summary>Closes what an earlier run had paid for and never got. The mail box has to be read after this.</summary>
    public static async Task ConfirmPendingPurchaseAsync()
    {
        foreach (var paid in await GetPendingProductsAsync() ?? [])
            await CloseAsync(paid);
    }

    public static Task<List<TarnPurchaseResult>?> GetPendingProductsAsync() => Attempt(nameof(GetPendingProductsAsync), static () => TarnSdk.Purchase.GetPendingProductsAsync());

    public static Task<bool> RestoreAsync() => Attempt(nameof(RestoreAsync), static () => TarnSdk.Purchase.RestoreAsync());

    /// <summary>Asks the game server for the goods. It grants each payment once, however often it hears of it.</summary>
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

    /// <summary>Failing, it stays open: the next start tries again, and nothing is granted twice.</summary>
    private static Task<bool> CloseAsync(TarnPurchaseResult paid) => Attempt("ConfirmPending Purchase", async () =>
    {
        await TarnSdk.Purchase.ConfirmPendingPurchaseAsync(paid.PayId);
        return true;
    });
}
