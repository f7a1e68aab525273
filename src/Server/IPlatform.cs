using Qels.Common.Proto;

namespace Emberwatch.Server;

/// <summary>What the game server has to believe of others: who signed in, and what was paid.</summary>
public interface IPlatform
{
    /// <summary>The sign-in user behind an ID token; null when the token proves nothing. Its age does not matter.</summary>
    string? SignInUser(string idToken);

    /// <summary>The Apple or Google account behind a platform access token; null when there is none.</summary>
    string? LinkedAccount(string accessToken, ProviderType provider);

    /// <summary>The platform's member behind an access token, 0 when the token proves nothing.</summary>
    long Member(string accessToken);

    /// <summary>Whether this receipt and payment are real, of this member and for this product.</summary>
    bool IsPaid(string receipt, string payId, string productId, long member);

    /// <summary>What a member has paid for and never got, because the game ended in between.</summary>
    IReadOnlyList<Payment> Unclaimed(long member);
}

/// <summary>Something that was paid for in the store.</summary>
/// <param name="Time">When it was bought, in Unix milliseconds.</param>
public sealed record Payment(string Receipt, string PayId, string ProductId, long Time = long.MaxValue);
