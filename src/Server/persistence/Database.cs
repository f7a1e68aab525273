using System.Data;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// The server's SQLite database. Transactions run one at a time. Once committed, they survive a crash or power failure.
/// If the file gets damaged, it is restored from a copy.
/// </summary>
public sealed partial class Database : IDisposable
{
    private readonly string _path;
    private readonly Action<string> _log;
    private readonly SemaphoreSlim _turn = new(1);
    private readonly Dictionary<string, SqliteCommand> _commands = [];
    private readonly Action? _unsaved;
    private SqliteConnection _connection = new();
    private bool _closed;

    /// <summary>Number of committed transactions that changed something.</summary>
    private long _changes;

    /// <param name="unsaved">Called repeatedly while the player's progress can't be written to the disk.</param>
    public Database(string path, Action<string> log, Action? unsaved = null)
    {
        // Resolve symbolic links, as SQLite does: its log is next to the target file.
        _path = File.Exists(path) && File.ResolveLinkTarget(path, returnFinalTarget: true) is { } file ? file.FullName : path;
        (_log, _unsaved) = (log, unsaved);
        Start();
    }

    /// <summary>
    /// Runs the work in a transaction, after all earlier ones. Throws if the caller has
    /// canceled while waiting, because its retry may already have run.
    /// </summary>
    public async Task<T> Transaction<T>(Func<Task<T>> work, CancellationToken ct = default)
    {
        await _turn.WaitAsync(ct);
        var hasBegun = false;
        try
        {
            ct.ThrowIfCancellationRequested();
            if (!IsOpen)
                Repair("the last repair was interrupted");
            return await Run(() =>
            {
                hasBegun = true;
                return work();
            });
        }
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged)
        {
            var costsNothing = IsCopied;
            Repair(e.Message); // later calls use the last intact state
            if (hasBegun || !costsNothing)
                throw;
            return await Run(work); // run it now instead of throwing: nothing was lost, and the work hadn't started
        }
        catch (SqliteException)
        {
            CopySoon(); // also repairs a truncated file, once there is enough disk space
            throw;
        }
        finally
        {
            _turn.Release();
        }
    }

    private async Task<T> Run<T>(Func<Task<T>> work)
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
            if (changed)
            {
                _changes++;
                CopySoon();
            }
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

    /// <summary>Returns the first column of the first row; the default value if it is null or there is no row.</summary>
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

    private bool IsOpen => _connection.State == ConnectionState.Open;

    private void Close()
    {
        foreach (var command in _commands.Values)
            command.Dispose();
        _commands.Clear();
        _connection.Dispose();
    }

    /// <summary>Updates the copy and closes the database. Returns false if a damaged file couldn't be repaired.</summary>
    private bool CloseWhole()
    {
        CopyNow();
        var isMended = IsOpen;
        Close();
        return isMended && HasContent(_path);
    }

    public void Dispose()
    {
        if (_closed)
            return;
        _turn.Wait();
        _closed = true;
        for (var tries = 0; !CloseWhole() && tries < 10; tries++)
            Thread.Sleep(100);
        _turn.Dispose();
    }
}
