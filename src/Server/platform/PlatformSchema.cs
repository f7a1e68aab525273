namespace Emberwatch.Server.Platform;

internal static class PlatformSchema
{
    // Times are Unix milliseconds. Tokens are stored as hashes only.
    public const string CreateTablesSql = """
        CREATE TABLE IF NOT EXISTS signing_key (value BLOB NOT NULL);

        CREATE TABLE IF NOT EXISTS sign_ins (
            id TEXT PRIMARY KEY,
            created INTEGER NOT NULL) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS sign_in_accounts (
            provider TEXT NOT NULL,
            account TEXT NOT NULL,
            sign_in TEXT NOT NULL REFERENCES sign_ins ON DELETE CASCADE,
            PRIMARY KEY (provider, account)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS accounts_by_sign_in ON sign_in_accounts (sign_in);

        CREATE TABLE IF NOT EXISTS members (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            sign_in TEXT UNIQUE REFERENCES sign_ins ON DELETE SET NULL,
            nation TEXT NOT NULL,
            created INTEGER NOT NULL,
            leaves INTEGER,
            offers_by_day INTEGER NOT NULL DEFAULT 0,
            offers_by_night INTEGER NOT NULL DEFAULT 0);

        -- Maps each user of the game server to a member of the platform.
        CREATE TABLE IF NOT EXISTS players (
            user INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE,
            member INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS former_members (
            member INTEGER NOT NULL,
            user INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
            PRIMARY KEY (member, user)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS keys (
            hash BLOB PRIMARY KEY,
            kind INTEGER NOT NULL,
            owner TEXT NOT NULL) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS payments (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            payer BLOB NOT NULL,
            trade TEXT NOT NULL UNIQUE,
            product TEXT NOT NULL,
            member INTEGER NOT NULL,
            bought INTEGER NOT NULL,
            paid INTEGER,
            finished INTEGER,
            confirmed INTEGER);
        CREATE INDEX IF NOT EXISTS payments_by_payer ON payments (payer, confirmed);
        CREATE INDEX IF NOT EXISTS payments_by_member ON payments (member, finished);
        """;
}
