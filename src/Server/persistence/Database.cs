using Microsoft.Data.Sqlite;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// Everything the server knows, in one file. One call uses it at a time, inside one transaction; what is committed
/// survives the end of the process and of the power.
/// </summary>
public sealed class Database : IDisposable
{
    private readonly SqliteConnection _connection;
    private readonly SemaphoreSlim _turn = new(1);
    private readonly Dictionary<string, SqliteCommand> _commands = [];

    public Database(string path, Action<string> log)
    {
        try
        {
            _connection = Open(path);
        }
        catch (SqliteException e) when (e.SqliteErrorCode is 11 or 26) // damaged, or no database at all
        {
            SetAside(path);
            log($"{path} is damaged ({e.Message}); it is kept beside, and the server begins anew.");
            _connection = Open(path);
        }
    }

    /// <summary>
    /// Runs the work when its turn comes, whole or not at all. Whoever gave up waiting is not served any more: their
    /// second try may have come first.
    /// </summary>
    public async Task<T> Transaction<T>(Func<Task<T>> work, CancellationToken ct = default)
    {
        await _turn.WaitAsync(ct);
        try
        {
            ct.ThrowIfCancellationRequested();
            Execute("BEGIN IMMEDIATE");
            var result = await work();
            Execute("COMMIT");
            return result;
        }
        finally
        {
            // Still open when something went wrong; a full disk or the like may have ended it already.
            if (SQLitePCL.raw.sqlite3_get_autocommit(_connection.Handle) == 0)
                Execute("ROLLBACK");
            _turn.Release();
        }
    }

    /// <summary>Values take the places $1, $2 and so on, and are never part of the text.</summary>
    /// <returns>How many rows changed.</returns>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => Command(sql, values).ExecuteNonQuery();

    public List<T> Query<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        var rows = new List<T>();
        using var reader = Command(sql, values).ExecuteReader();
        while (reader.Read())
            rows.Add(read(reader));
        return rows;
    }

    /// <summary>The first column of the first row, or the default when there is none or it is null.</summary>
    public T? Value<T>(string sql, params ReadOnlySpan<object?> values)
    {
        using var reader = Command(sql, values).ExecuteReader();
        return reader.Read() && !reader.IsDBNull(0) ? reader.GetFieldValue<T>(0) : default;
    }

    /// <summary>Statements are compiled once: a save runs the same one for each of its documents.</summary>
    private SqliteCommand Command(string sql, ReadOnlySpan<object?> values)
    {
        if (!_commands.TryGetValue(sql, out var command))
        {
            command = _connection.CreateCommand();
            command.CommandText = sql;
            for (var i = 1; i <= values.Length; i++)
                command.Parameters.Add(new SqliteParameter { ParameterName = "$" + i });
            _commands[sql] = command;
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }

    private static SqliteConnection Open(string path)
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, Pooling = false, DefaultTimeout = 5 }.ToString());
        try
        {
            connection.Open();
            using var command = connection.CreateCommand();
            command.CommandText = "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA user_version";
            using (var reader = command.ExecuteReader())
            {
                while (!reader.GetName(0).Equals("user_version", StringComparison.Ordinal))
                    reader.NextResult();
                reader.Read();
                if (reader.GetInt32(0) >= Schema.Version)
                    return connection;
            }
            command.CommandText = Schema.Create;
            command.ExecuteNonQuery();
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    private static void SetAside(string path)
    {
        var mark = $".damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss}";
        foreach (var ending in new[] { "", "-wal", "-shm" })
            if (File.Exists(path + ending))
                File.Move(path + ending, path + mark + ending, overwrite: true);
    }

    public void Dispose()
    {
        foreach (var command in _commands.Values)
            command.Dispose();
        _connection.Dispose();
        _turn.Dispose();
    }
}
