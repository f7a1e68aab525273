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
        if (!_closed && !CopyNow() && !HasContent(_path) && !TakeCopyBack())
        {
            _unsaved?.Invoke();
            CopySoon();
        }
        _turn.Release();
    }

    /// <summary>
    /// What somebody has emptied can't be brought home to any more, and all that is played from now on would be lost. A file
    /// that is gone lives on as long as it is open.
    /// </summary>
    private bool TakeCopyBack()
    {
        if (!File.Exists(_path))
            return false;
        try
        {
            OpenWhole(seen: new InvalidDataException("it was emptied"));
            return true;
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Brings the log home into the file, and the file's content into the copy.</summary>
    private bool CopyNow()
    {
        if (!IsOpen)
            return false;
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            // A cleaner may have taken the folder while the game runs. All that was in the file is still here.
            if (Path.GetDirectoryName(_path) is { } folder && !Directory.Exists(folder))
                PrivateFiles.MakeFolder(folder);
            var copy = new SafeCopy(Image(), Changes(), Saved());
            if (!_copyIsOurs)
                MakeWayFor(copy);
            copy.Write(CopyPath);
            File.Delete(BehindPath);
            return _copyIsOurs = true;
        }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            _log($"{CopyPath} could not be renewed: {e.Message}");
            MarkAsBehind();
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
            // Then the folder is gone, and the copy with it.
        }
    }

    /// <summary>The copy that this start has found is only written over by what knows as much.</summary>
    private void MakeWayFor(SafeCopy copy)
    {
        SafeCopy? old = null;
        var (found, _) = Look(() => (SafeCopy.Read(CopyPath, out old), null));
        if (found is Found.Damaged or Found.Closed || old?.Changes > copy.Changes)
            SetAside(".copy");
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
}
