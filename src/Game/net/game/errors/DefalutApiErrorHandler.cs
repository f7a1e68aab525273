/*
 * Splits failed calls into two groups and leaves the reaction to derived classes. ExecuteAsync
 * asks IsRetryError and passes the error on to one of two abstract handlers.
 */
namespace Qel.Network;

/// <summary>Base class for handlers that only distinguish whether an error is worth a retry. Currently unused.</summary>
public abstract class DefalutApiErrorHandler : IApiErrorHandler
{
    private const string Tag = "API_ERROR_HANDLER";

    public virtual Task<ErrorHandlerResult> ExecuteAsync(IApiError error, int retryCount, CancellationToken cancellationToken) =>
        IsRetryError(error, retryCount)
            ? RetryErrorHandlerAsync(error, retryCount, cancellationToken)
            : OtherErrorHandlerAsync(error, retryCount, cancellationToken);

    /// <summary>
    /// The default ignores retryCount, so a derived class that wants a limit on retries must
    /// override this or apply the limit in RetryErrorHandlerAsync.
    /// </summary>
    protected virtual bool IsRetryError(IApiError error, int retryCount) => error.IsTimeout || error.IsNetworkNotReachable;

    protected abstract Task<ErrorHandlerResult> RetryErrorHandlerAsync(IApiError error, int retryCount, CancellationToken cancellationToken);

    protected abstract Task<ErrorHandlerResult> OtherErrorHandlerAsync(IApiError error, int retryCount, CancellationToken cancellationToken);

    protected virtual void LogInfo(string msg) => Log.Info(Tag, msg);

    protected virtual void LogError(string msg) => Log.Error(Tag, msg);

    /// <summary>
    /// Goes through LogInfo, so an override of LogInfo receives the debug messages too.
    /// </summary>
    protected virtual void LogDebug(string msg) => LogInfo(msg);
}
