using Emberwatch.Server.Content;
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

    public ErrorCode Code { get; } = code;

    public string? Action { get; } = action;

    /// <summary>Names the text where the code alone says too little.</summary>
    public string? About { get; init; }

    public string TextIn(string language) => message ?? Texts.Own(About ?? Code.ToString(), language);
}
