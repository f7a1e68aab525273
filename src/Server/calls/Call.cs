using Emberwatch.Server.Persistence;
using Grpc.Core;

namespace Emberwatch.Server.Calls;

/// <summary>Steps of a call at which tests can simulate a crash.</summary>
public enum CallStep
{
    /// <summary>The transaction has started, but the service hasn't run yet.</summary>
    Started,

    /// <summary>The service has made its changes, but the transaction isn't committed yet.</summary>
    Executed,

    /// <summary>The response is stored for retries, but the transaction isn't committed yet.</summary>
    ResponseStored,

    /// <summary>The transaction is committed, but the client hasn't received the response.</summary>
    Committed,
}

/// <summary>Context of a call: the database with an open transaction, the calling user and the time.</summary>
/// <param name="Now">Unix milliseconds.</param>
public sealed record Call(Database Db, long User, long Now);

internal static class ServerCallContextExtensions
{
    private static readonly object s_callKey = new();

    public static Call GetCall(this ServerCallContext context) => (Call)context.UserState[s_callKey];

    public static void Set(this ServerCallContext context, Call call) => context.UserState[s_callKey] = call;

    /// <summary>Returns a request header; empty if missing.</summary>
    public static string GetHeader(this ServerCallContext context, string key) => context.RequestHeaders.GetValue(key) ?? "";
}
