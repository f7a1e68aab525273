using Emberwatch.Server.Content;
using Qels.Common.Proto;

namespace Emberwatch.Server.Calls;

/// <summary>Makes a call fail with an error code, an action for the client and a message for the player.</summary>
/// <param name="action">What the client does next: "title", "home", "retry", "store", "none" or null.</param>
public sealed class CallException(ErrorCode code, string? action, string? message = null) : Exception($"{code} {action}")
{
    /// <summary>Return to the title screen: for errors that a retry can't fix.</summary>
    public const string TitleAction = "title";

    /// <summary>Retry the call: for temporary errors.</summary>
    public const string RetryAction = "retry";

    public const string AppStoreAction = "store";

    public ErrorCode Code { get; } = code;

    public string? Action { get; } = action;

    /// <summary>Localization key of the message for the player. If null, the message depends on <see cref="Code"/>.</summary>
    public string? MessageKey { get; init; }

    public string GetMessage(string language) => message ?? LocalizedTexts.Find(MessageKey ?? $"server_{Code}", language) ?? LocalizedTexts.Find("server_Unknown", language)!;
}
