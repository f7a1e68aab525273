using Emberwatch.Engine;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>Where the game meets the store and the server's files.</summary>
public static partial class QelHelper
{
    private const int Permyriad = 10000;

    public static string GetMasterDataJson(string tableName) => ServerManager.Server.GetMasterDataJson(tableName);

    /// <summary>Null when the store does not answer.</summary>
    public static Task<StoreProduct[]?> GetProductsAsync(string[] productIds) => Task.FromResult<StoreProduct[]?>(LocalStore.Find(productIds));

    /// <summary>Pays in the store and lets the game server see the receipt. The goods come as a gift.</summary>
    /// <returns>Null when nothing was bought.</returns>
    public static async Task<ShopPurchaseResponse?> TarnPurchaseAsync(StoreType storeType, string shopItemId, string productId, CancellationToken ct = default)
    {
        if (LocalStore.Find([productId]) is not [var product])
            return null;
        var price = (long)(product.LocalizedPrice * Permyriad);
        try
        {
            var registered = await Api.Shop.RegisterPurchaseTransactionAsync((int)storeType, shopItemId, product.IsoCurrencyCode, price, ct);
            if (registered.Response is not { } transaction)
                return null;
            var (receipt, payId) = LocalServices.Pay(productId);
            return (await Api.Shop.PurchaseAsync(
                productId, transaction.TransactionId, NetShell.Current.AppId, receipt, payId, 0, product.IsoCurrencyCode, price, ct)).Response;
        }
        catch (ApiAbortException error)
        {
            Log.Warning("Store", $"{productId} was not bought: {error.Message}");
            return null;
        }
    }
}
