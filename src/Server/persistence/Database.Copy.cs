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
    /// <param name="again">The last time nothing reached the disk. What passes by itself is nothing to warn of.</param>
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
        if (!_closed && !CopyNow() && !HasContent(_path))
        {
            if (again)
                _unsaved?.Invoke();
            CopySoon(again: true);
        }
        _turn.Release();
    }

    /// <summary>Brings the log home into the file, and the file's content into the copy.</summary>
    private bool CopyNow()
    {
        try
        {
            if (!IsOpen)
                Repair("a repair ended half way");
            var isHome = BringLogHome();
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
            if (!isHome || now is null || !IsInFile())
                Repair("it was damaged while the game ran");
            return true;
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be renewed: {e.Message}");
            if (_copied < _changes)
                MarkAsBehind();
            return false;
        }
    }

    /// <summary>
    /// False when somebody has emptied, cut or deleted what SQLite works with. It goes on with what it knows by heart, and takes
    /// the rest for zeros: they must not get into the file.
    /// </summary>
    private bool BringLogHome()
    {
        if (_copy is not null && (!HasContent(_path, _copy.Image.Length) || !File.Exists(LogPath) || WriteAheadLog.IsBroken(LogPath, FileShare.ReadWrite)))
            return false;
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            return true;
        }
        catch (SqliteException) when (_copy is not null)
        {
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
            var now = new SafeCopy(Image(), Changes(), Saved());
            return now.Changes >= _changes && Value<string>("PRAGMA integrity_check(1)") == "ok" && !HasGaps(now.Image) ? now : null;
        }
        catch (SqliteException)
        {
            return null;
        }
    }

    /// <summary>Whether the file holds what the copy does. SQLite has to forget it first, or it doesn't look.</summary>
    private bool IsInFile()
    {
        try
        {
            Execute("PRAGMA shrink_memory");
            return Image().AsSpan().SequenceEqual(_copy!.Image);
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    /// <summary>SQLite's own check overlooks zeros at the end of a long text.</summary>
    private bool HasGaps(byte[] image)
    {
        const int Page = 4096;
        var before = _copy?.Image ?? [];
        for (var at = 0; at < Math.Min(image.Length, before.Length); at += Page)
            if (!image.AsSpan(at, Page).ContainsAnyExcept((byte)0) && before.AsSpan(at, Page).ContainsAnyExcept((byte)0))
                return true;
        return false;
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

    private byte[] Image() => Image(_connection);

    internal static byte[] Image(SqliteConnection connection)
    {
        var pages = raw.sqlite3_serialize(connection.Handle, "main", out var size, 0);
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
}
