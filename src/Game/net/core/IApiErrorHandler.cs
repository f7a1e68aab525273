namespace Qel.Network;

public enum ErrorHandlerResult
{
    /// <summary>Send the call again.</summary>
    Retry = 0,

    /// <summary>End the call with an <see cref="ApiAbortException"/>.</summary>
    Abort = 1,

    /// <summary>End the call and return the error to the caller.</summary>
    Complete = 2,
}

/// <summary>Decides how to continue after a failed call.</summary>
public interface IApiErrorHandler
{
    /// <param name="retryCount">Number of retries that the handler has already requested for this call.</param>
    Task<ErrorHandlerResult> ExecuteAsync(IApiError error, int retryCount, CancellationToken ct);
}
