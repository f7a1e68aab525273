using Newtonsoft.Json.Linq;

namespace HVT;

/// <summary>The store's products, and the player's purchases until they are confirmed.</summary>
public sealed class StoreController(IStoreListener listener)
{
    private readonly List<StoreProduct> _products = [];

    public IReadOnlyList<StoreProduct> Products => _products;

    /// <summary>The player's account id, which some stores include in receipts. The simulated store ignores it.</summary>
    public string AccountId { get; set; } = "";

    public StoreProduct? Find(string id) => _products.Find(product => product.Id == id);

    /// <summary>Buys a product if the player confirms. The result is passed to the listener.</summary>
    public void InitiatePurchase(string id) => BuyAsync(id).Forget();

    /// <summary>Confirms a purchase after its items were granted, so that consumable products can be bought again.</summary>
    public async Task ConfirmPendingPurchaseAsync(StoreProduct product)
    {
        await DeviceServiceClient.PostAsync("/store/confirm", ("account", StoreModule.AccountId), ("transaction", product.TransactionId));
        if (product.Definition.Type == StoreProductType.Consumable)
            (product.Receipt, product.TransactionId) = (null, null);
    }

    /// <summary>Loads more products. Unknown ids are ignored.</summary>
    public async Task FetchAdditionalProductsAsync(IReadOnlyCollection<StoreProductDefinition> products) => DeliverPurchases(await AddProductsAsync(products));

    /// <summary>Delivers all pending purchases again.</summary>
    public async Task<(bool Restored, string? Message)> RestoreTransactionsAsync()
    {
        try
        {
            DeliverPurchases(await LoadPendingPurchasesAsync(_products));
            return (true, null);
        }
        catch (DeviceServiceException error)
        {
            return (false, error.Message);
        }
    }

    /// <returns>The added products that have a pending purchase.</returns>
    internal async Task<List<StoreProduct>> AddProductsAsync(IReadOnlyCollection<StoreProductDefinition> definitions)
    {
        var offers = await DeviceServiceClient.PostAsync("/store/products", ("products", string.Join(',', definitions.Select(static it => it.Id))));
        var newProducts = new List<StoreProduct>();
        foreach (var definition in definitions)
            if (Find(definition.Id) is null && offers.FirstOrDefault(row => row.Value<string>("id") == definition.Id) is { } row)
                newProducts.Add(new StoreProduct(definition, decimal.Parse(row.Value<string>("price")!), row.Value<string>("currency")!));
        _products.AddRange(newProducts);
        return newProducts.Count > 0 ? await LoadPendingPurchasesAsync(newProducts) : newProducts;
    }

    internal void DeliverPurchases(List<StoreProduct> products)
    {
        foreach (var product in products)
            if (listener.ProcessPurchase(product) == PurchaseProcessingResult.Complete)
                ConfirmPendingPurchaseAsync(product).Forget();
    }

    private static async Task<List<StoreProduct>> LoadPendingPurchasesAsync(List<StoreProduct> products)
    {
        var pendingPurchases = await DeviceServiceClient.PostAsync("/store/open", ("account", StoreModule.AccountId));
        return [.. products.Where(product => pendingPurchases.FirstOrDefault(row => row.Value<string>("product") == product.Id) is { } row && ApplyPurchase(product, row))];
    }

    private static bool ApplyPurchase(StoreProduct product, JToken purchase)
    {
        product.Receipt = purchase.Value<string>("receipt");
        product.TransactionId = purchase.Value<string>("transaction");
        product.IsDeferred = purchase.Value<bool>("deferred");
        return true;
    }

    private async Task BuyAsync(string id)
    {
        if (Find(id) is not { } product)
        {
            listener.OnPurchaseFailed(id, StorePurchaseFailure.ProductUnavailable, null);
            return;
        }
        try
        {
            if (product.HasReceipt)
                throw new DeviceServiceException((int)StorePurchaseFailure.ExistingPurchasePending, nameof(StorePurchaseFailure.ExistingPurchasePending));
            if (!await SystemDialogs.Current.ConfirmPurchaseAsync(product))
                throw new DeviceServiceException((int)StorePurchaseFailure.UserCancelled, nameof(StorePurchaseFailure.UserCancelled));
            ApplyPurchase(product, await DeviceServiceClient.PostAsync("/store/buy", ("account", StoreModule.AccountId), ("product", id),
                ("access_token", Vey.Engine.Tarn.Service.TarnHttp.Data.AccessToken)));
        }
        catch (DeviceServiceException error)
        {
            // Without an error code, the purchase may have succeeded: ask the store whether the player was charged.
            if (error.Code != 0 || !await WasChargedAsync(product))
            {
                listener.OnPurchaseFailed(id, error.Code == 0 ? StorePurchaseFailure.Unknown : (StorePurchaseFailure)error.Code, error.Message);
                return;
            }
        }
        DeliverPurchases([product]);
    }

    private static async Task<bool> WasChargedAsync(StoreProduct product)
    {
        try
        {
            return (await LoadPendingPurchasesAsync([product])).Count > 0;
        }
        catch (DeviceServiceException)
        {
            // The store doesn't respond. If the player was charged, the next start of the game finds the purchase.
            return false;
        }
    }
}
