using System.Diagnostics;
using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

/// <summary>Starts one attempt of a gRPC call.</summary>
public delegate AsyncUnaryCall<TRes> AsyncUnaryCallFunc<in TReq, TRes>(TReq request, Metadata header, DateTime? deadline, CancellationToken ct);

public abstract partial class ApiBase<T>
{
    private const string UnavailableStatus = nameof(StatusCode.Unavailable);

    // Deadline of each attempt of a call, in seconds.
    private readonly double _timeout = 10.0;

    protected virtual int MaxAutoRetryCount => 3;

    /// <summary>Seconds to wait before an automatic retry.</summary>
    protected virtual float AutoRetryInterval => 2;

    /// <summary>Runs a call until it succeeds or finally fails, including retries and error dialogs.</summary>
    /// <exception cref="ApiAbortException">The error handler aborted the call or requested too many retries.</exception>
    protected virtual async Task<IApiRequest<TReq, TRes>> ExecuteAsync<TReq, TRes>(
        ApiRequest<TReq, TRes> apiRequest, AsyncUnaryCallFunc<TReq, TRes> asyncUnaryCallFunc, string serviceName, string methodName,
        CancellationToken ct, ApiCallOption? callOption, IApiErrorHandler? errorHandler)
        where TReq : class, IMessage where TRes : class, IMessage, new()
    {
        var apiName = $"{serviceName}:{methodName}";
        ApiStartLog(apiName);
        callOption ??= defaultCallOption;
        var sessionCt = _sessionCancellation.Token;
        var handler = callOption.DisableApiErrorHandler ? null : errorHandler ?? _defaultHandler;
        // Copy the event handlers, so that handlers added or removed during the call don't affect it.
        var willExecuteHandler = callOption.DisableOnWillExecute ? null : onWillExecute;
        var didCompleteHandler = callOption.DisableOnDidCompplete ? null : onDidComplete;
        var startApiHandler = callOption.DisableOnStartApi ? null : onStartApi;
        var endApiHandler = callOption.DisableOnEndApi ? null : onEndApi;
        try
        {
            willExecuteHandler?.Invoke();
            ct.ThrowIfCancellationRequested();
            // Built once: all attempts have the same request id, by which the server recognizes a retry.
            var header = CreateHeader(apiRequest, serviceName, methodName);
            int retryCount = 0, autoRetryCount = 0;
            var stopwatch = new Stopwatch();
            while (true)
            {
                ThrowIfSessionEnded(sessionCt);
                TRes? response;
                Metadata? responseHeader;
                IApiError? error;
                startApiHandler?.Invoke();
                stopwatch.Restart();
                try
                {
                    (response, responseHeader, error) = await ExecuteApiAsync(asyncUnaryCallFunc, apiRequest.Request, header, ct);
                }
                finally
                {
                    stopwatch.Stop();
                    endApiHandler?.Invoke();
                }
                if (error is null)
                {
                    apiRequest.Response = response;
                    ApiSuccessLog(apiName, apiRequest.Request, header, response!, responseHeader, stopwatch.ElapsedMilliseconds);
                    onSuccess?.Invoke((apiRequest.Request, response!, GetServerTime(responseHeader)));
                    return apiRequest;
                }

                apiRequest.Error = error;
                ThrowIfSessionEnded(sessionCt);
                ApiErrorLog(apiName, apiRequest.Request, error, header);
                if (await AutoRetryErrorHandlerAsync(error, autoRetryCount, ct))
                {
                    LogInfo("AUTO RETRY " + apiName);
                    autoRetryCount++;
                    continue;
                }
                if (handler is null)
                    return apiRequest;
                switch (await handler.ExecuteAsync(error, retryCount, ct))
                {
                    case ErrorHandlerResult.Retry:
                        LogInfo("RETRY " + apiName);
                        if (++retryCount > MaxAutoRetryCount)
                            throw new ApiAbortException("API Retry Count ." + error.StatusDetail);
                        break;
                    case ErrorHandlerResult.Abort:
                        throw new ApiAbortException("API execution was aborted by the error handler." + error.StatusDetail);
                    case ErrorHandlerResult.Complete:
                        return apiRequest;
                    case var other:
                        throw new ArgumentOutOfRangeException(nameof(errorHandler), other, "The error handler returned an unknown result.");
                }
            }
        }
        finally
        {
            apiRequest.IsDone = true;
            didCompleteHandler?.Invoke();
        }
    }

    /// <summary>Makes one attempt of a call. Returns either a response or an error; an error status doesn't throw.</summary>
    protected virtual async Task<(TRes? Response, Metadata? ResponseHeader, IApiError? Error)> ExecuteApiAsync<TReq, TRes>(
        AsyncUnaryCallFunc<TReq, TRes> asyncUnaryCallFunc, TReq request, Metadata header, CancellationToken ct)
        where TReq : class, IMessage where TRes : class, IMessage, new()
    {
        ct.ThrowIfCancellationRequested();
        using var call = asyncUnaryCallFunc(request, header, DateTime.UtcNow.AddSeconds(_timeout), ct);
        var (response, responseHeader, status) = await Receive(call);
        ct.ThrowIfCancellationRequested();
        _channelState = status.StatusCode == StatusCode.Unavailable ? ConnectivityState.TransientFailure : ConnectivityState.Ready;
        return status.StatusCode == StatusCode.OK
            ? (response ?? new TRes(), responseHeader, null)
            : (null, null, CreateApiError(status, responseHeader));
    }

    /// <summary>
    /// Receives headers and response. ConfigureAwait(false) avoids waiting for the main thread's next frame between the two.
    /// </summary>
    private static async Task<(TRes? Response, Metadata? ResponseHeader, Status Status)> Receive<TRes>(AsyncUnaryCall<TRes> call)
    {
        Metadata? responseHeader = null;
        try
        {
            responseHeader = await call.ResponseHeadersAsync.ConfigureAwait(false);
            return (await call.ResponseAsync.ConfigureAwait(false), responseHeader, Status.DefaultSuccess);
        }
        catch (RpcException e)
        {
            return (default, responseHeader, Transport.GetStatus(e));
        }
    }

    /// <summary>Whether to retry automatically. Waits for the retry interval before returning true.</summary>
    protected virtual async Task<bool> AutoRetryErrorHandlerAsync(IApiError apiError, int autoRetryCount, CancellationToken ct)
    {
        if (autoRetryCount >= MaxAutoRetryCount || apiError.Code != UnavailableStatus)
            return false;
        await RetryDelay.WaitAsync(AutoRetryInterval, ct);
        return true;
    }
}
