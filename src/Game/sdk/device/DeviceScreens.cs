namespace HVT;

/// <summary>An account that the player may sign in with.</summary>
public sealed record ProviderAccount(string Id, string Name, string Mail, string Face);

/// <summary>What a phone shows over the game when the store or a provider has to ask the player something.</summary>
public class DeviceScreens
{
    public static DeviceScreens Current { get; set; } = new();

    /// <returns>False when the player would rather not.</returns>
    public virtual Task<bool> BuyAsync(StoreProduct product) => Task.FromResult(true);

    /// <returns>Null when the player chose none.</returns>
    public virtual Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Task.FromResult<ProviderAccount?>(null);
}
