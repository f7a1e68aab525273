using System.Collections.Concurrent;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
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
public sealed record Payment(string Receipt, string PayId, string ProductId);

/// <summary>
/// A sign-in for guests of this machine: the token is a secret that the device made once, and whoever brings it is the
/// guest. It also keeps a till, so that something can be bought.
/// </summary>
public sealed class GuestPlatform : IPlatform
{
    private const string Prefix = "guest.";
    private const int ShortestSecret = 32;

    private readonly ConcurrentDictionary<string, string> _paid = [];

    /// <summary>A new sign-in of this kind, for the device to keep.</summary>
    public static string NewIdToken() => Prefix + RandomNumberGenerator.GetHexString(2 * ShortestSecret, lowercase: true);

    public string? SignInUser(string idToken) =>
        idToken.StartsWith(Prefix, StringComparison.Ordinal) && idToken.Length >= Prefix.Length + ShortestSecret ? Name(idToken) : null;

    /// <summary>The guest's own secret links like an account elsewhere would.</summary>
    public string? LinkedAccount(string accessToken, ProviderType provider) => SignInUser(accessToken);

    public long Member(string accessToken) => 0;

    public (string Receipt, string PayId) Pay(string productId)
    {
        var payId = RandomNumberGenerator.GetInt32(1, int.MaxValue).ToString(CultureInfo.InvariantCulture);
        var receipt = RandomNumberGenerator.GetHexString(32);
        _paid[$"{receipt}/{payId}"] = productId;
        return (receipt, payId);
    }

    public IReadOnlyList<Payment> Unclaimed(long member) => [];

    public bool IsPaid(string receipt, string payId, string productId, long member) =>
        _paid.TryGetValue($"{receipt}/{payId}", out var product) && product == productId;

    private static string Name(string secret) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
