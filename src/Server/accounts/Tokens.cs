using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Accounts;

internal enum TokenKind
{
    /// <summary>Names the player's account for good; the client keeps it.</summary>
    Custom = 1,

    /// <summary>Goes with every call after a login.</summary>
    Auth = 2,

    /// <summary>Lets another device take the account over, for some minutes.</summary>
    OneTime = 3,
}

/// <summary>Random keys to accounts. The database holds only their hashes, so that a stolen file opens no account.</summary>
internal static class Tokens
{
    public const long Minutes = 60_000;
    public const long Days = 24 * 60 * Minutes;

    public static string New() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(32));

    /// <summary>A token that only the holder of another one can know: the same again for a repeated call.</summary>
    public static string DerivedFrom(string token, string purpose) =>
        Base64Url.EncodeToString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(token), Encoding.UTF8.GetBytes(purpose)));

    public static void Add(Database db, string token, TokenKind kind, long user, long? expires = null) =>
        db.Execute("INSERT OR REPLACE INTO tokens (hash, kind, user, expires) VALUES ($1, $2, $3, $4)", Hash(token), (int)kind, user, expires);

    /// <returns>User 0 when the token is unknown or too old.</returns>
    public static (long User, bool Deleted) Find(Database db, string token, TokenKind kind, long now) => db.Query(
        "SELECT id, deleted IS NOT NULL FROM tokens JOIN users ON id = user WHERE hash = $1 AND kind = $2 AND (expires IS NULL OR expires > $3)",
        static row => (row.GetInt64(0), row.GetBoolean(1)), Hash(token), (int)kind, now).FirstOrDefault();

    private static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}
