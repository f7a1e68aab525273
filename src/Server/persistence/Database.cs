using System.Data;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// The server's SQLite database. Transactions run one at a time. Once committed, they survive a crash or power failure.
/// </summary>
public sealed partial class Database : IDisposable
{
    private readonly string _path;
    private readonly Action<string> _log;
    private readonly SemaphoreSlim _transactionLock = new(1);
    private readonly Dictionary<string, SqliteCommand> _commands = [];
    private SqliteConnection _connection = new();
    private bool _isDisposed;

    public Database(string path, Action<string> log)
    {
        (_path, _log) = (path, log);
        Open();
    }

    private bool IsOpen => _connection.State == ConnectionState.Open;

    private void Open()
    {
        try
        {
            RestoreIfNeeded();
            Connect(_path);
            // Create the tables before switching to WAL mode. The switch already writes to the file: after a crash at this
            // point, a database without tables would count as damaged.
            if (Value<long>("PRAGMA user_version") < Schema.Version)
                Execute(Schema.Create);
            Execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
        }
        catch
        {
            Close(); // otherwise the database file would still be locked at the next attempt to open it
            throw;
        }
    }

    private void Connect(string path)
    {
        _connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, Pooling = false, DefaultTimeout = 1 }.ToString());
        _connection.Open();
        Execute("PRAGMA locking_mode = EXCLUSIVE"); // prevents a second server from opening the file
        Execute("PRAGMA fullfsync = ON"); // macOS: otherwise a commit only reaches the disk's cache, and a power failure can lose it
    }

    /// <summary>
    /// Runs a function in a transaction, after all earlier transactions. Throws if the caller
    /// has canceled while waiting, because its retry may already have run.
    /// </summary>
    public async Task<T> Transaction<T>(Func<Task<T>> work, CancellationToken ct = default)
    {
        await _transactionLock.WaitAsync(ct);
        try
        {
            ct.ThrowIfCancellationRequested();
            if (!IsOpen)
                Open();
            return await RunAndCommit(work);
        }
        catch (SqliteException e) when (DiskErrors.Classify(e) == DiskError.Damaged)
        {
            Close(); // the next transaction reopens the database, which restores it
            throw;
        }
        catch (SqliteException e) when (DiskErrors.Classify(e) == DiskError.Full)
        {
            CreateBackup(); // includes a checkpoint, which frees the disk space of the write-ahead log
            throw;
        }
        finally
        {
            _transactionLock.Release();
        }
    }

    private async Task<T> RunAndCommit<T>(Func<Task<T>> work)
    {
        Execute("BEGIN IMMEDIATE");
        try
        {
            var before = raw.sqlite3_total_changes(_connection.Handle);
            var result = await work();
            var changed = raw.sqlite3_total_changes(_connection.Handle) != before;
            if (changed)
                Execute(Schema.Count, DateTimeOffset.UtcNow.ToUnixTimeMilliseconds());
            Execute("COMMIT");
            if (changed && _timeSinceBackup.Elapsed > s_backupInterval)
                CreateBackup();
            return result;
        }
        finally
        {
            // Roll back after an error, unless SQLite has already done so (for example because the disk is full).
            if (raw.sqlite3_get_autocommit(_connection.Handle) == 0)
                Execute("ROLLBACK");
        }
    }

    /// <summary>Executes an SQL statement. The values are bound to its parameters $1, $2 and so on.</summary>
    /// <returns>The number of changed rows.</returns>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => Command(sql, values).ExecuteNonQuery();

    public List<T> Query<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        var rows = new List<T>();
        using var reader = Command(sql, values).ExecuteReader();
        while (reader.Read())
            rows.Add(read(reader));
        return rows;
    }

    /// <summary>
    /// Executes a query and returns the first column of the first row. If this is null, or there is no row, returns the default
    /// value.
    /// </summary>
    public T? Value<T>(string sql, params ReadOnlySpan<object?> values)
    {
        using var reader = Command(sql, values).ExecuteReader();
        return reader.Read() && !reader.IsDBNull(0) ? reader.GetFieldValue<T>(0) : default;
    }

    /// <summary>Returns a prepared statement from the cache. A save runs the same statement for each document.</summary>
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

    private void Close()
    {
        foreach (var command in _commands.Values)
            command.Dispose();
        _commands.Clear();
        _connection.Dispose();
    }

    public void Dispose()
    {
        if (_isDisposed)
            return;
        _transactionLock.Wait();
        _isDisposed = true;
        try
        {
            CreateBackup();
        }
        catch (SqliteException e)
        {
            _log($"{_path} is damaged and will be restored at the next start: {e.Message}");
        }
        Close();
        _transactionLock.Dispose();
    }
}
