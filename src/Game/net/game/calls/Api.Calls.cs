using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Qel.Network;

namespace Qel.Common.Network;

/// <remarks>
/// Each remote call has an overload that takes the request, and one that builds it from its fields. They aren't async, so
/// that a null argument throws immediately and not after waiting in the queue.
/// </remarks>
public sealed partial class Api
{
    /// <summary>Requirements of a remote call. Only <see cref="Cache"/> changes how the call is sent.</summary>
    [Flags]
    private enum Requirements
    {
        None = 0,
        Token = 1,
        Master = 2,

        /// <summary>
        /// Sends a request id, by which the server recognizes a retry: it returns its cached response instead of executing the
        /// call twice.
        /// </summary>
        Cache = 4,
    }

    private static Empty EmptyRequest => Instance._emptyRequest;

    private static Task<IApiRequest<TReq, TRes>> Call<TReq, TRes>(
        TReq request, AsyncUnaryCallFunc<TReq, TRes> method, string serviceName, string logName, Requirements requirements,
        CancellationToken ct, ApiCallOption? callOption, IApiErrorHandler? errorHandler, string? requestId = null)
        where TReq : class, IMessage where TRes : class, IMessage, new()
    {
        var apiRequest = new ApiRequest<TReq, TRes>
        {
            Request = request,
            RequestId = requestId,
            RequiredGameAuthToken = requirements.HasFlag(Requirements.Token),
            RequiredMasterVersion = requirements.HasFlag(Requirements.Master),
            EnableResponseCache = requirements.HasFlag(Requirements.Cache),
        };
        return Instance.ExecuteAsync(apiRequest, method, serviceName, logName, ct, callOption, errorHandler);
    }
}
