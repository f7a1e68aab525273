using System.Globalization;
using Emberwatch.Server.Persistence;
using Qels.Common.Proto;

namespace Emberwatch.Server.Platform;

/// <summary>Verifies sign-ins and payments with the platform service, which shares the game server's database.</summary>
internal sealed class LocalPlatform(Database db) : IPlatform
{
    public string? VerifyIdToken(string idToken) => SignInService.VerifyIdToken(db, idToken);

    public string? FindLinkedAccount(string accessToken, ProviderType provider) =>
        db.Value<string>("SELECT sign_in FROM members WHERE id = $1", FindMember(accessToken)) is { } user
            ? SignInService.FindAccount(db, user, provider == ProviderType.Apple ? TestAccounts.Apple : TestAccounts.Google)
            : null;

    public long FindMember(string accessToken) => PlatformMembers.FindMember(db, accessToken);

    public bool IsPaid(string receipt, string payId, string productId, long member) => db.Value<long>(
        "SELECT count(*) FROM payments WHERE trade = $1 AND id = $2 AND product = $3 AND member = $4 AND paid IS NOT NULL",
        receipt, long.TryParse(payId, CultureInfo.InvariantCulture, out var id) ? id : 0, productId, member) > 0;

    public IReadOnlyList<Payment> GetUnclaimedPayments(long member) => db.Query(
        "SELECT trade, id, product, bought FROM payments WHERE member = $1 AND paid IS NOT NULL AND trade NOT IN (SELECT receipt FROM receipts)",
        static row => new Payment(row.GetString(0), row.GetInt64(1).ToString(CultureInfo.InvariantCulture), row.GetString(2), row.GetInt64(3)), member);
}
