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
internal sealed class CallInterceptor(Database db, ServerOptions options) : Interceptor
{
    private const int MaxStoredResponses = 100;

    public override async Task<TResponse> UnaryServerHandler<TRequest, TResponse>(
        TRequest request, ServerCallContext context, UnaryServerMethod<TRequest, TResponse> continuation)
    {
        var headers = context.GetHttpContext().Response.Headers;
        headers["x-server-time"] = options.Clock.GetUtcNow().ToUnixTimeMilliseconds().ToString(CultureInfo.InvariantCulture);
        headers["x-cached"] = "false";
        try
        {
            CheckAccess(context);
            return await (MethodRules.UsesDatabase(context.Method) ? RunInTransaction(request, context, continuation, headers) : continuation(request, context));
        }
        catch (Exception e) when (e is not (RpcException or OperationCanceledException))
        {
            var error = e as CallException ?? ToCallException(context.Method, e);
            headers["x-error-code"] = ((int)error.Code).ToString(CultureInfo.InvariantCulture);
            if (error.Action is not null)
                headers["x-error-action"] = error.Action;
            headers["x-error-message-bin"] = Convert.ToBase64String(Encoding.UTF8.GetBytes(error.GetMessage(context.GetHeader("accept-language"))));
            throw new RpcException(new Status(StatusCode.FailedPrecondition, error.Code.ToString()));
        }
    }

    private async Task<TResponse> RunInTransaction<TRequest, TResponse>(
        TRequest request, ServerCallContext context, UnaryServerMethod<TRequest, TResponse> continuation, IHeaderDictionary headers)
        where TRequest : class where TResponse : class
    {
        var response = await db.Transaction(async () =>
        {
            var now = options.Clock.GetUtcNow().ToUnixTimeMilliseconds();
            var user = MethodRules.NeedsToken(context.Method) ? Authenticate(context, now) : 0;
            context.Set(new Call(db, user, now));
            options.OnCallStep?.Invoke(context.Method, CallStep.Started);

            var id = MethodRules.StoresResponse(context.Method) ? context.GetHeader("x-app-request-id") : "";
            var hash = id.Length > 0 ? SHA256.HashData(((IMessage)request).ToByteArray()) : [];
            if (id.Length > 0 && FindStoredResponse(user, context.Method, id, hash) is { } storedBytes)
            {
                headers["x-cached"] = "true";
                var storedResponse = Activator.CreateInstance<TResponse>();
                ((IMessage)storedResponse).MergeFrom(storedBytes);
                return storedResponse;
            }

            var response = await continuation(request, context);
            options.OnCallStep?.Invoke(context.Method, CallStep.Executed);
            if (id.Length > 0)
                StoreResponse(user, context.Method, id, hash, (IMessage)response);
            options.OnCallStep?.Invoke(context.Method, CallStep.ResponseStored);
            return response;
        }, context.CancellationToken);
        options.OnCallStep?.Invoke(context.Method, CallStep.Committed);
        return response;
    }

    private byte[]? FindStoredResponse(long user, string method, string id, byte[] hash) => db.Value<byte[]>(
        "SELECT reply FROM replies WHERE user = $1 AND method = $2 AND request_id = $3 AND request_hash = $4", user, method, id, hash);

    private void StoreResponse(long user, string method, string id, byte[] hash, IMessage reply)
    {
        db.Execute("INSERT OR REPLACE INTO replies (user, method, request_id, request_hash, reply) VALUES ($1, $2, $3, $4, $5)",
            user, method, id, hash, reply.ToByteArray());
        db.Execute("DELETE FROM replies WHERE user = $1 AND id <= (SELECT id FROM replies WHERE user = $1 ORDER BY id DESC LIMIT 1 OFFSET $2)",
            user, MaxStoredResponses);
    }

    private long Authenticate(ServerCallContext context, long now)
    {
        var token = context.GetHeader("x-auth-token");
        var (user, deleted) = token.Length > 0 ? Tokens.FindUser(db, token, TokenKind.Auth, now) : default;
        if (user == 0)
            throw new CallException(ErrorCode.Unauthenticated, CallException.TitleAction);
        // A deleted user can still call Auth/Delete, so that a retried deletion succeeds.
        if (deleted && context.Method != "/api.Auth/Delete")
            throw new CallException(ErrorCode.UserDeleted, CallException.TitleAction);
        return user;
    }

    private void CheckAccess(ServerCallContext context)
    {
        // Other programs on this machine can connect, too. The pass phrase
        // doesn't keep them out, because empty messages aren't encrypted.
        if (options.LaunchToken.Length > 0 && !CryptographicOperations.FixedTimeEquals(
            Encoding.UTF8.GetBytes(context.GetHeader(GameServer.LaunchTokenHeader)), Encoding.UTF8.GetBytes(options.LaunchToken)))
            throw new RpcException(new Status(StatusCode.PermissionDenied, "The launch token is missing or invalid."));
        if (options.FindSimulatedCallError?.Invoke(context.Method) is { } error)
            throw error;
        if (options.InMaintenance && !MethodRules.IsAllowedInMaintenance(context.Method))
            throw new CallException(ErrorCode.InMaintenance, CallException.TitleAction);
        if (options.MinAppVersion is { } minVersion && !MethodRules.AllowsOutdatedApps(context.Method)
            && (!Version.TryParse(context.GetHeader("x-app-version"), out var app) || app < minVersion))
            throw new CallException(ErrorCode.OutdatedApp, CallException.AppStoreAction);
    }

    /// <summary>
    /// Logs an unexpected exception and converts it to an error for the
    /// client. Most disk errors are temporary, so the client can retry.
    /// </summary>
    private CallException ToCallException(string method, Exception error)
    {
        options.Log($"{method}: {error}");
        return DiskErrors.Classify(error) switch
        {
            DiskError.Full => CreateError(CallException.RetryAction, "ui_popup_error_disk_full"),
            DiskError.Inaccessible => CreateError(CallException.RetryAction, "server_DiskRefuses"),
            // The next call restores the database from its backup. Return to the title screen, so that the game loads the
            // restored data.
            DiskError.Damaged => CreateError(CallException.TitleAction, "server_Damaged"),
            _ => CreateError(error is SqliteException ? CallException.RetryAction : CallException.TitleAction, null),
        };

        static CallException CreateError(string action, string? messageKey) => new(ErrorCode.InternalServerError, action) { MessageKey = messageKey };
    }
}
