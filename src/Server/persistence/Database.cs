using System.Data;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// Everything the server knows, in one file. One call uses it at a time, inside one transaction; what is committed
/// survives the end of the process and of the power. A copy beside it stands in when the file is damaged.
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

    /// <summary>How many transactions have changed it, the last confirmed one included.</summary>
    private long _changes;

    /// <param name="unsaved">Called again and again while nothing of what players do reaches the disk.</param>
    public Database(string path, Action<string> log, Action? unsaved = null)
    {
        // SQLite follows a link, and keeps its log beside the file that it leads to.
        _path = File.Exists(path) && File.ResolveLinkTarget(path, returnFinalTarget: true) is { } file ? file.FullName : path;
        (_log, _unsaved) = (log, unsaved);
        Start();
    }

    /// <summary>
    /// Runs the work when its turn comes, whole or not at all. Whoever gave up waiting is not served any more: their
    /// second try may have come first.
    /// </summary>
    public async Task<T> Transaction<T>(Func<Task<T>> work, CancellationToken ct = default)
    {
        await _turn.WaitAsync(ct);
        var hasBegun = false;
        try
        {
            ct.ThrowIfCancellationRequested();
            if (!IsOpen)
                Repair("a repair ended half way");
            return await Run(() =>
            {
                hasBegun = true;
                return work();
            });
        }
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged)
        {
            var costsNothing = IsCopied;
            Repair(e.Message); // the next call finds the last good state
            if (hasBegun || !costsNothing)
                throw;
            return await Run(work); // the file was emptied after it was opened, and nobody has to know
        }
        catch (SqliteException)
        {
            CopySoon(); // it mends what somebody has cut, as soon as there is room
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
            // Still open when something went wrong; a full disk or the like may have ended it already.
            if (raw.sqlite3_get_autocommit(_connection.Handle) == 0)
                Execute("ROLLBACK");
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

    private bool IsOpen => _connection.State == ConnectionState.Open;

    private void Close()
    {
        foreach (var command in _commands.Values)
            command.Dispose();
        _commands.Clear();
        _connection.Dispose();
    }

    /// <summary>False when somebody disturbs the files up to the last moment.</summary>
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
