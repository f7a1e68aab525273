using Qel.Network;

namespace Qel.Common.Network;

/// <summary>The dialogs of a failed call and what their answers mean. Here they show nothing and count as confirmed.</summary>
public abstract class ErrorHandlerBase
{
    /// <summary>How often a call that timed out is sent again without a word.</summary>
    protected virtual int MaxAutoRetryCount => 1;

    /// <summary>From this count on the retry dialog also offers the way back to the title.</summary>
    protected virtual int BackToTitleRetryCount => 5;

    protected virtual string ErrorDialogTitle => "알림";
    protected virtual string ErrorDialogRetryButtonText => "재시도";
    protected virtual string ErrorDialogBackToTitleButtonText => "시작화면으로 돌아가기";
    protected virtual string ErrorDialogCloseButtonText => "닫기";

    /// <summary>The game's page in the app store.</summary>
    protected virtual string StoreUrl => NetSettings.Current.StoreUrl;

    /// <summary>False only when the player chose the cancel button.</summary>
    protected virtual Task<bool> OpenErrorDialogAsync(string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct) =>
        Task.FromResult(true);

    protected virtual void MoveTitle() { }

    protected void OpenAppStore() => NetShell.Current.OpenAddress(StoreUrl);

    protected Task OpenErrorDialogAsync(string errorMessage, CancellationToken ct) =>
        OpenErrorDialogAsync(ErrorDialogTitle, errorMessage, ErrorDialogCloseButtonText, null, ct);

    protected Task OpenBackToTitleErrorDialogAsync(string errorMessage, CancellationToken ct) =>
        OpenBackToTitleErrorDialogAsync(null, errorMessage, ct);

    protected Task OpenBackToTitleErrorDialogAsync(string? title, string errorMessage, CancellationToken ct) =>
        OpenErrorDialogAsync(string.IsNullOrEmpty(title) ? ErrorDialogTitle : title, errorMessage, ErrorDialogBackToTitleButtonText, null, ct);

    protected async Task<(bool Retry, bool BackToTitle)> OpenRetryOrBackToTitleDialogAsync(string errorMessage, int retryCount, CancellationToken ct)
    {
        var offerTitle = retryCount >= BackToTitleRetryCount;
        var retry = await OpenErrorDialogAsync(
            ErrorDialogTitle, errorMessage, ErrorDialogRetryButtonText, offerTitle ? ErrorDialogBackToTitleButtonText : null, ct);
        return (retry, !retry);
    }

    protected async Task<ErrorHandlerResult> RetryErrorHandlerAsync(string errorMessage, int retryCount, CancellationToken ct)
    {
        var (_, backToTitle) = await OpenRetryOrBackToTitleDialogAsync(errorMessage, retryCount, ct);
        return backToTitle ? AbortAtTitle() : ErrorHandlerResult.Retry;
    }

    protected async Task<ErrorHandlerResult> NoRetryErrorHandlerAsync(string errorMessage, CancellationToken ct)
    {
        await OpenBackToTitleErrorDialogAsync(errorMessage, ct);
        return AbortAtTitle();
    }

    /// <summary>The title comes first: whoever made the call hears of its end while the game is already leaving.</summary>
    protected ErrorHandlerResult AbortAtTitle()
    {
        MoveTitle();
        return ErrorHandlerResult.Abort;
    }
}

/// <summary>Handles failures of any kind of record by one question: is it worth another try?</summary>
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
