using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Qel.Network;

namespace Qel.Common.Network;

/// <remarks>
/// Every remote method has a form that takes a finished request, and one that builds it from its fields. Neither is async:
/// a missing text is refused at the call itself, before it stands in line.
/// </remarks>
public sealed partial class Api
{
    /// <summary>What a remote method asks of a call. Only <see cref="Cache"/> changes what is sent.</summary>
    [Flags]
    private enum Needs
    {
        None = 0,
        Token = 1,
        Master = 2,

        /// <summary>A request id, by which the server knows a repeat and answers as before.</summary>
        Cache = 4,
    }

    private static Empty EmptyRequest => Instance._emptyRequest;

    private static Task<IApiRequest<TReq, TRes>> Call<TReq, TRes>(
        TReq request, AsyncUnaryCallFunc<TReq, TRes> method, string serviceName, string logName, Needs needs,
        CancellationToken ct, ApiCallOption? callOption, IApiErrorHandler? errorHandler, string? requestId = null)
        where TReq : class, IMessage where TRes : class, IMessage, new()
    {
        var apiRequest = new ApiRequest<TReq, TRes>
        {
            Request = request,
            RequestId = requestId,
            RequiredGameAuthToken = needs.HasFlag(Needs.Token),
            RequiredMasterVersion = needs.HasFlag(Needs.Master),
            EnableResponseCache = needs.HasFlag(Needs.Cache),
        };
        return Instance.ExecuteAsync(apiRequest, method, serviceName, logName, ct, callOption, errorHandler);
    }
}
