using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>What the outside services wrap their answers in.</summary>
internal static class Wrapped
{
    public static JsonObject Answer(JsonNode value) => new() { ["result_code"] = "000", ["value"] = value };

    public static JsonObject Refusal(string code, string message) => new() { ["result_code"] = code, ["error_message"] = message };
}

/// <summary>The service turns the call down.</summary>
internal sealed class Refused(string code, string message) : Exception(message)
{
    public string Code { get; } = code;
}
