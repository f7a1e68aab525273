/*
 * Stands in for the sign-in and payment platform, entirely in memory. Tokens are judged by form
 * alone and need no registration, whereas a purchase counts only after Pay has recorded it, and
 * IsPaid looks it up by receipt and pay id together.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Qels.Common.Proto;

namespace Emberwatch.Server.Tests;

/// <summary>
/// A minimal platform: accepts every token in the right format as that of a guest, and every purchase from <see cref="Pay"/>.
/// </summary>
public sealed class TestPlatform : IPlatform
{
    private const string TokenPrefix = "guest.";
    private const int MinTokenLength = 32;

    private readonly ConcurrentDictionary<string, string> _paidProducts = [];

    /// <summary>
    /// Gives 64 hex digits after the prefix, twice the 32 characters that VerifyIdToken asks for.
    /// </summary>
    public static string CreateIdToken() => TokenPrefix + RandomNumberGenerator.GetHexString(2 * MinTokenLength, lowercase: true);

    public string? VerifyIdToken(string idToken) =>
        idToken.StartsWith(TokenPrefix, StringComparison.Ordinal) && idToken.Length >= TokenPrefix.Length + MinTokenLength ? GetUserId(idToken) : null;

    public string? FindLinkedAccount(string accessToken, ProviderType provider) => VerifyIdToken(accessToken);

    public long FindMember(string accessToken) => 0;

    public (string Receipt, string PayId) Pay(string productId)
    {
        var payId = RandomNumberGenerator.GetInt32(1, int.MaxValue).ToString(CultureInfo.InvariantCulture);
        var receipt = RandomNumberGenerator.GetHexString(32);
        _paidProducts[$"{receipt}/{payId}"] = productId;
        return (receipt, payId);
    }

    public IReadOnlyList<Payment> GetUnclaimedPayments(long member) => [];

    /// <summary>
    /// The entry is not used up, so the same purchase is confirmed again on a repeated call. The
    /// product must match; the member is ignored.
    /// </summary>
    public bool IsPaid(string receipt, string payId, string productId, long member) =>
        _paidProducts.TryGetValue($"{receipt}/{payId}", out var product) && product == productId;

    /// <summary>
    /// Hashing makes the id repeatable: the same token leads to the same user, without a table of
    /// users.
    /// </summary>
    private static string GetUserId(string secret) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
