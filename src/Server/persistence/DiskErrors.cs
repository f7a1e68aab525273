using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>Kinds of disk errors, to tell the player what to do.</summary>
public enum DiskError
{
    None,
    Full,

    /// <summary>The game can't read or write its data folder, or a file in it.</summary>
    Inaccessible,

    /// <summary>Another process has locked the database.</summary>
    InUse,
    Damaged,
}

public static class DiskErrors
{
    private const int WindowsDiskFullCode = unchecked((int)0x80070070);
    private const int UnixDiskFullCode = 28;
    private const int UnreadableSectorCode = 8458; // SQLITE_IOERR_CORRUPTFS

    public static DiskError Classify(Exception error) => error switch
    {
        SqliteException { SqliteExtendedErrorCode: UnreadableSectorCode } => DiskError.Damaged,
        SqliteException sqlite => sqlite.SqliteErrorCode switch
        {
            raw.SQLITE_FULL => DiskError.Full,
            raw.SQLITE_READONLY or raw.SQLITE_IOERR or raw.SQLITE_CANTOPEN or raw.SQLITE_PERM => DiskError.Inaccessible,
            raw.SQLITE_BUSY or raw.SQLITE_LOCKED => DiskError.InUse,
            raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB => DiskError.Damaged,
            _ => DiskError.None,
        },
        IOException { HResult: WindowsDiskFullCode or UnixDiskFullCode } => DiskError.Full,
        IOException or UnauthorizedAccessException => DiskError.Inaccessible,
        _ => DiskError.None,
    };
}
