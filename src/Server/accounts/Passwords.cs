using System.Collections.Concurrent;
using System.Security.Cryptography;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Accounts;

/// <summary>
/// Passwords with which players move their account to another device. Stored as salted PBKDF2 hashes. Limits the number of failed
/// attempts per hour.
/// </summary>
internal sealed class Passwords
{
    private const int Iterations = 100_000;
    private const int MaxAttempts = 10;
    private const long AttemptWindow = 60 * Tokens.MillisecondsPerMinute;

    private readonly ConcurrentDictionary<long, (int Count, long Since)> _failedAttempts = [];

    public static void Set(Database db, long user, string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        db.Execute("UPDATE users SET password_salt = $2, password_hash = $3 WHERE id = $1", user, salt, Hash(password, salt));
    }

    /// <summary>
    /// Checks a user's password. Unknown users, wrong passwords and too many attempts all return false after the same time, so
    /// that an attacker can't tell them apart.
    /// </summary>
    public bool Check(Database db, long user, string password, long now)
    {
        var (salt, hash) = db.Query("SELECT password_salt, password_hash FROM users WHERE id = $1 AND password_hash IS NOT NULL",
            static row => (row.GetFieldValue<byte[]>(0), row.GetFieldValue<byte[]>(1)), user).FirstOrDefault((new byte[16], []));
        var attempts = _failedAttempts.TryGetValue(user, out var previousAttempts) && now - previousAttempts.Since < AttemptWindow ? previousAttempts : (Count: 0, Since: now);
        var right = CryptographicOperations.FixedTimeEquals(Hash(password, salt), hash) && attempts.Count < MaxAttempts;
        if (right)
            _failedAttempts.TryRemove(user, out _);
        else if (user != 0)
            _failedAttempts[user] = (attempts.Count + 1, attempts.Since);
        return right;
    }

    private static byte[] Hash(string password, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, Iterations, HashAlgorithmName.SHA256, 32);
}
