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

    /// <param name="seen">Damage that showed while the game ran. What was confirmed by then is counted, so nobody has to ask the log.</param>
    private void OpenWhole(Exception? seen = null)
    {
        try
        {
            var copy = _copy;
            var (ofCopy, whyNoCopy) = copy is null ? Look(() => (SafeCopy.Read(CopyPath, out copy), null)) : (Found.Whole, null);
            var (ofLog, whyNoLog) = seen is null ? Look(LookAtLog) : (Found.Nothing, null);
            // Opened, SQLite drops what it can't read of its log: not before this try can go on, whatever the file is like.
            var isTooEarly = ofLog == Found.Closed || (ofLog == Found.Damaged && ofCopy == Found.Closed);
            var (ofFile, why) = seen is not null ? (copy?.Changes == _changes ? Found.Outdone : Found.Damaged, seen)
                : isTooEarly ? (Found.Closed, whyNoLog ?? whyNoCopy)
                : Look(() => LookAtFile(copy));
            var (next, loss) = FirstLook.Decide(ofFile, ofLog, ofCopy);
            if (next == Next.Stop)
                ExceptionDispatchInfo.Throw(ofFile == Found.Closed ? why! : whyNoLog ?? whyNoCopy!);
            if (next == Next.TakeCopy && seen is null && File.Exists(BehindPath))
                loss = Loss.LastMoments;
            DateTimeOffset? from = next switch { Next.GoOn => Saved(), Next.TakeCopy => copy!.Saved, _ => null };
            // Written before anything is moved: without room for it, all stays as it is for another try.
            if (next == Next.TakeCopy)
                PrivateFiles.Write(FreshPath, copy!.Image);
            if (loss != Loss.None)
                PrivateFiles.Write(LossPath, $"{from?.ToUnixTimeMilliseconds()}");
            if (next != Next.GoOn)
                Replace(hasCopy: next == Next.TakeCopy);
            if (next == Next.TakeCopy || loss != Loss.None)
                _log($"{_path}: {why?.Message ?? (ofFile == Found.Whole ? "its log is damaged" : "it is gone")}; {(from is null ? "the server begins anew" : $"the state of {from:u} holds")}.");
            if (File.Exists(LossPath))
                NoteLoss();
            _changes = Changes();
            if (copy?.Changes == _changes)
                _copy = Now(); // and SQLite knows every page by heart
            else
                CopyNow();
        }
        catch when (seen is null)
        {
            Close(); // or the next try would find its own files locked
            throw;
        }
    }

    private static (Found, Exception? Why) Look(Func<(Found, Exception?)> at)
    {
        try
        {
            return at();
        }
        catch (Exception e) when (DiskTrouble.Of(e) is not (DiskFault.None or DiskFault.Damaged))
        {
            return (Found.Closed, e);
        }
    }

    /// <summary>SQLite drops what it can't read of its log, so a damaged one is kept aside first.</summary>
    private (Found, Exception?) LookAtLog()
    {
        if (!HasContent(LogPath))
            return (Found.Nothing, null);
        if (!WriteAheadLog.IsBroken(LogPath))
            return (Found.Whole, null);
        var aside = Aside("-wal");
        PrivateFiles.Write(aside, File.ReadAllBytes(LogPath));
        _log($"{LogPath} is damaged, and kept as {aside}.");
        return (Found.Damaged, null);
    }

    private (Found, Exception?) LookAtFile(SafeCopy? copy)
    {
        if (!HasContent(_path))
            return (Found.Nothing, null);
        try
        {
            _connection = Open();
            var changes = Changes();
            return Fault(copy, changes) is { } fault
                ? (changes <= copy?.Changes ? Found.Outdone : Found.Damaged, new InvalidDataException(fault))
                : (Found.Whole, null);
        }
        catch (SqliteException e) when (DiskTrouble.Of(e) == DiskFault.Damaged || e.SqliteErrorCode == raw.SQLITE_ERROR) // a table has lost its name
        {
            return (Found.Damaged, e);
        }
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

    /// <summary>Puts the copy, or an empty database, in the place of what is there.</summary>
    private void Replace(bool hasCopy)
    {
        Close();
        SetAside("", "-wal", "-shm");
        if (hasCopy)
            File.Move(FreshPath, _path, overwrite: true); // an empty one may stand there
        _connection = Open();
    }

    private void NoteLoss()
    {
        DateTimeOffset? from = long.TryParse(File.ReadAllText(LossPath), out var saved) ? DateTimeOffset.FromUnixTimeMilliseconds(saved) : null;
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
