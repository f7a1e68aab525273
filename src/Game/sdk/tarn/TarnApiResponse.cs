using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Tarn.Service;

/// <summary>Envelope of every response from the platform service.</summary>
public sealed class TarnApiResponse : VeyBaseResult
{
    public const string Success = "000";

    [JsonProperty("result_code")] public string? ResultCode { get; set; }
    [JsonProperty("result_msg")] public string? ResultMsg { get; set; }
    [JsonProperty("error_params")] public Dictionary<string, JToken>? ErrorParams { get; set; }
    [JsonProperty("error_host")] public string? ErrorHost { get; set; }
    [JsonProperty("error_timestamp")] public string? ErrorTimestamp { get; set; }
    [JsonProperty("error_message")] public string? ErrorMessage { get; set; }
    [JsonProperty("error_message_detail")] public string? ErrorMessageDetail { get; set; }

    /// <summary>Result of the API call. Each call has its own type of result.</summary>
    [JsonProperty("value")] public JToken? Value { get; set; }

    /// <summary>The platform's response as JSON, before parsing.</summary>
    [JsonIgnore] public string RawResult { get; private set; } = "";

    public static TarnApiResponse FromJson(string body)
    {
        var reply = body.FromJson<TarnApiResponse>() ?? throw new JsonSerializationException("The platform's reply is empty.");
        reply.RawResult = body;
        return reply;
    }
}

/// <summary>Identifies the client module that makes a call.</summary>
public sealed record PackageInfo(string Name, string Version);
