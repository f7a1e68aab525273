using System.Text.Json;
using Qels.Common.Proto;

namespace Emberwatch.Server.Calls;

/// <summary>Ends a call with the server's own error: a code, what the client should do, and a text for the player.</summary>
/// <param name="action">"title", "home", "retry", "store", "none", or nothing.</param>
public sealed class Refusal(ErrorCode code, string? action, string? message = null) : Exception($"{code} {action}")
{
    /// <summary>For what the player cannot mend.</summary>
    public const string Title = "title";

    /// <summary>For trouble that passes.</summary>
    public const string Retry = "retry";

    public const string Store = "store";

    // Per code, per language of "x-system-language".
    private static readonly Lazy<Dictionary<string, Dictionary<string, string>>> s_texts = new(static () =>
    {
        using var stream = typeof(Refusal).Assembly.GetManifestResourceStream("refusals.json")!;
        return JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, string>>>(stream)!;
    });

    public ErrorCode Code { get; } = code;

    public string? Action { get; } = action;

    public string TextIn(string language)
    {
        if (message is not null)
            return message;
        var texts = s_texts.Value.GetValueOrDefault(Code.ToString()) ?? s_texts.Value["Unknown"];
        return texts.GetValueOrDefault(language) ?? texts["en"];
    }
}
