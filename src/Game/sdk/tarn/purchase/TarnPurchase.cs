using Vey.Engine.Iap;
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn.Purchase;

/// <summary>Purchases that the platform service verifies. The operations are in <see cref="VeyPurchaseExtension"/>.</summary>
public sealed class TarnPurchase;

public static class TarnPurchaseSettings
{
    public static string Version
    {
        get => VeySettings.Get("tarn_purchase_version") ?? TarnSettings.DefaultVersion;
        set => VeySettings.Set("tarn_purchase_version", value);
    }
}

public static class VeyPurchaseExtension
{
    private static readonly PackageInfo s_packageInfo = new("purchase", TarnPurchaseSettings.Version);

    public static Task<List<StoreProduct>> GetProductsAsync(this TarnPurchase _, IReadOnlyCollection<StoreProductDefinition> products) => VeyIap.GetProductsAsync(products);

    /// <summary>Buys a product. The purchase is verified, but stays pending until it is confirmed.</summary>
    public static Task<TarnPurchaseResult> PurchaseAsync(this TarnPurchase purchase, string storeInAppId, string? userPayload) => TarnPurchaseInternal.PurchaseAsync(
        (definition, member) => VeyIap.PurchaseAsync(definition, member, userPayload), purchase.ConfirmPendingPurchaseAsync, storeInAppId, s_packageInfo);

    /// <summary>Returns pending purchases, for example those that the game couldn't complete before it was closed.</summary>
    public static Task<List<TarnPurchaseResult>> GetPendingProductsAsync(this TarnPurchase purchase) =>
        TarnPurchaseInternal.GetPendingProductsAsync(VeyIap.GetPendingProductsAsync, purchase.ConfirmPendingPurchaseAsync, s_packageInfo);

    /// <summary>Confirms a purchase after its items were granted.</summary>
    public static Task<bool> ConfirmPendingPurchaseAsync(this TarnPurchase _, long payId) =>
        TarnPurchaseInternal.ConfirmPendingPurchaseAsync(payId, VeyIap.ConfirmPendingPurchaseAsync, s_packageInfo);

    public static Task<bool> RestoreAsync(this TarnPurchase _)
    {
        VeyLogger.Debug("[TarnPurchase] restore");
        return VeyIap.RestoreAsync([]);
    }
}
