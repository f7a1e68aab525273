using System.Diagnostics;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>A data loss to report to the player: the database was damaged or missing.</summary>
/// <param name="BackupTime">Time of the last change in the restored backup; null if there was no intact backup.</param>
/// <param name="IsQuarantined">Whether the damaged files were kept.</param>
public sealed record DataLoss(DateTimeOffset? BackupTime, bool IsQuarantined);

/// <summary>
/// Backup and restore. After changes, but at most every few seconds, the database is checked and backed up. If it is damaged,
/// it is restored the next time it is opened.
/// </summary>
public sealed partial class Database
{
    private static readonly TimeSpan s_backupInterval = TimeSpan.FromSeconds(5);

    private readonly Stopwatch _timeSinceBackup = Stopwatch.StartNew();

    private string BackupPath => _path + ".copy";

    /// <summary>Returns the data loss that hasn't been reported to the player yet; null if there is none.</summary>
    public DataLoss? FindDataLoss() => Query(
        "SELECT since & 0x7FFFFFFFFFF, is_kept FROM loss", // the mask turns a damaged time into a valid one
        static row => new DataLoss(row.IsDBNull(0) ? null : DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(0)), row.GetBoolean(1))).FirstOrDefault();

    /// <summary>Records a data loss to report to the player. Does nothing if an earlier one hasn't been reported yet.</summary>
    /// <param name="backupTime">In Unix milliseconds.</param>
    internal int RecordDataLoss(long? backupTime, bool isQuarantined) =>
        Execute("INSERT OR IGNORE INTO loss (id, since, is_kept) VALUES (1, $1, $2)", backupTime, isQuarantined);

    internal int ClearDataLoss() => Execute("DELETE FROM loss");

    /// <summary>Replaces the backup with the current state. Throws if the database is damaged.</summary>
    private void CreateBackup()
    {
        if (!IsOpen)
            return;
        _timeSinceBackup.Restart();
        var newPath = BackupPath + PrivateFiles.TempExtension;
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
            CheckIntegrity();
            PrivateFiles.CreateFolder(Path.GetDirectoryName(_path)!); // the folder may have been deleted while the game runs
            File.Delete(newPath);
            Execute("VACUUM INTO $1", newPath);
            File.Move(newPath, BackupPath, overwrite: true);
        }
        catch (Exception e) when (DiskErrors.Classify(e) is DiskError.Full or DiskError.Inaccessible or DiskError.InUse)
        {
            _log($"{BackupPath} could not be updated: {e.Message}");
            if (DiskErrors.Classify(e) == DiskError.Full)
                File.Delete(newPath); // delete the unfinished backup, which may take up the last free disk space
        }
    }

    /// <summary>
    /// Replaces the database if it is damaged, missing or older than its backup. Throws if a file can't be read at the moment,
    /// for example because another program has locked it: the file may be intact, so the player should retry.
    /// </summary>
    private void RestoreIfNeeded()
    {
        var changes = ReadChangeCount(_path);
        var backupChanges = 0L;
        try
        {
            backupChanges = ReadChangeCount(BackupPath);
        }
        catch (SqliteException) when (changes > 0)
        {
            // The backup can't be read at the moment, but isn't needed: the database is intact.
        }
        if (backupChanges > changes)
            ReplaceDatabase(useBackup: true);
        else if (changes == 0 && (HasContent(_path) || HasContent(BackupPath))) // neither file exists at the first start
            ReplaceDatabase(useBackup: false);
    }

    /// <summary>Replaces the database with its backup or with an empty one. Keeps the damaged files under another name.</summary>
    private void ReplaceDatabase(bool useBackup)
    {
        // Complete the new file before renaming any other file: if the disk is full, nothing has changed for the next attempt.
        var newPath = _path + PrivateFiles.TempExtension;
        File.Delete(newPath);
        if (useBackup)
            File.Copy(BackupPath, newPath);
        Connect(newPath);
        Execute("PRAGMA journal_mode = OFF"); // an interrupted restore starts over, so it needs no rollback
        Execute(Schema.Create);
        RecordDataLoss(useBackup ? Value<long>("SELECT saved FROM state") : null, isQuarantined: true);
        Close();

        // Rename the write-ahead log first, or SQLite would apply it to the new database. Put the new database in place last: if the
        // process is killed before that, the next start repeats the replacement.
        var quarantinePath = $"{_path}.damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss}";
        ReadOnlySpan<string> suffixes = useBackup ? ["-wal", ""] : ["-wal", ".copy", ""];
        foreach (var suffix in suffixes)
            if (HasContent(_path + suffix))
                File.Move(_path + suffix, quarantinePath + suffix, overwrite: true);
        File.Move(newPath, _path, overwrite: true);
        _log($"{_path} was damaged or missing: replaced it with {(useBackup ? "its backup" : "an empty database")}. Any damaged files were renamed to {quarantinePath}.");
    }

    /// <summary>Returns the number of changes that a database has recorded; 0 if it is damaged or missing.</summary>
    private long ReadChangeCount(string path)
    {
        if (!HasContent(path))
            return 0;
        try
        {
            Connect(path);
            CheckIntegrity();
            return Value<long>("SELECT changes FROM state");
        }
        catch (SqliteException e) when (DiskErrors.Classify(e) == DiskError.Damaged || e.SqliteErrorCode == raw.SQLITE_ERROR)
        {
            // Treat SQLITE_ERROR as damage: a table or column wasn't found, because its name in the file is corrupted.
            _log($"{path} is damaged: {e.Message}");
            return 0;
        }
        finally
        {
            Close();
        }
    }

    /// <summary>Throws if the open database is damaged.</summary>
    private void CheckIntegrity()
    {
        if (Value<string>("PRAGMA integrity_check(1)") is not "ok" and var problem)
            throw new SqliteException(problem, raw.SQLITE_CORRUPT);
        // The integrity check ignores the content of text columns. Damaged documents contain NUL characters or invalid JSON.
        if (Value<long>("SELECT count(*) FROM slots WHERE instr(data, char(0)) OR data GLOB '[[{]*' AND NOT json_valid(data)") > 0)
            throw new SqliteException("A document is damaged.", raw.SQLITE_CORRUPT);
    }

    private static bool HasContent(string path) => new FileInfo(path) is { Exists: true, Length: > 0 };
}
