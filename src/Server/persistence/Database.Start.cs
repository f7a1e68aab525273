using System.Runtime.ExceptionServices;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>What the player has to know: the save was damaged, and an older state or none at all took its place.</summary>
/// <param name="From">When the state that holds was saved; null when it begins anew.</param>
/// <param name="IsKept">The files that could not be read lie beside the new ones.</param>
public sealed record Restored(DateTimeOffset? From, bool IsKept);

/// <summary>A start looks at all files before it replaces one; <see cref="FirstLook"/> says what follows.</summary>
public sealed partial class Database
{
    private string LogPath => _path + "-wal";

    private string CopyPath => _path + ".copy";

    /// <summary>There while the copy knows less than what was confirmed.</summary>
    private string BehindPath => CopyPath + ".behind";

    private string FreshPath => _path + ".fresh";

    /// <summary>What a repair costs, from before its first step until it stands in the database: the game may end between two.</summary>
    private string LossPath => _path + ".loss";

    /// <summary>What was lost, until the player has read it.</summary>
    public Restored? Restored => Query("SELECT since, is_kept FROM loss",
        static row => new Restored(row.IsDBNull(0) ? null : DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(0)), row.GetBoolean(1))).FirstOrDefault();

    /// <summary>Lies in the database, for the game may end before the player has read it. The first loss is the one he is told.</summary>
    internal int Note(Restored loss) => Execute("INSERT OR IGNORE INTO loss (id, since, is_kept) VALUES (1, $1, $2)", loss.From?.ToUnixTimeMilliseconds(), loss.IsKept);

    internal int ForgetLoss() => Execute("DELETE FROM loss");

    /// <summary>What one of the files is like, and why it can't be used.</summary>
    private readonly record struct Sight(Found Found, Exception? Why = null);

    private void Start()
    {
        try
        {
            var ofCopy = LookAtCopy(out var copy);
            var ofLog = Look(LookAtLog);
            // Opened, SQLite drops what it can't read of its log: not before this try can go on, whatever the file is like.
            var mayOpen = ofLog.Found != Found.Closed && (ofLog.Found, ofCopy.Found) != (Found.Damaged, Found.Closed);
            var ofFile = mayOpen ? Look(() => LookAtFile(copy)) : new(Found.Closed, ofLog.Why ?? ofCopy.Why);
            var (next, loss) = FirstLook.Decide(ofFile.Found, ofLog.Found, ofCopy.Found);
            if (next == Next.Stop)
                ExceptionDispatchInfo.Throw((ofFile.Found == Found.Closed ? ofFile : ofCopy).Why!);
            if (next == Next.TakeCopy && File.Exists(BehindPath))
                loss = Loss.LastMoments;
            CarryOut(next, loss, copy, ofFile.Why?.Message ?? (ofFile.Found == Found.Whole ? "its log is damaged" : "it is gone"));
            if (copy?.Changes == _changes)
                (_copy, _copied) = (copy, _changes); // and SQLite, which has just read every page to compare them, knows them by heart
            else
                CopyNow();
        }
        catch
        {
            Close(); // or the next try would find its own files locked
            throw;
        }
    }

    /// <summary>
    /// Goes back to the copy while the game runs. What was confirmed is counted, so nobody has to ask the log. When it fails
    /// half way, the database stays closed: the next call, the next copy or the end of the game tries again.
    /// </summary>
    private void Repair(string damage)
    {
        var ofCopy = _copy is null ? LookAtCopy(out _copy) : new(Found.Whole);
        var (next, loss) = FirstLook.Decide(IsCopied ? Found.Outdone : Found.Damaged, log: Found.Nothing, ofCopy.Found);
        if (next == Next.Stop)
            ExceptionDispatchInfo.Throw(ofCopy.Why!);
        CarryOut(next, loss, _copy, damage);
    }

    /// <summary>Does what <see cref="FirstLook"/> has decided.</summary>
    private void CarryOut(Next next, Loss loss, SafeCopy? copy, string why)
    {
        var from = next == Next.GoOn ? Saved() : copy?.Saved;
        // Written before anything is moved: without room for it, all stays as it is for another try.
        if (next == Next.TakeCopy)
            PrivateFiles.Write(FreshPath, copy!.Image);
        if (loss != Loss.None)
            PrivateFiles.Write(LossPath, $"{from?.ToUnixTimeMilliseconds()}");
        try
        {
            if (next != Next.GoOn)
                Replace(copy);
            if (next == Next.TakeCopy || loss != Loss.None)
                _log($"{_path}: {why}; {(from is null ? "the server begins anew" : $"the state of {from:u} holds")}.");
            if (loss != Loss.None)
                NoteLoss(from);
            else if (File.Exists(LossPath)) // left by a try that ended half way
                NoteLoss(long.TryParse(File.ReadAllText(LossPath), out var saved) ? DateTimeOffset.FromUnixTimeMilliseconds(saved) : null);
            _changes = Changes();
        }
        catch
        {
            Close(); // nobody may rely on half a repair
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

    /// <summary>SQLite drops what it can't read of its log, so a damaged one is kept aside first.</summary>
    private Sight LookAtLog()
    {
        if (!HasContent(LogPath))
            return new(Found.Nothing);
        if (!WriteAheadLog.IsBroken(LogPath))
            return new(Found.Whole);
        var aside = Aside("-wal");
        PrivateFiles.Write(aside, File.ReadAllBytes(LogPath));
        _log($"{LogPath} is damaged, and kept as {aside}.");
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
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged || e.SqliteErrorCode == raw.SQLITE_ERROR) // a table has lost its name
        {
            return new(Found.Damaged, e);
        }
    }

    /// <summary>Null when what SQLite reads can be trusted. Its own check doesn't look into texts.</summary>
    private string? Fault(SafeCopy now, SafeCopy? copy)
    {
        if (Value<string>("PRAGMA integrity_check(1)") is not "ok" and var found)
            return found ?? "no answer";
        if (now.Changes < copy?.Changes)
            return "older than its copy";
        // Apart from what the log has written since, both have the same bytes: anything else was not written by us. A log that somebody
        // has emptied doesn't tell, but none of our pages turns into zeros.
        const int Page = 4096;
        var (_, written, transactions) = WriteAheadLog.Read(LogPath);
        var tellsAll = copy?.Changes >= now.Changes - transactions;
        for (var at = 0; at < Math.Min(now.Image.Length, copy?.Image.Length ?? 0); at += Page)
        {
            var page = now.Image.AsSpan(at, Page);
            if ((tellsAll || !page.ContainsAnyExcept((byte)0)) && !written.Contains(at / Page + 1) && !page.SequenceEqual(copy!.Image.AsSpan(at, Page)))
                return "changed by others";
        }
        return null;
    }

    /// <summary>Puts the copy, or an empty database, in the place of what is there.</summary>
    private void Replace(SafeCopy? copy)
    {
        Close();
        SetAside("", "-wal", "-shm");
        if (copy is null)
        {
            _connection = Open();
            return;
        }
        File.Move(FreshPath, _path, overwrite: true); // an empty one may stand there
        // Somebody may have emptied it again. Then it would pass for a newcomer's, and get into the copy.
        if (LookAtFile(copy).Found != Found.Whole)
            throw new IOException($"{_path} was disturbed while it was mended.");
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
            // Exclusive: a second server on the same file is turned away instead of overwriting this one's work.
            // The cache (64 MB) holds any save: whatever happens to the file, SQLite knows it by heart, and reads only texts longer than
            // a page from there again. The log (40 MB at most) comes home with each copy, not between: it tells what is new since.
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

    /// <summary>Out of the way, for whoever wants to rescue it.</summary>
    private void SetAside(params ReadOnlySpan<string> endings)
    {
        foreach (var ending in endings)
            if (HasContent(_path + ending))
            {
                var aside = Aside(ending);
                File.Move(_path + ending, aside, overwrite: true);
                _log($"{_path + ending} is kept as {aside}.");
            }
    }

    /// <summary>Named by its last change, so that another try keeps the same file under the same name.</summary>
    private string Aside(string ending) => $"{_path}.aside-{File.GetLastWriteTimeUtc(_path + ending):yyyyMMdd-HHmmss}{ending}";
}
