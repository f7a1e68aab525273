using System.Runtime.InteropServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// Maintains the copy of the database. Both files are checked for damage, and never written at the same time. So if
/// one of them gets damaged, at most the last few seconds are lost.
/// </summary>
public sealed partial class Database
{
    private static readonly TimeSpan s_copyAfter = TimeSpan.FromSeconds(2);

    private bool _copyWaits;

    /// <summary>
    /// Number of transactions that the copy on the disk contains. 0 = unknown: check the copy before overwriting it.
    /// </summary>
    private long _copied;

    /// <summary>The copy in memory, in case both files are damaged while the game runs.</summary>
    private SafeCopy? _copy;

    private bool IsCopied => _copy?.Changes >= _changes;

    private long Changes() => Value<long>("SELECT changes FROM state");

    private DateTimeOffset Saved() => DateTimeOffset.FromUnixTimeMilliseconds(Value<long>("SELECT saved FROM state"));

    /// <summary>Updates the copy in two seconds, retrying until it succeeds. Does nothing if already scheduled.</summary>
    /// <param name="again">Whether the last attempt failed. The player is only warned after a second failure.</param>
    private async void CopySoon(bool again = false)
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
        if (!_closed && !CopyNow())
        {
            if (again && !HasContent(_path))
                _unsaved?.Invoke();
            CopySoon(again: true);
        }
        _turn.Release();
    }

    /// <summary>
    /// Updates the copy, then runs a checkpoint, which transfers the log to the database file. In this order, the log always
    /// contains all changes since the last copy. Any other difference between file and copy is damage.
    /// </summary>
    private bool CopyNow()
    {
        try
        {
            if (!IsOpen)
                Repair("the last repair was interrupted");
            var now = Now();
            if (now is not null)
            {
                _copy = now;
                if (_copied == 0)
                    MakeWayFor(_copy);
                _copy.Write(CopyPath);
                _copied = _copy.Changes;
                File.Delete(BehindPath);
            }
            // If the database is damaged, restore it from the copy, which has the current state or else the last intact one.
            if (now is null || !BringLogHome())
                Repair("the file was damaged while in use");
            return IsCopied || CopyNow(); // copy again if the repair has recorded a data loss
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be updated: {e.Message}");
            if (_copied < _changes)
                MarkAsBehind();
            if (IsOpen && IsCopied) // truncate the log, or it could fill the disk and prevent saving
                _ = raw.sqlite3_wal_checkpoint_v2(_connection.Handle, "main", raw.SQLITE_CHECKPOINT_TRUNCATE, out _, out _);
            return false;
        }
    }

    /// <summary>
    /// Returns the current state from SQLite's cache; null if it is damaged. After a failed call, SQLite
    /// reads the file again, and damage to the file must not get into the copy.
    /// </summary>
    private SafeCopy? Now()
    {
        try
        {
            var now = Read();
            return now.Changes >= _changes && Fault(now, _copy) is null ? now : null;
        }
        catch (SqliteException)
        {
            return null;
        }
    }

    /// <summary>Runs a checkpoint. Returns false if the database file then differs from the copy.</summary>
    private bool BringLogHome()
    {
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            Execute("PRAGMA shrink_memory"); // clears SQLite's cache, so that the comparison reads the file
            return HasContent(_path) && File.Exists(LogPath) && Image().AsSpan().SequenceEqual(_copy!.Image);
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    /// <summary>Marks the copy as outdated. The marker is an empty file, which can be created even if the disk is full.</summary>
    private void MarkAsBehind()
    {
        try
        {
            PrivateFiles.Write(BehindPath, "");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Nothing left to try: the folder isn't writable at all.
        }
    }

    /// <summary>Renames the old copy to keep it, if it is damaged or contains more changes than the new one.</summary>
    private void MakeWayFor(SafeCopy copy)
    {
        if (LookAtCopy(out var old).Found is Found.Damaged or Found.Torn or Found.Closed || old?.Changes > copy.Changes)
            SetAside(".copy");
    }

    /// <summary>Reads the whole database. Starts with the queries, because only their errors say what is wrong.</summary>
    private SafeCopy Read() => new(Changes: Changes(), Saved: Saved(), Image: Image());

    private byte[] Image() => Image(_connection);

    internal static byte[] Image(SqliteConnection connection)
    {
        var pages = raw.sqlite3_serialize(connection.Handle, "main", out var size, 0);
        if (pages == IntPtr.Zero)
            throw new SqliteException("The database could not be read.", raw.SQLITE_CORRUPT);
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
}
