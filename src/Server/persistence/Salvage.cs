using System.Runtime.InteropServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// Recovers the readable rows of a damaged copy. In earlier versions, damage to the database file could get into the copy,
/// although its checksum is right.
/// </summary>
internal static class Salvage
{
    /// <returns>The same copy if it is intact; null if no player can be recovered.</returns>
    public static SafeCopy? From(SafeCopy copy)
    {
        using var memory = new SqliteConnection("Data Source=:memory:");
        memory.Open();
        Run(memory, "ATTACH ':memory:' AS old");
        Load(memory, copy.Image);
        try
        {
            if (Run(memory, "PRAGMA old.integrity_check(1)") is ["ok"])
                return copy;
            Run(memory, Schema.Create);
            foreach (var table in Run(memory, "SELECT name FROM main.sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'"))
            {
                // Read the table from the start up to the damage, then backward from the end.
                if (Take(memory, table))
                    continue;
                Run(memory, "PRAGMA reverse_unordered_selects = ON");
                Take(memory, table);
                Run(memory, "PRAGMA reverse_unordered_selects = OFF");
            }
            if (Run(memory, "SELECT id FROM main.users") is [])
                return null;
            Run(memory, "INSERT OR IGNORE INTO main.wallets (user) SELECT id FROM main.users"); // the login fails without a wallet
            Run(memory, $"UPDATE main.state SET changes = {copy.Changes + 1}");
            return copy with { Image = Database.Image(memory) };
        }
        catch (SqliteException)
        {
            return null; // the list of tables can't be read
        }
    }

    private static void Load(SqliteConnection memory, byte[] image)
    {
        const int LogMarks = 18; // position of two header bytes that select WAL mode, which in-memory databases don't support
        var pages = raw.sqlite3_malloc64(image.Length);
        Marshal.Copy(image, 0, pages, image.Length);
        Marshal.WriteInt16(pages, LogMarks, 0x0101);
        _ = raw.sqlite3_deserialize(memory.Handle, "old", pages, image.Length, image.Length, raw.SQLITE_DESERIALIZE_FREEONCLOSE);
    }

    /// <returns>Whether all rows could be read.</returns>
    private static bool Take(SqliteConnection memory, string table)
    {
        using var select = memory.CreateCommand();
        select.CommandText = $"SELECT * FROM old.{table} NOT INDEXED";
        try
        {
            using var rows = select.ExecuteReader();
            var columns = Enumerable.Range(0, rows.FieldCount).Select(static i => $"${i}").ToArray();
            while (rows.Read())
            {
                using var insert = memory.CreateCommand();
                insert.CommandText = $"INSERT OR IGNORE INTO main.{table} VALUES ({string.Join(", ", columns)})";
                for (var i = 0; i < columns.Length; i++)
                    insert.Parameters.AddWithValue(columns[i], rows[i]);
                insert.ExecuteNonQuery();
            }
            return true;
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    private static List<string> Run(SqliteConnection memory, string sql)
    {
        using var command = memory.CreateCommand();
        command.CommandText = sql;
        using var rows = command.ExecuteReader();
        var found = new List<string>();
        while (rows.Read())
            found.Add(rows.GetString(0));
        return found;
    }
}
