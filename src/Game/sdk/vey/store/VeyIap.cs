namespace Vey.Engine.Iap;

public static class VeyIapSetup
{
    private const string VeyUseIap = "vey_use_iap";

    public static bool Use
    {
        get => VeySettings.GetFlag(VeyUseIap, defaultValue: true);
        set => VeySettings.SetFlag(VeyUseIap, value);
    }
}

public sealed class VeyIapAutoInit : IVeyInit
{
    public Task InitAsync(string environment) => VeyIap.InitializeAsync(environment);
}

/// <summary>In-app purchases.</summary>
public static class VeyIap
{
    private static VeyIapImpl? s_instance;

    public static VeyIapImpl Instance => s_instance ??= new VeyIapImpl();

    public static VeyIapImpl GetInstance()
    {
        if (!VeyIapSetup.Use)
            throw new VeyIapDevelopException("VeyIap not used Setting. Did you call VeyIapSetup.Use = true?");
        if (StoreModule.State == StoreModule.InitializationState.Uninitialized)
            throw new VeyIapDevelopException("VeyIap object is not yet loaded.  Did you call VeyIap.InitializeAsync()?");
        return Instance;
    }

    /// <summary>Starts the store. Products are only loaded if there may be pending purchases.</summary>
    public static async Task InitializeAsync(string environment)
    {
        try
        {
            if (StoreModule.State == StoreModule.InitializationState.Uninitialized)
                await StoreModule.StartServicesAsync(environment);
        }
        catch (Exception error)
        {
            throw new VeyIapInitException(StoreInitializationFailure.PurchasingUnavailable, error);
        }
        await GetInstance().InitializeWithDefinitionAsync([]);
    }

    public static async Task<VeyIapProduct> PurchaseAsync(StoreProductDefinition definition, string userId, string? payload) =>
        await GetInstance().PurchaseAsync(definition, userId, payload);

    public static async Task<bool> IsSubscribedAsync(StoreProductDefinition definition) => await GetInstance().IsSubscribedAsync(definition);

    public static Task<bool> IsSubscribedAsync(string productId) => IsSubscribedAsync(new StoreProductDefinition(productId, StoreProductType.Subscription));

    public static async Task<List<VeyIapProduct>> GetPendingProductsAsync() => await GetInstance().GetPendingProductsAsync([]);

    public static async Task<bool> RestoreAsync(IReadOnlyCollection<StoreProductDefinition> definitions) => await GetInstance().RestoreAsync(definitions);

    public static async Task<bool> ConfirmPendingPurchaseAsync(StoreProduct product) => await GetInstance().ConfirmPendingPurchaseAsync(product);

    public static Task<bool> ConfirmPendingPurchaseAsync(VeyIapProduct product) => ConfirmPendingPurchaseAsync(product.Product);

    public static async Task<List<StoreProduct>> GetProductsAsync(IReadOnlyCollection<StoreProductDefinition> definitions) =>
        await GetInstance().GetProductsAsync(definitions);

    internal static void Reload()
    {
        s_instance = null;
        StoreModule.Reload();
        VeyIapPendingProduct.Reload();
    }
}

/// <summary>A purchase that stays pending until it is confirmed.</summary>
/// <param name="new">False if the purchase was already pending before the call.</param>
/// <param name="payload">Custom data that the caller has attached to the purchase.</param>
public sealed class VeyIapProduct(StoreProduct product, bool @new, string? payload) : VeyBaseResult
{
    public StoreProduct Product { get; } = product;

    public bool New { get; } = @new;

    public string? Payload { get; } = payload;
}
