namespace HVT;

/// <summary>The app store, simulated by the game's own services. No real money is charged.</summary>
public static class StoreModule
{
    /// <summary>Stored with the records of pending purchases, so it must never change.</summary>
    public const string Name = "EmberStore";

    private const string KeychainKey = "store";

    public enum InitializationState
    {
        Uninitialized,
        Initializing,
        Initialized,
    }

    public static InitializationState State { get; private set; }

    /// <summary>Random id of this device's store account, known only to the store.</summary>
    internal static string AccountId
    {
        get
        {
            if (Keychain.Get(KeychainKey) is { } storedId)
                return storedId;
            var account = Convert.ToHexString(System.Security.Cryptography.RandomNumberGenerator.GetBytes(32));
            Keychain.Set(KeychainKey, account);
            return account;
        }
    }

    public static Task StartServicesAsync(string environment)
    {
        State = InitializationState.Initialized;
        return Task.CompletedTask;
    }

    /// <summary>Loads the products, notifies the listener of the result, and then delivers pending purchases.</summary>
    public static async Task InitializeAsync(IReadOnlyCollection<StoreProductDefinition> products, IStoreListener listener)
    {
        var controller = new StoreController(listener);
        List<StoreProduct> pendingPurchases;
        try
        {
            pendingPurchases = await controller.AddProductsAsync(products);
        }
        catch (DeviceServiceException error)
        {
            listener.OnInitializeFailed(StoreInitializationFailure.PurchasingUnavailable, error.Message);
            return;
        }
        if (controller.Products.Count == 0)
        {
            listener.OnInitializeFailed(StoreInitializationFailure.NoProductsAvailable, null);
            return;
        }
        listener.OnInitialized(controller);
        controller.DeliverPurchases(pendingPurchases);
    }

    internal static void Reload() => State = InitializationState.Uninitialized;
}
