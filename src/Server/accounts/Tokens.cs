using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Accounts;

internal enum TokenKind
{
    /// <summary>Identifies the player's account. Never expires; stored by the client.</summary>
    Custom = 1,

    /// <summary>Session token, sent with every call after login.</summary>
    Auth = 2,

    /// <summary>Lets another device take over the account. Expires after a few minutes.</summary>
    OneTime = 3,
}

/// <summary>
/// Random tokens for access to the game server. The database only stores their hashes, so that a stolen copy of it is useless.
/// </summary>
internal static class Tokens
{
    public const long MillisecondsPerMinute = 60_000;
    public const long MillisecondsPerDay = 24 * 60 * MillisecondsPerMinute;

    public static string New() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(32));

    /// <summary>Derives a token from another token, always with the same result: a retried call returns the same token.</summary>
    public static string Derive(string token, string purpose) =>
        Base64Url.EncodeToString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(token), Encoding.UTF8.GetBytes(purpose)));

    public static void Add(Database db, string token, TokenKind kind, long user, long? expires = null) =>
        db.Execute("INSERT OR REPLACE INTO tokens (hash, kind, user, expires) VALUES ($1, $2, $3, $4)", Hash(token), (int)kind, user, expires);

    /// <returns>User 0 if the token is unknown or expired.</returns>
    public static (long User, bool Deleted) FindUser(Database db, string token, TokenKind kind, long now) => db.Query(
        "SELECT id, deleted IS NOT NULL FROM tokens JOIN users ON id = user WHERE hash = $1 AND kind = $2 AND (expires IS NULL OR expires > $3)",
        static row => (row.GetInt64(0), row.GetBoolean(1)), Hash(token), (int)kind, now).FirstOrDefault();

    private static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}
