using System.Runtime.InteropServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// The database and its copy are never written at the same time, and each tells whether it is whole. So one damaged file
/// costs nothing, or the last seconds.
/// </summary>
public sealed partial class Database
{
    private static readonly TimeSpan s_copyAfter = TimeSpan.FromSeconds(2);

    private bool _copyWaits;

    /// <summary>How many changes the copy on the disk knows. 0: nobody has looked yet, and it is not to be written over blindly.</summary>
    private long _copied;

    /// <summary>What the copy holds, here too: somebody may empty both files while the game runs.</summary>
    private SafeCopy? _copy;

    private bool IsCopied => _copy?.Changes >= _changes;

    private long Changes() => Value<long>("SELECT changes FROM state");

    private DateTimeOffset Saved() => DateTimeOffset.FromUnixTimeMilliseconds(Value<long>("SELECT saved FROM state"));

    /// <summary>While someone plays, every two seconds at most, and never in anybody's way for more than a moment.</summary>
    /// <param name="again">The last time failed. What passes by itself is nothing to warn of.</param>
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
    /// Renews the copy, then brings the log home into the file. In this order the log always holds what the file knows beyond
    /// the copy, and whatever else differs is damage.
    /// </summary>
    private bool CopyNow()
    {
        try
        {
            if (!IsOpen)
                Repair("a repair ended half way");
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
            // Made anew from the copy: from what SQLite knew, or else from the last state that was whole.
            if (now is null || !BringLogHome())
                Repair("it was damaged while the game ran");
            return IsCopied || CopyNow(); // with the note of what the repair has cost
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be renewed: {e.Message}");
            if (_copied < _changes)
                MarkAsBehind();
            if (IsOpen && IsCopied) // or the log would take the room that is left, and nobody could save any more
                _ = raw.sqlite3_wal_checkpoint_v2(_connection.Handle, "main", raw.SQLITE_CHECKPOINT_TRUNCATE, out _, out _);
            return false;
        }
    }

    /// <summary>
    /// What SQLite has by heart; null when something is missing there. It reads the file again after a call that ended half way,
    /// and with it whatever somebody has written there: that must not get into the copy as well.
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

    /// <summary>False when somebody has disturbed what SQLite works with, and the file doesn't hold what the copy does.</summary>
    private bool BringLogHome()
    {
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            Execute("PRAGMA shrink_memory"); // it has to forget the file first, or it doesn't look
            return HasContent(_path) && File.Exists(LogPath) && Image().AsSpan().SequenceEqual(_copy!.Image);
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    /// <summary>An empty file finds room on a full disk too.</summary>
    private void MarkAsBehind()
    {
        try
        {
            PrivateFiles.Write(BehindPath, "");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Nothing can be written there at all.
        }
    }

    /// <summary>The copy that this start has found is only written over by what knows as much.</summary>
    private void MakeWayFor(SafeCopy copy)
    {
        if (LookAtCopy(out var old).Found is Found.Damaged or Found.Torn or Found.Closed || old?.Changes > copy.Changes)
            SetAside(".copy");
    }

    /// <summary>In this order: a query tells why nothing can be read, an image doesn't.</summary>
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
