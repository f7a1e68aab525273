using System.Security.Cryptography;
using Emberwatch.Server.Persistence;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Accounts;

internal static class Users
{
    // Public ids are read aloud and typed by players: exclude characters that look alike (0/O, 1/I).
    private const string PublicIdCharacters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    private const int PublicIdLength = 10;

    public static long Create(Database db, long now, string? signInUserId = null)
    {
        string id;
        do
            id = RandomNumberGenerator.GetString(PublicIdCharacters, PublicIdLength);
        while (db.Value<long>("SELECT count(*) FROM users WHERE public_id = $1", id) > 0);
        var user = db.Value<long>("INSERT INTO users (server_id, public_id, sign_in, created) VALUES ($1, $2, $3, $4) RETURNING id",
            Guid.NewGuid().ToString("N"), id, signInUserId, now);
        db.Execute("INSERT INTO wallets (user) VALUES ($1)", user);
        return user;
    }

    public static UserPublic GetPublicIds(Database db, long user) => db.Query(
        "SELECT server_id, public_id FROM users WHERE id = $1",
        static row => new UserPublic { ServerUserId = row.GetString(0), PublicUserId = row.GetString(1) }, user).Single();

    public static long FindByPublicId(Database db, string id) =>
        db.Value<long>("SELECT id FROM users WHERE public_id = $1 AND deleted IS NULL", id.Trim().ToUpperInvariant());

    /// <summary>
    /// Deletes the player's data. Keeps the user's row and tokens until <see cref="CleanUp"/>: a retried deletion must
    /// succeed, and the player's other devices must be told that the account was deleted.
    /// </summary>
    public static void Delete(Database db, long user, long now)
    {
        foreach (var table in new[] { "slots", "wallets", "gifts", "links", "purchases", "ranks", "replies" })
            db.Execute($"DELETE FROM {table} WHERE user = $1", user);
        db.Execute("UPDATE users SET deleted = $2, sign_in = NULL, password_hash = NULL, password_salt = NULL, birth_year = 0, birth_month = 0 WHERE id = $1",
            user, now);
    }

    /// <summary>Removes the rows of deleted users, accounts without any login, and expired tokens.</summary>
    public static void CleanUp(Database db, long now)
    {
        db.Execute("DELETE FROM users WHERE deleted < $1 OR (last_login IS NULL AND created < $2)", now - 10 * Tokens.MillisecondsPerMinute, now - Tokens.MillisecondsPerDay);
        db.Execute("DELETE FROM tokens WHERE expires < $1", now);
    }
}
