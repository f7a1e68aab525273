using Qel.Network;

namespace Qel.Common.Network;

/// <summary>
/// Opens the error dialogs for failed calls. By default, no dialog is shown, and the result is as if the player had clicked OK.
/// </summary>
public abstract class ErrorHandlerBase
{
    /// <summary>Number of automatic retries after a timeout.</summary>
    protected virtual int MaxAutoRetryCount => 1;

    /// <summary>Number of retries after which the error dialog lets the player return to the title.</summary>
    protected virtual int BackToTitleRetryCount => 5;

    protected virtual string ErrorDialogTitle => "알림";
    protected virtual string ErrorDialogRetryButtonText => "재시도";
    protected virtual string ErrorDialogBackToTitleButtonText => "시작화면으로 돌아가기";
    protected virtual string ErrorDialogCloseButtonText => "닫기";

    /// <summary>The game's page in the app store.</summary>
    protected virtual string StoreUrl => NetSettings.Current.StoreUrl;

    /// <returns>False if the player chose the cancel button.</returns>
    protected virtual Task<bool> OpenErrorDialogAsync(string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct) =>
        Task.FromResult(true);

    protected virtual void MoveTitle() { }

    protected void OpenAppStore() => GameBridge.Current.OpenUrl(StoreUrl);

    protected Task OpenErrorDialogAsync(string errorMessage, CancellationToken ct) =>
        OpenErrorDialogAsync(ErrorDialogTitle, errorMessage, ErrorDialogCloseButtonText, null, ct);

    protected Task OpenBackToTitleErrorDialogAsync(string errorMessage, CancellationToken ct) =>
        OpenBackToTitleErrorDialogAsync(null, errorMessage, ct);

    protected Task OpenBackToTitleErrorDialogAsync(string? title, string errorMessage, CancellationToken ct) =>
        OpenErrorDialogAsync(string.IsNullOrEmpty(title) ? ErrorDialogTitle : title, errorMessage, ErrorDialogBackToTitleButtonText, null, ct);

    protected async Task<(bool Retry, bool BackToTitle)> OpenRetryOrBackToTitleDialogAsync(string errorMessage, int retryCount, CancellationToken ct)
    {
        var canReturnToTitle = retryCount >= BackToTitleRetryCount;
        var retry = await OpenErrorDialogAsync(
            ErrorDialogTitle, errorMessage, ErrorDialogRetryButtonText, canReturnToTitle ? ErrorDialogBackToTitleButtonText : null, ct);
        return (retry, !retry);
    }

    protected async Task<ErrorHandlerResult> RetryErrorHandlerAsync(string errorMessage, int retryCount, CancellationToken ct)
    {
        var (_, backToTitle) = await OpenRetryOrBackToTitleDialogAsync(errorMessage, retryCount, ct);
        return backToTitle ? ReturnToTitleAndAbort() : ErrorHandlerResult.Retry;
    }

    protected async Task<ErrorHandlerResult> NoRetryErrorHandlerAsync(string errorMessage, CancellationToken ct)
    {
        await OpenBackToTitleErrorDialogAsync(errorMessage, ct);
        return ReturnToTitleAndAbort();
    }

    /// <summary>Returns to the title, and ends the failed call with an exception.</summary>
    protected ErrorHandlerResult ReturnToTitleAndAbort()
    {
        MoveTitle();
        return ErrorHandlerResult.Abort;
    }
}

/// <summary>
/// Base class for handlers of errors of type <typeparamref name="T"/>. Either offers a retry or returns to the title.
/// </summary>
public abstract class ErrorHandlerBase<T> : ErrorHandlerBase
{
    public virtual Task<ErrorHandlerResult> ExecuteAsync(T error, int retryCount, CancellationToken ct)
    {
        var message = GetErrorDialogDescription(error);
        return IsRetryError(error, retryCount) ? RetryErrorHandlerAsync(message, retryCount, ct) : NoRetryErrorHandlerAsync(message, ct);
    }

    protected abstract string GetErrorDialogDescription(T error);

    protected virtual bool IsRetryError(T error, int retryCount) => true;
}
