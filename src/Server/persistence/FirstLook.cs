using static Emberwatch.Server.Persistence.Found;
using static Emberwatch.Server.Persistence.Loss;
using static Emberwatch.Server.Persistence.Next;

namespace Emberwatch.Server.Persistence;

/// <summary>State of the database file, its log or its copy at startup.</summary>
internal enum Found
{
    /// <summary>Missing or empty.</summary>
    Nothing,
    Whole,

    /// <summary>Database file only: damaged, but the copy contains all changes of file and log.</summary>
    Outdone,
    Damaged,

    /// <summary>Copy only: some of its rows can't be read.</summary>
    Torn,

    /// <summary>Exists, but can't be opened now: the permission is missing, or another program has locked it.</summary>
    Closed,
}

internal enum Next
{
    GoOn,
    TakeCopy,
    BeginAnew,

    /// <summary>Stop with an error. The player can fix the cause and try again.</summary>
    Stop,
}

internal enum Loss
{
    None,
    LastMoments,
    Everything,
}

/// <summary>
/// Decides at startup whether to use the database file, restore the copy or start with an empty database. A file that can't be
/// opened is never treated as missing.
/// </summary>
internal static class FirstLook
{
    public static (Next Next, Loss Loss) Decide(Found database, Found log, Found copy) => (database, log, copy) switch
    {
        (Closed, _, _) or (_, Closed, _) => (Stop, None),
        (Whole, Damaged, _) => (GoOn, LastMoments),
        (Whole, _, _) => (GoOn, None),
        (_, _, Closed) => (Stop, None), // don't continue without the copy: it may contain the whole save
        (Nothing, Nothing, Whole) or (Outdone, Nothing or Whole, Whole) => (TakeCopy, None),
        (_, _, Whole or Torn) => (TakeCopy, LastMoments), // changes since the copy may be lost
        (Nothing, Nothing, Nothing) => (BeginAnew, None), // a new player; otherwise, the login reports the loss
        _ => (BeginAnew, Everything),
    };
}
