/*
 * Takes a purchase from the store through verification to confirmation. VerifyAsync sends the
 * receipt to the platform service and remembers the store's product under the returned payment id;
 * ConfirmPendingPurchaseAsync later needs only that id to finish the purchase at the service and
 * then in the store. A purchase must therefore be verified in this session before it can be
 * confirmed. Both dictionaries are static, shared by all callers and used without a lock.
 */
using Vey.Engine.Iap;
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn.Purchase;

/// <summary>Verifies and confirms purchases at the platform service. Callers pass the store's operations as delegates.</summary>
internal static class TarnPurchaseInternal
{
    private const string UnknownProductCode = "2001";

    /// <summary>Purchases verified since the game started, by payment id. After a restart, the store delivers them again.</summary>
    private static readonly Dictionary<long, VeyIapProduct> PayIdToProductDictionary = [];

    /// <summary>
    /// Successful tasks stay here after they finish. ConfirmAsync has removed the product by then,
    /// so without the kept task a second call for the same payment would return false instead of
    /// true.
    /// </summary>
    private static readonly Dictionary<long, Task<bool>> s_confirmationTasks = [];

    public static async Task<TarnPurchaseResult> PurchaseAsync(
        Func<StoreProductDefinition, string, Task<VeyIapProduct>> iapPurchaseTask, Func<long, Task<bool>> iapConfirmPendingPurchaseTask,
        string storeInAppId, PackageInfo packageInfo)
    {
        // Checked before any request, because the member id is handed to the store along with the
        // purchase.
        if (TarnAuthService.Data.LoggedMember is not { } member)
            throw new TarnLoginRequiredException("Login required.");
        try
        {
            var productInfo = await Service.TarnHttp.Get(TarnConstants.Domain.Api, "/billing/engine/iap/product", new OrderedDictionary<string, object?> { ["productId"] = storeInAppId })
                .SetPackageInfo(packageInfo).CallAsync<TarnProductResult>();
            var definition = new StoreProductDefinition(storeInAppId, (StoreProductType)productInfo.Type);
            var product = await iapPurchaseTask(definition, member.MemberId.ToString());
            var verified = await VerifyAsync(product, packageInfo);
            // An unconfirmed purchase is the normal outcome: the caller grants the items and then
            // confirms by PayId.
            if (!verified.Confirmed)
                return new TarnPurchaseResult(verified, product);
            // The store returned an earlier purchase, which the platform service has already confirmed. Confirm it in the store,
            // then start the new purchase.
            if (!await iapConfirmPendingPurchaseTask(verified.PayId))
                throw new VeyIapPurchasePendingException(StorePurchaseFailure.ExistingPurchasePending, null); // don't retry: the store would return the same purchase
        }
        catch (TarnApiException error) when (error.ResultCode == UnknownProductCode)
        {
            throw new TarnInvalidProductException(error, storeInAppId);
        }
        // Reached only after an earlier, already confirmed purchase was cleared from the store.
        // Each pass clears one of them, so with two left over, the third pass returns the new
        // purchase. The product is looked up again each time.
        return await PurchaseAsync(iapPurchaseTask, iapConfirmPendingPurchaseTask, storeInAppId, packageInfo);
    }

    public static async Task<TarnVerifyResult> VerifyAsync(VeyIapProduct product, PackageInfo packageInfo)
    {
        var form = new OrderedDictionary<string, object?>
        {
            ["receipt"] = product.Product.Receipt,
            ["storeId"] = product.Product.Id,
            ["realPayCurrency"] = product.Product.IsoCurrencyCode,
            ["realPayAmount"] = product.Product.LocalizedPrice,
        };
        var verified = await Service.TarnHttp.Post(TarnConstants.Domain.Api, "/billing/engine/iap/verify", form).SetPackageInfo(packageInfo).CallAsync<TarnVerifyResult>();
        // Stored whatever Confirmed says, because clearing an already confirmed purchase from the
        // store also looks up its product by PayId. Verifying the same payment again replaces the
        // entry.
        PayIdToProductDictionary[verified.PayId] = product;
        return verified;
    }

    /// <summary>Confirms a purchase. Repeated calls return the first call's task, unless it failed.</summary>
    public static Task<bool> ConfirmPendingPurchaseAsync(long payId, Func<VeyIapProduct, Task<bool>> iapConfirmPendingPurchaseTask, PackageInfo packageInfo) =>
        s_confirmationTasks.GetValueOrDefault(payId) is { } previous && (!previous.IsCompleted || previous is { IsCompletedSuccessfully: true, Result: true })
            ? previous
            : s_confirmationTasks[payId] = ConfirmAsync(payId, iapConfirmPendingPurchaseTask, packageInfo);

    private static async Task<bool> ConfirmAsync(long payId, Func<VeyIapProduct, Task<bool>> iapConfirmPendingPurchaseTask, PackageInfo packageInfo)
    {
        VeyLogger.Debug($"[TarnPurchase] confirming: {payId}");
        // An id that wasn't verified since the start or the last Reload gives false without a
        // request. ConfirmPendingPurchaseAsync doesn't reuse a false result, so a call after
        // verification tries again.
        if (!PayIdToProductDictionary.TryGetValue(payId, out var product))
            return false;
        // The service is told before the store. If this request throws, the purchase stays pending
        // in the store and its product stays in the dictionary, so the confirmation can be
        // repeated.
        await Service.TarnHttp.Post(TarnConstants.Domain.Api, "/billing/engine/iap/finish", new OrderedDictionary<string, object?> { ["payId"] = payId })
            .SetPackageInfo(packageInfo).CallAsync<bool>();
        var confirmed = await iapConfirmPendingPurchaseTask(product);
        // Skipped if either step above throws, so that a retry still finds the product.
        PayIdToProductDictionary.Remove(payId);
        return confirmed;
    }

    public static async Task<List<TarnPurchaseResult>> GetPendingProductsAsync(
        Func<Task<List<VeyIapProduct>>> iapGetPendingProductsTask, Func<long, Task<bool>> iapConfirmPendingPurchaseTask, PackageInfo packageInfo)
    {
        var products = await iapGetPendingProductsTask();
        VeyLogger.Debug($"[TarnPurchase] total {products.Count} pending products found.");
        var results = new List<TarnPurchaseResult>();
        foreach (var product in products)
            try
            {
                // Each product has its own try block, so a failure skips that product and not the
                // rest. Of three pending purchases, one already confirmed and one failing
                // verification, the list returns just the third.
                var verified = await VerifyAsync(product, packageInfo);
                // Already confirmed purchases are only finished in the store. Returning them would
                // invite the caller to grant their items a second time.
                if (verified.Confirmed)
                    await iapConfirmPendingPurchaseTask(verified.PayId);
                else
                    results.Add(new TarnPurchaseResult(verified, product));
            }
            catch (Exception error)
            {
                VeyLogger.Warn($"[TarnPurchase] Purchase verify fail: {error.Message}");
            }
        return results;
    }

    /// <summary>
    /// Clears both dictionaries together; a kept task would otherwise go on answering true for a
    /// payment whose product is forgotten.
    /// </summary>
    internal static void Reload()
    {
        PayIdToProductDictionary.Clear();
        s_confirmationTasks.Clear();
    }
}
