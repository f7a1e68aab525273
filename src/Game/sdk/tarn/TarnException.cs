using Newtonsoft.Json.Linq;
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

public class TarnException(string message, Exception? cause = null) : VeyException(message, cause);

/// <summary>Thrown if the platform service responds with an error code.</summary>
public class TarnApiException : TarnException
{
    internal TarnApiException(long responseCode, TarnApiResponse reply) : base($"[{reply.ResultCode}] {reply.ErrorMessage}")
    {
        ResponseCode = responseCode;
        (ResultCode, ResultMsg, ErrorHost, ErrorMessage) = (reply.ResultCode, reply.ResultMsg, reply.ErrorHost, reply.ErrorMessage);
        (ErrorMessageDetail, ErrorParams, ErrorTimestamp, RespBody) = (reply.ErrorMessageDetail, reply.ErrorParams, reply.ErrorTimestamp, reply.RawResult);
    }

    protected TarnApiException(TarnApiException other) : base(other.Message)
    {
        ResponseCode = other.ResponseCode;
        (ResultCode, ResultMsg, ErrorHost, ErrorMessage) = (other.ResultCode, other.ResultMsg, other.ErrorHost, other.ErrorMessage);
        (ErrorMessageDetail, ErrorParams, ErrorTimestamp, RespBody) = (other.ErrorMessageDetail, other.ErrorParams, other.ErrorTimestamp, other.RespBody);
    }

    public long ResponseCode { get; }
    public string? ResultCode { get; }
    public string? ResultMsg { get; }
    public string? ErrorHost { get; }
    public string? ErrorMessage { get; }
    public string? ErrorMessageDetail { get; }
    public IReadOnlyDictionary<string, JToken>? ErrorParams { get; }
    public string? ErrorTimestamp { get; }
    public string? RespBody { get; }
}

public class TarnAuthException(string message) : TarnException(message);

public sealed class TarnLoginRequiredException(string message) : TarnAuthException(message);
