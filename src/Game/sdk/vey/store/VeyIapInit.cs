namespace Vey.Engine.Iap;

/// <summary>Initializes the store and loads its products on demand.</summary>
public abstract class VeyIapInit : IStoreListener
{
    private TaskCompletionSource<StoreController>? initSource;

    public static string ModuleName => StoreModule.Name;

    public StoreController? StoreController { get; private set; }

    public bool IsInitialized => StoreController is not null;

    /// <summary>
    /// Initializes the store and loads the products. Does nothing if there are neither products nor pending purchases.
    /// </summary>
    public async Task InitializeWithDefinitionAsync(IReadOnlyCollection<StoreProductDefinition> definitions)
    {
        if (StoreController is null)
        {
            VeyLogger.Debug("[Iap] Initialize");
            var products = VeyIapPendingProduct.GetAllProductDefinitions(ModuleName).Concat(definitions).DistinctBy(static product => product.Id).ToList();
            if (products.Count == 0)
                return;
            VeyLogger.Debug($"[Iap] Initialize products, {FormatIds(products)}");
            initSource = new TaskCompletionSource<StoreController>(TaskCreationOptions.RunContinuationsAsynchronously);
            await StoreModule.InitializeAsync(products, this);
            await initSource.Task;
        }
        var missing = definitions.Where(product => StoreController!.Find(product.Id) is null).ToList();
        if (missing.Count == 0)
            return;
        VeyLogger.Debug($"[Iap] Initialize fetch products, {FormatIds(definitions)}");
        try
        {
            await StoreController!.FetchAdditionalProductsAsync(missing);
        }
        catch (DeviceServiceException error)
        {
            throw new VeyIapInitException(StoreInitializationFailure.PurchasingUnavailable, error.Message);
        }
    }

    public void OnInitialized(StoreController controller)
    {
        VeyLogger.Debug($"[Iap] OnInitialized, {ModuleName}");
        StoreController = controller;
        initSource?.TrySetResult(controller);
    }

    public void OnInitializeFailed(StoreInitializationFailure error, string? message)
    {
        VeyLogger.Error($"[Iap] OnInitializeFailed, error: {error}" + (message is null ? "" : $", message: {message}"));
        initSource?.TrySetException(new VeyIapInitException(error, message));
    }

    public abstract PurchaseProcessingResult ProcessPurchase(StoreProduct product);

    public abstract void OnPurchaseFailed(string productId, StorePurchaseFailure reason, string? message);

    private static string FormatIds(IEnumerable<StoreProductDefinition> products) => products.Select(static product => product.Id).ToJsonArray();
}
