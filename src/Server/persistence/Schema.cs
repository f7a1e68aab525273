using Emberwatch.Server.Platform;

namespace Emberwatch.Server.Persistence;

internal static class Schema
{
    /// <summary>
    /// Version of the tables. Increase this when you add a table, so that <see cref="Create"/> runs on existing databases, too.
    /// Never add columns to existing tables, because <see cref="Create"/> doesn't alter these: add a new table instead (like
    /// <c>logins</c>).
    /// </summary>
    public const int Version = 5;

    /// <summary>Executed at the end of each transaction that has changed data: increments the number of changes.</summary>
    public const string Count = "UPDATE state SET changes = changes + 1, saved = $1";

    // Times are Unix milliseconds. Tokens are kept as hashes only.
    public static readonly string Create = $"""
        BEGIN IMMEDIATE;

        CREATE TABLE IF NOT EXISTS users (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            server_id TEXT NOT NULL UNIQUE,
            public_id TEXT NOT NULL UNIQUE,
            sign_in TEXT,
            password_salt BLOB,
            password_hash BLOB,
            birth_year INTEGER NOT NULL DEFAULT 0,
            birth_month INTEGER NOT NULL DEFAULT 0,
            created INTEGER NOT NULL,
            last_login INTEGER,
            deleted INTEGER);
        CREATE INDEX IF NOT EXISTS users_by_sign_in ON users (sign_in);

        -- The last login of each user, in order. Doesn't use timestamps, because the clock can be set back.
        CREATE TABLE IF NOT EXISTS logins (
            turn INTEGER PRIMARY KEY AUTOINCREMENT,
            user INTEGER NOT NULL UNIQUE REFERENCES users ON DELETE CASCADE);

        CREATE TABLE IF NOT EXISTS tokens (
            hash BLOB NOT NULL,
            kind INTEGER NOT NULL,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            expires INTEGER,
            PRIMARY KEY (hash, kind)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS tokens_by_user ON tokens (user);

        CREATE TABLE IF NOT EXISTS links (
            provider INTEGER NOT NULL,
            account TEXT NOT NULL,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            PRIMARY KEY (provider, account)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS links_by_user ON links (user);

        CREATE TABLE IF NOT EXISTS slots (
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            main TEXT NOT NULL,
            sub TEXT NOT NULL,
            data TEXT NOT NULL,
            saved INTEGER NOT NULL,
            UNIQUE (user, main, sub));

        CREATE TABLE IF NOT EXISTS wallets (
            user INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE,
            paid_stone INTEGER NOT NULL DEFAULT 0,
            free_stone INTEGER NOT NULL DEFAULT 0,
            paid_ruby INTEGER NOT NULL DEFAULT 0,
            free_ruby INTEGER NOT NULL DEFAULT 0,
            paid_dia INTEGER NOT NULL DEFAULT 0,
            free_dia INTEGER NOT NULL DEFAULT 0);

        CREATE TABLE IF NOT EXISTS gifts (
            id TEXT PRIMARY KEY,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            message TEXT NOT NULL,
            item TEXT NOT NULL,
            paid_stone INTEGER NOT NULL,
            free_stone INTEGER NOT NULL,
            paid_ruby INTEGER NOT NULL,
            free_ruby INTEGER NOT NULL,
            paid_dia INTEGER NOT NULL,
            free_dia INTEGER NOT NULL,
            posted INTEGER NOT NULL,
            expires INTEGER NOT NULL,
            received INTEGER) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS gifts_by_user ON gifts (user, received);

        CREATE TABLE IF NOT EXISTS purchases (
            id TEXT PRIMARY KEY,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            shop_item TEXT NOT NULL,
            currency TEXT NOT NULL,
            price INTEGER NOT NULL,
            registered INTEGER NOT NULL,
            cancelled INTEGER) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS purchases_by_user ON purchases (user);

        -- Receipts that were already used. Kept when the account is deleted, so that no receipt can be used twice.
        CREATE TABLE IF NOT EXISTS receipts (
            receipt TEXT PRIMARY KEY,
            purchase TEXT NOT NULL,
            user INTEGER NOT NULL,
            granted INTEGER NOT NULL) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS ranks (
            season TEXT NOT NULL,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            grade TEXT NOT NULL,
            score INTEGER NOT NULL DEFAULT 0,
            reached INTEGER NOT NULL DEFAULT 0,
            profile TEXT NOT NULL DEFAULT '',
            rewarded INTEGER,
            PRIMARY KEY (season, user)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS replies (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            method TEXT NOT NULL,
            request_id TEXT NOT NULL,
            request_hash BLOB NOT NULL,
            reply BLOB NOT NULL,
            UNIQUE (user, method, request_id));

        -- Counts the changes, to find out whether the database or its backup is newer.
        CREATE TABLE IF NOT EXISTS state (id INTEGER PRIMARY KEY CHECK (id = 1), changes INTEGER NOT NULL, saved INTEGER NOT NULL);
        INSERT INTO state VALUES (1, 1, unixepoch() * 1000) ON CONFLICT DO UPDATE SET changes = changes + 1;

        -- A data loss that hasn't been reported to the player yet.
        CREATE TABLE IF NOT EXISTS loss (id INTEGER PRIMARY KEY CHECK (id = 1), since INTEGER, is_kept INTEGER NOT NULL);

        {PlatformSchema.CreateTablesSql}

        PRAGMA user_version = {Version};
        COMMIT;
        """;
}
