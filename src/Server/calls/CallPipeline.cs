using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Persistence;
using Google.Protobuf;
using Grpc.Core;
using Grpc.Core.Interceptors;
using Microsoft.AspNetCore.Http;
using Microsoft.Data.Sqlite;
using Qels.Common.Proto;

namespace Emberwatch.Server.Calls;

/// <summary>
/// Interceptor for all calls. Runs one call at a time, authenticates the caller, answers retries with the stored response, and
/// commits a call's changes and response in one transaction.
/// </summary>
internal sealed class CallPipeline(Database db, ServerOptions options) : Interceptor
{
    private const int KeptReplies = 100;

    public override async Task<TResponse> UnaryServerHandler<TRequest, TResponse>(
        TRequest request, ServerCallContext context, UnaryServerMethod<TRequest, TResponse> continuation)
    {
        var headers = context.GetHttpContext().Response.Headers;
        headers["x-server-time"] = options.Clock.GetUtcNow().ToUnixTimeMilliseconds().ToString(CultureInfo.InvariantCulture);
        headers["x-cached"] = "false";
        try
        {
            TurnAway(context);
            return await (MethodRules.UsesDatabase(context.Method) ? Serve(request, context, continuation, headers) : continuation(request, context));
        }
        catch (Exception e) when (e is not (RpcException or OperationCanceledException))
        {
            var refusal = e as Refusal ?? Trouble(context.Method, e);
            headers["x-error-code"] = ((int)refusal.Code).ToString(CultureInfo.InvariantCulture);
            if (refusal.Action is not null)
                headers["x-error-action"] = refusal.Action;
            headers["x-error-message-bin"] = Convert.ToBase64String(Encoding.UTF8.GetBytes(refusal.TextIn(Language(context))));
            throw new RpcException(new Status(StatusCode.FailedPrecondition, refusal.Code.ToString()));
        }
    }

    /// <summary>Returns the language selected in the game, or else the system language.</summary>
    private static string Language(ServerCallContext context) => context.Header("accept-language") switch
    {
        "" => context.Header("x-system-language"),
        "ko" => "kr",
        "ja-JP" => "jp",
        "zh-TW" => "tw",
        var chosen => chosen,
    };

    private async Task<TResponse> Serve<TRequest, TResponse>(
        TRequest request, ServerCallContext context, UnaryServerMethod<TRequest, TResponse> continuation, IHeaderDictionary headers)
        where TRequest : class where TResponse : class
    {
        var response = await db.Transaction(async () =>
        {
            var now = options.Clock.GetUtcNow().ToUnixTimeMilliseconds();
            var user = MethodRules.NeedsToken(context.Method) ? Sender(context, now) : 0;
            context.Set(new Call(db, user, now));
            options.AtStep?.Invoke(context.Method, CallStep.Begun);

            var id = MethodRules.KeepsReply(context.Method) ? context.Header("x-app-request-id") : "";
            var hash = id.Length > 0 ? SHA256.HashData(((IMessage)request).ToByteArray()) : [];
            if (id.Length > 0 && Kept(user, context.Method, id, hash) is { } kept)
            {
                headers["x-cached"] = "true";
                var again = Activator.CreateInstance<TResponse>();
                ((IMessage)again).MergeFrom(kept);
                return again;
            }

            var response = await continuation(request, context);
            options.AtStep?.Invoke(context.Method, CallStep.Changed);
            if (id.Length > 0)
                Keep(user, context.Method, id, hash, (IMessage)response);
            options.AtStep?.Invoke(context.Method, CallStep.Kept);
            return response;
        }, context.CancellationToken);
        options.AtStep?.Invoke(context.Method, CallStep.Committed);
        return response;
    }

    private byte[]? Kept(long user, string method, string id, byte[] hash) => db.Value<byte[]>(
        "SELECT reply FROM replies WHERE user = $1 AND method = $2 AND request_id = $3 AND request_hash = $4", user, method, id, hash);

    private void Keep(long user, string method, string id, byte[] hash, IMessage reply)
    {
        db.Execute("INSERT OR REPLACE INTO replies (user, method, request_id, request_hash, reply) VALUES ($1, $2, $3, $4, $5)",
            user, method, id, hash, reply.ToByteArray());
        db.Execute("DELETE FROM replies WHERE user = $1 AND id <= (SELECT id FROM replies WHERE user = $1 ORDER BY id DESC LIMIT 1 OFFSET $2)",
            user, KeptReplies);
    }

    private long Sender(ServerCallContext context, long now)
    {
        var token = context.Header("x-auth-token");
        var (user, deleted) = token.Length > 0 ? Tokens.Find(db, token, TokenKind.Auth, now) : default;
        if (user == 0)
            throw new Refusal(ErrorCode.Unauthenticated, Refusal.Title);
        // Deleting an account can be retried, so it must also succeed for a deleted user.
        if (deleted && context.Method != "/api.Auth/Delete")
            throw new Refusal(ErrorCode.UserDeleted, Refusal.Title);
        return user;
    }

    private void TurnAway(ServerCallContext context)
    {
        // Check the launch token: other programs on this machine can
        // connect, too, and empty messages pass without the pass phrase.
        if (options.DoorWord.Length > 0 && !CryptographicOperations.FixedTimeEquals(
            Encoding.UTF8.GetBytes(context.Header(GameServer.DoorHeader)), Encoding.UTF8.GetBytes(options.DoorWord)))
            throw new RpcException(new Status(StatusCode.PermissionDenied, "This server's door word is another one."));
        if (options.Refuse?.Invoke(context.Method) is { } refusal)
            throw refusal;
        if (options.InMaintenance && !MethodRules.ServedInMaintenance(context.Method))
            throw new Refusal(ErrorCode.InMaintenance, Refusal.Title);
        if (options.OldestApp is { } oldest && !MethodRules.ServesAnyApp(context.Method)
            && (!Version.TryParse(context.Header("x-app-version"), out var app) || app < oldest))
            throw new Refusal(ErrorCode.OutdatedApp, Refusal.Store);
    }

    /// <summary>
    /// Logs an unexpected exception and converts it to an error for the
    /// client. Most disk errors are temporary, so the client can retry.
    /// </summary>
    private Refusal Trouble(string method, Exception error)
    {
        options.Log($"{method}: {error}");
        return DiskTrouble.Of(error) switch
        {
            DiskFault.Full => Refuse(Refusal.Retry, "DiskFull"),
            DiskFault.Closed => Refuse(Refusal.Retry, "DiskRefuses"),
            // The database is already restored to its last intact state. The client loads that state at the next login.
            DiskFault.Damaged => Refuse(Refusal.Title, "Damaged"),
            _ => Refuse(error is SqliteException ? Refusal.Retry : Refusal.Title, null),
        };

        static Refusal Refuse(string action, string? about) => new(ErrorCode.InternalServerError, action) { About = about };
    }
}
