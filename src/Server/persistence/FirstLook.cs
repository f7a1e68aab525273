using static Emberwatch.Server.Persistence.Found;
using static Emberwatch.Server.Persistence.Loss;
using static Emberwatch.Server.Persistence.Next;

namespace Emberwatch.Server.Persistence;

/// <summary>What a start finds of the database, of its log or of its copy.</summary>
internal enum Found
{
    /// <summary>Missing or empty.</summary>
    Nothing,
    Whole,

    /// <summary>Of the database: not to be trusted, but the copy knows all that it knew together with its log.</summary>
    Outdone,
    Damaged,

    /// <summary>Of the copy: a part of it could not be read.</summary>
    Torn,

    /// <summary>There, but not to be had just now: the right to it is missing, or another program holds it.</summary>
    Closed,
}

internal enum Next
{
    GoOn,
    TakeCopy,
    BeginAnew,

    /// <summary>The player can mend it, and tries again.</summary>
    Stop,
}

internal enum Loss
{
    None,
    LastMoments,
    Everything,
}

/// <summary>
/// How a start goes on from what it finds. What can't be read just now is never taken for gone. Whatever is replaced is
/// kept aside.
/// </summary>
internal static class FirstLook
{
    public static (Next Next, Loss Loss) Decide(Found database, Found log, Found copy) => (database, log, copy) switch
    {
        (Closed, _, _) or (_, Closed, _) => (Stop, None),
        (Whole, Damaged, _) => (GoOn, LastMoments),
        (Whole, _, _) => (GoOn, None),
        (_, _, Closed) => (Stop, None), // it may hold everything
        (Nothing, Nothing, Whole) or (Outdone, Nothing or Whole, Whole) => (TakeCopy, None),
        (_, _, Whole or Torn) => (TakeCopy, LastMoments), // the log held more, or nobody can tell
        (Nothing, Nothing, Nothing) => (BeginAnew, None), // a newcomer; anybody else is told when he logs in
        _ => (BeginAnew, Everything),
    };
}
