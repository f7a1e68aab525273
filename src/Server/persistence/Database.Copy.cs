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
    private bool _copyIsOurs;

    /// <summary>What the copy holds, here too: somebody may empty both files while the game runs.</summary>
    private SafeCopy? _copy;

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
        if (!_closed && !CopyNow() && !HasContent(_path))
        {
            _unsaved?.Invoke();
            CopySoon();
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
            var knowsAll = KnowsAll();
            if (knowsAll)
            {
                _copy = Now();
                if (!_copyIsOurs)
                    MakeWayFor(_copy);
                _copy.Write(CopyPath);
                File.Delete(BehindPath);
                _copyIsOurs = true;
            }
            // Made anew from the copy: from what SQLite knew, or else from the last state that was whole.
            if (!isHome || !knowsAll)
                Repair("it was damaged while the game ran");
            return true;
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be renewed: {e.Message}");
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
    /// Whether nothing is missing in what SQLite has by heart. It reads the file again after a call that ended half way, and
    /// with it whatever somebody has written there: that must not get into the copy as well.
    /// </summary>
    private bool KnowsAll()
    {
        try
        {
            return Value<string>("PRAGMA quick_check(1)") == "ok" && !HasGaps(Image());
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
            // Then the folder is gone, and the copy with it.
        }
    }

    /// <summary>The copy that this start has found is only written over by what knows as much.</summary>
    private void MakeWayFor(SafeCopy copy)
    {
        if (LookAtCopy(out var old).Found is Found.Damaged or Found.Closed || old?.Changes > copy.Changes)
            SetAside(".copy");
    }

    private SafeCopy Now() => new(Image(), Changes(), Saved());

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
}
