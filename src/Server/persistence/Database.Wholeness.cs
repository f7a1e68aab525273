using System.Diagnostics.CodeAnalysis;
using System.Runtime.InteropServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>What the player has to know: the save was damaged, and an older state or none at all took its place.</summary>
/// <param name="From">When the state that holds was saved; null when nothing could be read any more.</param>
public sealed record Restored(DateTimeOffset? From);

/// <summary>
/// The database and its copy are never written at the same time, and each tells whether it is whole. So one damaged file
/// costs nothing, or the last seconds; only then, or with both gone, is there something to tell.
/// </summary>
public sealed partial class Database
{
    private static readonly TimeSpan s_copyAfter = TimeSpan.FromSeconds(2);

    private bool _copyWaits;
    private bool _closed;

    /// <summary>Set once something was lost.</summary>
    public Restored? Restored { get; internal set; }

    private string CopyPath => _path + ".copy";

    [MemberNotNull(nameof(_connection))]
    private void OpenWhole()
    {
        var copy = SafeCopy.Read(CopyPath);
        if (copy is null && !File.Exists(_path))
        {
            _connection = Open();
            CopyNow();
            return;
        }
        var log = new FileInfo(_path + "-wal");
        var (logHeldMore, logIsBroken) = (log is { Exists: true, Length: > 0 }, WriteAheadLog.IsBroken(log.FullName));
        string fault;
        long? changes = null;
        try
        {
            _connection = Open();
            changes = Changes();
            if (Fault(copy, changes.Value) is not { } found)
            {
                if (logIsBroken)
                    Tell("Its log is damaged", Saved());
                if (copy?.Changes != changes)
                    CopyNow();
                return;
            }
            fault = found;
        }
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged)
        {
            fault = e.Message;
        }
        Replace(fault, copy, nothingLost: changes <= copy?.Changes && !logHeldMore);
    }

    /// <summary>Damage that shows only while the game runs: the next call finds the last good state.</summary>
    private void Repair(string fault) => Replace(fault, SafeCopy.Read(CopyPath), nothingLost: false);

    [MemberNotNull(nameof(_connection))]
    private void Replace(string fault, SafeCopy? copy, bool nothingLost)
    {
        // Written before anything is moved: without room for it, all stays as it is for another try.
        var fresh = _path + ".fresh";
        if (copy is not null)
            PrivateFiles.Write(fresh, copy.Image);
        if (_connection is not null)
            Close();
        SetAside("", "-wal", "-shm");
        if (copy is not null)
            File.Move(fresh, _path);
        else
            SetAside(".copy"); // somebody may still read what we can't
        if (nothingLost)
            _log($"{_path} is damaged ({fault}); its copy takes its place, and nothing is lost.");
        else
            Tell(fault, copy?.Saved);
        _connection = Open();
        if (copy is null)
            CopyNow();
    }

    private void Tell(string fault, DateTimeOffset? from)
    {
        Restored = new Restored(from);
        _log($"{_path} is damaged ({fault}); it is kept beside, and {(from is null ? "the server begins anew" : $"the state of {from:u} holds")}.");
    }

    /// <summary>Null when the file can be trusted.</summary>
    private string? Fault(SafeCopy? copy, long changes)
    {
        if (Value<string>("PRAGMA quick_check(1)") is not "ok" and var found)
            return found ?? "no answer";
        if (changes < copy?.Changes)
            return "older than its copy";
        // The same state has the same bytes: anything else was not written by us.
        return changes == copy?.Changes && !Image().AsSpan().SequenceEqual(copy.Image) ? "changed by others" : null;
    }

    private long Changes() => Value<long>("SELECT changes FROM state");

    private DateTimeOffset Saved() => DateTimeOffset.FromUnixTimeMilliseconds(Value<long>("SELECT saved FROM state"));

    /// <summary>While someone plays, every two seconds at most, and never in anybody's way for more than a moment.</summary>
    private async void CopySoon()
    {
        if (_copyWaits)
            return;
        _copyWaits = true;
        await Task.Delay(s_copyAfter).ConfigureAwait(false);
        try
        {
            await _turn.WaitAsync().ConfigureAwait(false);
        }
        catch (ObjectDisposedException)
        {
            return;
        }
        _copyWaits = false;
        if (!_closed)
            CopyNow();
        _turn.Release();
    }

    /// <summary>Brings the log home into the file, and the file's content into the copy.</summary>
    private void CopyNow()
    {
        if (!IsOpen)
            return;
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            new SafeCopy(Image(), Changes(), Saved()).Write(CopyPath);
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be renewed: {e.Message}");
        }
    }

    private byte[] Image()
    {
        var pages = raw.sqlite3_serialize(_connection.Handle, "main", out var size, 0);
        if (pages == IntPtr.Zero)
            throw new SqliteException("The database could not be read.", raw.SQLITE_NOMEM);
        try
        {
            var image = new byte[size];
            Marshal.Copy(pages, image, 0, image.Length);
            return image;
        }
        finally
        {
            raw.sqlite3_free(pages);
        }
    }

    private SqliteConnection Open()
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = _path, Pooling = false, DefaultTimeout = 1 }.ToString());
        try
        {
            connection.Open();
            using var command = connection.CreateCommand();
            // Exclusive: a second server on the same file is turned away instead of overwriting this one's work.
            command.CommandText = "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON";
            command.ExecuteNonQuery();
            command.CommandText = "PRAGMA user_version";
            if ((long)command.ExecuteScalar()! < Schema.Version)
            {
                command.CommandText = Schema.Create;
                command.ExecuteNonQuery();
            }
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    private void SetAside(params ReadOnlySpan<string> endings)
    {
        var mark = $".damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss}";
        foreach (var ending in endings)
            if (File.Exists(_path + ending))
                File.Move(_path + ending, _path + mark + ending, overwrite: true);
    }
}
