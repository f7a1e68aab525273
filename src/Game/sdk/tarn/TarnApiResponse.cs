using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Tarn.Service;

/// <summary>What every reply of the platform is wrapped in.</summary>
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

    /// <summary>Its form depends on the call.</summary>
    [JsonProperty("value")] public JToken? Value { get; set; }

    /// <summary>The whole reply as it came.</summary>
    [JsonIgnore] public string RawResult { get; private set; } = "";

    public static TarnApiResponse FromJson(string body)
    {
        var reply = body.FromJson<TarnApiResponse>() ?? throw new JsonSerializationException("The platform's reply is empty.");
        reply.RawResult = body;
        return reply;
    }
}

/// <summary>Which module of the client makes a call.</summary>
public sealed record PackageInfo(string Name, string Version);
