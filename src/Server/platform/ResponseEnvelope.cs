using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>JSON envelope of all responses of the platform service: a result code, and a value or an error message.</summary>
internal static class ResponseEnvelope
{
    public static JsonObject CreateSuccess(JsonNode value) => new() { ["result_code"] = "000", ["value"] = value };

    public static JsonObject CreateError(string code, string message) => new() { ["result_code"] = code, ["error_message"] = message };
}

/// <summary>Makes a request to the platform service fail with an error code.</summary>
internal sealed class PlatformCallException(string code, string message) : Exception(message)
{
    public string Code { get; } = code;
}
