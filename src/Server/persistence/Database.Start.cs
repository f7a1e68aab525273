using System.Runtime.ExceptionServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>A data loss to report to the player: the save was damaged, and replaced by an older or empty one.</summary>
/// <param name="From">When the older save was made; null for an empty one.</param>
/// <param name="IsKept">Whether the damaged files were kept.</param>
public sealed record Restored(DateTimeOffset? From, bool IsKept);

/// <summary>Startup and repair. Checks all files before replacing any; <see cref="FirstLook"/> decides how to continue.</summary>
public sealed partial class Database
{
    private string LogPath => _path + "-wal";

    private string CopyPath => _path + ".copy";

    /// <summary>Marker file that exists while the copy lacks committed changes.</summary>
    private string BehindPath => CopyPath + ".behind";

    private string FreshPath => _path + ".fresh";

    /// <summary>Records a data loss during a repair, in case the game is closed before the loss is in the database.</summary>
    private string LossPath => _path + ".loss";

    /// <summary>The data loss that the player hasn't read about yet; null if there is none.</summary>
    public Restored? Restored => Query("SELECT since, is_kept FROM loss",
        static row => new Restored(row.IsDBNull(0) ? null : DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(0)), row.GetBoolean(1))).FirstOrDefault();

    /// <summary>Stores a data loss until the player has read about it. Only the first one is reported.</summary>
    internal int Note(Restored loss) => Execute("INSERT OR IGNORE INTO loss (id, since, is_kept) VALUES (1, $1, $2)", loss.From?.ToUnixTimeMilliseconds(), loss.IsKept);

    internal int ForgetLoss() => Execute("DELETE FROM loss");

    /// <summary>State of a file, and the error if it can't be used.</summary>
    private readonly record struct Sight(Found Found, Exception? Why = null);

    private void Start()
    {
        try
        {
            var ofCopy = LookAtCopy(out var copy);
            var ofLog = Look(LookAtLog);
            // Opening the database makes SQLite discard a damaged log, so don't open it if another file may stop this attempt.
            var mayOpen = ofLog.Found != Found.Closed && (ofLog.Found, ofCopy.Found) != (Found.Damaged, Found.Closed);
            var ofFile = mayOpen ? Look(() => LookAtFile(copy)) : new(Found.Closed, ofLog.Why ?? ofCopy.Why);
            var (next, loss) = FirstLook.Decide(ofFile.Found, ofLog.Found, ofCopy.Found);
            if (next == Next.Stop)
                ExceptionDispatchInfo.Throw((ofFile.Found == Found.Closed ? ofFile : ofCopy).Why!);
            if (next == Next.TakeCopy && File.Exists(BehindPath))
                loss = Loss.LastMoments;
            CarryOut(next, loss, copy, ofFile.Why?.Message ?? (ofFile.Found == Found.Whole ? "the write-ahead log is damaged" : "the file is missing or empty"));
            if (copy?.Changes == _changes)
                (_copy, _copied) = (copy, _changes); // the copy is up to date, and comparing it has already loaded all pages into SQLite's cache
            else
                CopyNow();
        }
        catch
        {
            Close(); // otherwise the files would still be locked at the next attempt
            throw;
        }
    }

    /// <summary>
    /// Restores the database from the copy while the game runs. Doesn't need the log: <see cref="_changes"/> shows whether
    /// the copy is complete. If this fails, the database stays closed, and the next call, copy or shutdown tries again.
    /// </summary>
    private void Repair(string damage)
    {
        var ofCopy = _copy is null ? LookAtCopy(out _copy) : new(Found.Whole);
        var (next, loss) = FirstLook.Decide(IsCopied ? Found.Outdone : Found.Damaged, log: Found.Nothing, ofCopy.Found);
        if (next == Next.Stop)
            ExceptionDispatchInfo.Throw(ofCopy.Why!);
        CarryOut(next, loss, _copy, damage);
    }

    /// <summary>Carries out the decision of <see cref="FirstLook"/>.</summary>
    private void CarryOut(Next next, Loss loss, SafeCopy? copy, string why)
    {
        var from = next == Next.GoOn ? Saved() : copy?.Saved;
        // Write these files before moving any others: if the disk is full, nothing has changed for the next attempt.
        if (next == Next.TakeCopy)
            PrivateFiles.Write(FreshPath, copy!.Image);
        if (loss != Loss.None)
            PrivateFiles.Write(LossPath, $"{from?.ToUnixTimeMilliseconds()}");
        try
        {
            if (next != Next.GoOn)
                Replace(copy);
            if (next == Next.TakeCopy || loss != Loss.None)
                _log($"{_path} is damaged ({why}): continuing with {(from is null ? "an empty database" : $"the state of {from:u}")}.");
            if (loss != Loss.None)
                NoteLoss(from);
            else if (File.Exists(LossPath)) // left by an interrupted repair
                NoteLoss(long.TryParse(File.ReadAllText(LossPath), out var saved) ? DateTimeOffset.FromUnixTimeMilliseconds(saved) : null);
            _changes = Changes();
        }
        catch
        {
            Close(); // don't use a partly repaired database
            throw;
        }
    }

    private static Sight Look(Func<Sight> at)
    {
        try
        {
            return at();
        }
        catch (Exception e) when (DiskTrouble.Of(e) is not (DiskFault.None or DiskFault.Damaged))
        {
            return new(Found.Closed, e);
        }
    }

    private Sight LookAtCopy(out SafeCopy? copy)
    {
        SafeCopy? read = null;
        var found = Look(() => new(SafeCopy.Read(CopyPath, out read)));
        copy = read;
        return found;
    }

    /// <summary>Checks the log. Makes a backup of a damaged one, because SQLite discards what it can't read.</summary>
    private Sight LookAtLog()
    {
        if (!HasContent(LogPath))
            return new(Found.Nothing);
        if (!WriteAheadLog.IsBroken(LogPath))
            return new(Found.Whole);
        var aside = Aside("-wal");
        PrivateFiles.Write(aside, File.ReadAllBytes(LogPath));
        _log($"{LogPath} is damaged: copied it to {aside}.");
        return new(Found.Damaged);
    }

    private Sight LookAtFile(SafeCopy? copy)
    {
        if (!HasContent(_path))
            return new(Found.Nothing);
        try
        {
            _connection = Open();
            var now = Read();
            return Fault(now, copy) is { } fault
                ? new(now.Changes <= copy?.Changes ? Found.Outdone : Found.Damaged, new InvalidDataException(fault))
                : new(Found.Whole);
        }
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged || e.SqliteErrorCode == raw.SQLITE_ERROR) // SQLITE_ERROR: the name of a table is damaged
        {
            return new(Found.Damaged, e);
        }
    }

    /// <summary>
    /// Returns a description of the damage; null if there is none. SQLite's own check doesn't cover the content of texts.
    /// </summary>
    private string? Fault(SafeCopy now, SafeCopy? copy)
    {
        if (Value<string>("PRAGMA integrity_check(1)") is not "ok" and var found)
            return found ?? "the integrity check returned nothing";
        if (now.Changes < copy?.Changes)
            return "older than its copy";
        // All pages must equal those of the copy, unless the log has written them since. If the log doesn't contain all
        // changes since the copy, only check for pages that were overwritten with zeros.
        const int Page = 4096;
        var (_, written, transactions) = WriteAheadLog.Read(LogPath);
        var tellsAll = copy?.Changes >= now.Changes - transactions;
        for (var at = 0; at < Math.Min(now.Image.Length, copy?.Image.Length ?? 0); at += Page)
        {
            var page = now.Image.AsSpan(at, Page);
            if ((tellsAll || !page.ContainsAnyExcept((byte)0)) && !written.Contains(at / Page + 1) && !page.SequenceEqual(copy!.Image.AsSpan(at, Page)))
                return "changed by another program";
        }
        return null;
    }

    /// <summary>Replaces the database with the copy, or with an empty one. Keeps the old files under another name.</summary>
    private void Replace(SafeCopy? copy)
    {
        Close();
        SetAside("", "-wal", "-shm");
        if (copy is null)
        {
            _connection = Open();
            return;
        }
        File.Move(FreshPath, _path, overwrite: true); // overwrites an empty file, which SetAside has skipped
        // Check the new file: if it was emptied meanwhile, it would look like a new player's database and overwrite the copy.
        if (LookAtFile(copy).Found != Found.Whole)
            throw new IOException($"{_path} was changed by another program during the repair.");
    }

    private void NoteLoss(DateTimeOffset? from)
    {
        Run(() => Task.FromResult(Note(new Restored(from, IsKept: true)))).GetAwaiter().GetResult();
        File.Delete(LossPath);
    }

    private SqliteConnection Open()
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = _path, Pooling = false, DefaultTimeout = 1 }.ToString());
        try
        {
            connection.Open();
            using var command = connection.CreateCommand();
            // Exclusive locking prevents a second server from opening the file. The cache (64 MB) holds the whole database except
            // for texts longer than a page, so damage to the file hardly matters while the game runs. Automatic checkpoints only
            // run at 40 MB: usually, each copy runs one, so that the log contains all changes since the last copy.
            command.CommandText = "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536; PRAGMA wal_autocheckpoint = 10000";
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

    private static bool HasContent(string path, long least = 1) => new FileInfo(path) is { Exists: true } file && file.Length >= least;

    /// <summary>Renames the files with these endings, to keep them for a manual recovery. Skips empty files.</summary>
    private void SetAside(params ReadOnlySpan<string> endings)
    {
        foreach (var ending in endings)
            if (HasContent(_path + ending))
            {
                var aside = Aside(ending);
                File.Move(_path + ending, aside, overwrite: true);
                _log($"Renamed {_path + ending} to {aside}.");
            }
    }

    /// <summary>Returns the new name of a file to keep. Contains its write time, so another attempt reuses the name.</summary>
    private string Aside(string ending) => $"{_path}.aside-{File.GetLastWriteTimeUtc(_path + ending):yyyyMMdd-HHmmss}{ending}";
}
