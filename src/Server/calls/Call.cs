using Emberwatch.Server.Persistence;
using Grpc.Core;

namespace Emberwatch.Server.Calls;

/// <summary>Where a crash could strike while a call is served.</summary>
public enum CallStep
{
    /// <summary>It is this call's turn; nothing has changed.</summary>
    Begun,

    /// <summary>Everything is changed, nothing is committed.</summary>
    Changed,

    /// <summary>The reply is kept for a repeat, still uncommitted.</summary>
    Kept,

    /// <summary>It holds, but the client has not heard of it.</summary>
    Committed,
}

/// <summary>One call as the services see it: who calls, when, and the database with a transaction open.</summary>
/// <param name="Now">Unix milliseconds.</param>
public sealed record Call(Database Db, long User, long Now);

internal static class CallContext
{
    private static readonly object s_key = new();

    public static Call Call(this ServerCallContext context) => (Call)context.UserState[s_key];

    public static void Set(this ServerCallContext context, Call call) => context.UserState[s_key] = call;

    /// <summary>A header of the request, empty when it is absent.</summary>
    public static string Header(this ServerCallContext context, string key) => context.RequestHeaders.GetValue(key) ?? "";
}
