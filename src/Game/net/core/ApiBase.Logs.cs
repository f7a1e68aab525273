using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

/// <remarks>Overrides must not log complete messages or headers, because they contain access tokens.</remarks>
public abstract partial class ApiBase<T>
{
    private const string Tag = "API";

    protected virtual void ApiStartLog(string apiName) => LogInfo("START " + apiName);

    protected virtual void ApiSuccessLog(
        string apiName, IMessage request, Metadata header, IMessage response, Metadata? responseHeader, long milliseconds) =>
        LogInfo(CreateSuccessLog(apiName, request, header, response, responseHeader, milliseconds));

    protected virtual string CreateSuccessLog(
        string apiName, IMessage request, Metadata header, IMessage response, Metadata? responseHeader, long milliseconds) =>
        $"SUCCESS {apiName} time:[ {milliseconds} ms ] IsResponseCache:[ {IsResponseCache(responseHeader)} ]";

    protected virtual void ApiErrorLog(string apiName, IMessage request, IApiError apiError, Metadata header)
    {
        if (IsOutputApiErrorLog(apiError))
            LogError(CreateErrorLog(apiName, request, apiError, header));
    }

    protected virtual bool IsOutputApiErrorLog(IApiError? apiError) => apiError is not null;

    protected virtual string CreateErrorLog(string apiName, IMessage request, IApiError apiError, Metadata header) =>
        $"{apiName} {apiError} ChannelState:[ {_channelState} ]";

    protected virtual void LogError(string message) => Log.Error(Tag, message);

    protected virtual void LogInfo(string message) => Log.Info(Tag, message);

    protected virtual void LogDebug(string message) => Log.Info(Tag, message);
}
