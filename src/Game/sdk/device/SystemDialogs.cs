namespace HVT;

/// <summary>An account offered by a sign-in provider.</summary>
public sealed record ProviderAccount(string Id, string Name, string Mail, string Face);

/// <summary>System dialogs that a phone shows over the game, for store purchases and sign-in providers.</summary>
public class SystemDialogs
{
    public static SystemDialogs Current { get; set; } = new();

    /// <returns>False if the player declines.</returns>
    public virtual Task<bool> ConfirmPurchaseAsync(StoreProduct product) => Task.FromResult(true);

    /// <returns>Null if the player cancels.</returns>
    public virtual Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Task.FromResult<ProviderAccount?>(null);
}
