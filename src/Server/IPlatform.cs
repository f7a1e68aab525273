using Qels.Common.Proto;

namespace Emberwatch.Server;

/// <summary>Verifies sign-ins and store payments for the game server.</summary>
public interface IPlatform
{
    /// <summary>Returns the user id from an ID token of the sign-in service, even if expired; null if invalid.</summary>
    string? VerifyIdToken(string idToken);

    /// <summary>Returns the linked Apple or Google account of the platform member with this access token; null if none.</summary>
    string? FindLinkedAccount(string accessToken, ProviderType provider);

    /// <summary>Returns the platform member with this access token; 0 if the token is invalid.</summary>
    long FindMember(string accessToken);

    /// <summary>Whether the receipt and payment id are genuine and belong to this platform member and product.</summary>
    bool IsPaid(string receipt, string payId, string productId, long member);

    /// <summary>Returns payments whose items were never granted, for example because the game was closed in between.</summary>
    IReadOnlyList<Payment> GetUnclaimedPayments(long member);
}

/// <summary>A payment in the app store.</summary>
/// <param name="Time">Time of purchase in Unix milliseconds.</param>
public sealed record Payment(string Receipt, string PayId, string ProductId, long Time = long.MaxValue);
