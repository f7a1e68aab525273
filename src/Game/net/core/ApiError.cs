namespace Qel.Network;

/// <summary>Why a call to the game server failed.</summary>
public interface IApiError
{
    /// <summary>The server refused; otherwise the call did not get through.</summary>
    bool IsServerError { get; }

    /// <summary>The server's error code in decimal text, or the name of the transport's status ("Unavailable").</summary>
    string? Code { get; }

    /// <summary>What the server asks the client to do: "title", "home", "retry", "store", "none".</summary>
    string? Action { get; }
    string? Message { get; }
    bool IsNetworkNotReachable { get; }
    bool IsTimeout { get; }
    bool IsCancel { get; }
    string? StatusDetail { get; }
}

public sealed class ApiError : IApiError
{
    public static readonly IApiError CancelError = new ApiError { IsCancel = true };

    public bool IsServerError { get; set; }
    public string? Code { get; set; }
    public string? Action { get; set; }
    public string? Message { get; set; }
    public bool IsNetworkNotReachable { get; set; }
    public bool IsTimeout { get; set; }
    public bool IsCancel { get; set; }
    public string? StatusDetail { get; set; }

    public override string ToString() =>
        $"IsServerError:[{IsServerError}] Code:[ {Code} ] Action:[ {Action} ] Message:[ {Message} ] " +
        $"IsNetworkNotReachable:[ {IsNetworkNotReachable} ] IsTimeout:[ {IsTimeout} ] IsCancel:[ {IsCancel} ]";
}

/// <summary>Ends a call that its error handler gave up; the player has been told already.</summary>
public sealed class ApiAbortException(string message) : Exception(message);
