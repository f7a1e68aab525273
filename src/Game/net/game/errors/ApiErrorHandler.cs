/*
 * Decides what happens after a failed call. ExecuteAsync lets one error through at a time, and
 * HandleAsync then picks a handler: first by the server's error code, then by the action the
 * server sent, and else by the kind of failure. The handlers open a dialog where one is needed and
 * answer with Retry, Abort or Complete. Those that abort go through ReturnToTitleAndAbort, which
 * moves to the title first. Derived classes supply the dialogs.
 */
using Qel.Network;
using Qels.Common.Proto;

namespace Qel.Common.Network;

/// <summary>
/// Reacts to failed calls: shows a message and returns to the title, retries, or returns the error to the caller.
/// Handles one error at a time; other errors wait until the player has answered.
/// </summary>
public class ApiErrorHandler : ErrorHandlerBase, IApiErrorHandler
{
    // The server's error codes by their decimal number. The codes from BirthdayNotRegistered on are treated as unknown.
    private static readonly Dictionary<string, ErrorCode> _numErrorCodeToErrorEnum = Enum.GetValues<ErrorCode>()
        .Where(static code => code < ErrorCode.BirthdayNotRegistered)
        .ToDictionary(static code => ((int)code).ToString());

    /// <summary>
    /// True while an error is being handled. Set and cleared only in ExecuteAsync.
    /// </summary>
    private bool _isBusy;

    public virtual async Task<ErrorHandlerResult> ExecuteAsync(IApiError error, int retryCount, CancellationToken ct)
    {
        // Several waiting calls can be released by the same change of the flag. The first to
        // resume sets it again, so the others must check once more after the await and go on
        // waiting.
        do
            await Async.Until(() => !_isBusy, ct);
        while (_isBusy);
        // No await stands between the last check and this line, so calls that resume on one thread
        // can't get in between.
        _isBusy = true;
        try
        {
            return await HandleAsync(error, retryCount, ct);
        }
        finally
        {
            // Runs after an exception or a cancellation too. Otherwise all later errors would wait
            // forever.
            _isBusy = false;
        }
    }

    /// <summary>
    /// A null or unknown code gives the enum's zero value instead of an exception.
    /// </summary>
    protected static ErrorCode GetErrorCode(string? code) => _numErrorCodeToErrorEnum.GetValueOrDefault(code ?? "");

    protected static string CreateErrorMessage(IApiError error) => $"{error.Message}\n({error.Code})";

    private Task<ErrorHandlerResult> HandleAsync(IApiError error, int retryCount, CancellationToken ct)
    {
        // Only server errors carry a code and an action to choose by. The specific codes win over
        // the action.
        if (!error.IsServerError)
            return OtherErrorHandlerAsync(error, retryCount, ct);
        return GetErrorCode(error.Code) switch
        {
            ErrorCode.InMaintenance => InMaintenanceHandlerAsync(error, ct),
            ErrorCode.InFunctionMaintenance => InFunctionMaintenanceHandlerAsync(ct),
            ErrorCode.AccountBan => BanErrorHandlerAsync(),
            ErrorCode.ConditionInvalid => ConditionInvalidErrorHandlerAsync(error, ct),
            ErrorCode.RecoveryPurchaseTransactionNotFound => Task.FromResult(ErrorHandlerResult.Complete),
            _ => error.Action switch
            {
                "title" or "home" => NoRetryErrorHandlerAsync(CreateErrorMessage(error), ct),
                "retry" or "none" => RetryErrorHandlerAsync(CreateErrorMessage(error), retryCount, ct),
                "store" => StoreActionErrorHandlerAsync(ct),
                _ => OtherErrorHandlerAsync(error, retryCount, ct),
            },
        };
    }

    /// <summary>
    /// Handles connection failures, and server errors whose <see cref="IApiError.Action"/> is missing or unknown.
    /// </summary>
    private Task<ErrorHandlerResult> OtherErrorHandlerAsync(IApiError error, int retryCount, CancellationToken ct)
    {
        // The order matters: an error that is both unreachable and a timeout counts as
        // NetworkNotReachable, so it gets the retry dialog and no automatic retry.
        var name = error.IsNetworkNotReachable ? "NetworkNotReachable" : error.IsTimeout ? "Timeout" : error.Code;
        var message = $"Error\n({name})";
        return name switch
        {
            "Internal" => NoRetryErrorHandlerAsync(message, ct),
            "Timeout" => AutoRetryErrorHandlerAsync(message, retryCount, ct),
            _ => RetryErrorHandlerAsync(message, retryCount, ct),
        };
    }

    private async Task<ErrorHandlerResult> AutoRetryErrorHandlerAsync(string message, int retryCount, CancellationToken ct)
    {
        // With the default limit of 1, retryCount 0 waits and retries without a dialog, and
        // retryCount 1 opens the dialog. BackToTitleRetryCount is passed in place of the real
        // count so that this dialog offers the way to the title at once.
        if (retryCount >= MaxAutoRetryCount)
            return await RetryErrorHandlerAsync(message, BackToTitleRetryCount, ct);
        await RetryDelay.WaitAsync(3, ct);
        return ErrorHandlerResult.Retry;
    }

    private async Task<ErrorHandlerResult> InMaintenanceHandlerAsync(IApiError error, CancellationToken ct)
    {
        await OpenInMaintenanceErrorDialogAsync(error, ct);
        return ReturnToTitleAndAbort();
    }

    private async Task<ErrorHandlerResult> InFunctionMaintenanceHandlerAsync(CancellationToken ct)
    {
        await OpenInFunctionMaintenanceErrorDialogAsync(ct);
        return ReturnToTitleAndAbort();
    }

    /// <summary>
    /// Awaits nothing, so the move to the title starts as soon as the log entry is written.
    /// </summary>
    private Task<ErrorHandlerResult> BanErrorHandlerAsync()
    {
        Log.Error("API", "계정이 정지되었습니다. 문의해주세요.");
        return Task.FromResult(ReturnToTitleAndAbort());
    }

    /// <summary>
    /// Shows the server's message without the error code that CreateErrorMessage would add.
    /// </summary>
    private async Task<ErrorHandlerResult> ConditionInvalidErrorHandlerAsync(IApiError error, CancellationToken ct)
    {
        await OpenErrorDialogAsync(error.Message ?? "", ct);
        return ReturnToTitleAndAbort();
    }

    private async Task<ErrorHandlerResult> StoreActionErrorHandlerAsync(CancellationToken ct)
    {
        // The store opens only after the dialog has closed, and the move to the title comes last.
        await OpenUpdateAppDialogAsync(ct);
        OpenAppStore();
        return ReturnToTitleAndAbort();
    }

    /// <summary>
    /// This and the next two methods complete at once unless overridden, so the handler goes
    /// straight on to the title.
    /// </summary>
    protected virtual Task OpenInMaintenanceErrorDialogAsync(IApiError error, CancellationToken ct) => Task.CompletedTask;

    protected virtual Task OpenInFunctionMaintenanceErrorDialogAsync(CancellationToken ct) => Task.CompletedTask;

    protected virtual Task OpenUpdateAppDialogAsync(CancellationToken ct) => Task.CompletedTask;
}
