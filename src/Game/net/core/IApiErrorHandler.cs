namespace Qel.Network;

public enum ErrorHandlerResult
{
    /// <summary>Send the call again.</summary>
    Retry = 0,

    /// <summary>End the call with an <see cref="ApiAbortException"/>.</summary>
    Abort = 1,

    /// <summary>End the call and hand the failure to its caller.</summary>
    Complete = 2,
}

/// <summary>Decides what becomes of a failed call.</summary>
public interface IApiErrorHandler
{
    /// <param name="retryCount">How often this call was sent again on request so far.</param>
    Task<ErrorHandlerResult> ExecuteAsync(IApiError error, int retryCount, CancellationToken ct);
}
