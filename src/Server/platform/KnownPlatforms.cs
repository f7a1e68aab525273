using Emberwatch.Server.Persistence;
using Qels.Common.Proto;

namespace Emberwatch.Server.Platform;

/// <summary>The server's own platform, and one that whoever started it brought along.</summary>
internal sealed class KnownPlatforms(Database db, IPlatform? other) : IPlatform
{
    private readonly LocalPlatform _own = new(db);

    public string? SignInUser(string idToken) => _own.SignInUser(idToken) ?? other?.SignInUser(idToken);

    public string? LinkedAccount(string accessToken, ProviderType provider) => _own.LinkedAccount(accessToken, provider) ?? other?.LinkedAccount(accessToken, provider);

    public long Member(string accessToken) => _own.Member(accessToken) is > 0 and var member ? member : other?.Member(accessToken) ?? 0;

    public bool IsPaid(string receipt, string payId, string productId, long member) =>
        _own.IsPaid(receipt, payId, productId, member) || (other?.IsPaid(receipt, payId, productId, member) ?? false);

    public IReadOnlyList<Payment> Unclaimed(long member) => _own.Unclaimed(member);
}
