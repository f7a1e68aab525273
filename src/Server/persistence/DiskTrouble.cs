using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Persistence;

/// <summary>Kinds of disk errors, to tell the player what to do.</summary>
public enum DiskFault
{
    None,
    Full,

    /// <summary>The folder or a file in it can't be read or written.</summary>
    Closed,

    /// <summary>Another process has locked the database.</summary>
    InUse,
    Damaged,
}

public static class DiskTrouble
{
    private const int WindowsDiskFull = unchecked((int)0x80070070);
    private const int UnixDiskFull = 28;
    private const int UnreadableSector = 8458; // SQLITE_IOERR_CORRUPTFS

    public static DiskFault Of(Exception error) => error switch
    {
        SqliteException { SqliteExtendedErrorCode: UnreadableSector } => DiskFault.Damaged,
        SqliteException sqlite => sqlite.SqliteErrorCode switch
        {
            raw.SQLITE_FULL => DiskFault.Full,
            raw.SQLITE_READONLY or raw.SQLITE_IOERR or raw.SQLITE_CANTOPEN or raw.SQLITE_PERM => DiskFault.Closed,
            raw.SQLITE_BUSY or raw.SQLITE_LOCKED => DiskFault.InUse,
            raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB => DiskFault.Damaged,
            _ => DiskFault.None,
        },
        IOException { HResult: WindowsDiskFull or UnixDiskFull } => DiskFault.Full,
        IOException or UnauthorizedAccessException => DiskFault.Closed,
        _ => DiskFault.None,
    };
}
