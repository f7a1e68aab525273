namespace HVT;

/// <summary>The phone's store. It takes play money only.</summary>
public static class StoreModule
{
    /// <summary>Stands before stored keys, so it must never change.</summary>
    public const string Name = "EmberStore";

    private const string AccountName = "store";

    public enum ServicesState
    {
        Uninitialized,
        Initializing,
        Initialized,
    }

    public static ServicesState State { get; private set; }

    /// <summary>Who pays on this device; only the store knows it.</summary>
    internal static string Account
    {
        get
        {
            if (Keychain.Get(AccountName) is { } known)
                return known;
            var account = Convert.ToHexString(System.Security.Cryptography.RandomNumberGenerator.GetBytes(32));
            Keychain.Set(AccountName, account);
            return account;
        }
    }

    public static Task StartServicesAsync(string environment)
    {
        State = ServicesState.Initialized;
        return Task.CompletedTask;
    }

    /// <summary>Answers to the listener. Purchases that are still open follow at once.</summary>
    public static async Task InitializeAsync(IReadOnlyCollection<StoreProductDefinition> products, IStoreListener listener)
    {
        var controller = new StoreController(listener);
        List<StoreProduct> open;
        try
        {
            open = await controller.AddAsync(products);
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
        controller.Deliver(open);
    }

    internal static void Reload() => State = ServicesState.Uninitialized;
}
