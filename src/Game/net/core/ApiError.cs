namespace Qel.Network;

/// <summary>Why a call to the game server failed.</summary>
public interface IApiError
{
    /// <summary>True if the server rejected the call, false if the connection failed, timed out or was canceled.</summary>
    bool IsServerError { get; }

    /// <summary>The server's error code as a decimal number, or the name of the gRPC status ("Unavailable").</summary>
    string? Code { get; }

    /// <summary>
    /// How the client should react: return to the title ("title", "home"), offer a retry ("retry", "none"), or open the app
    /// store ("store").
    /// </summary>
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

/// <summary>Thrown when a call is aborted. The player has already been told why.</summary>
public sealed class ApiAbortException(string message) : Exception(message);
