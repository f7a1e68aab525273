namespace HVT;

/// <summary>Error dialogs, and the loading overlay that blocks input.</summary>
public sealed partial class GameManager
{
    /// <summary>True after a critical error, such as a damaged save. Nothing is saved until the next startup.</summary>
    public static bool CriticalError { get; internal set; }

    private int _inputBlockCount, _openDialogCount;

    /// <summary>True while input is blocked or the scene is changing. Windows that open by themselves have to wait.</summary>
    public bool IsBusy => _inputBlockCount > 0 || m_isSceneLoading;

    /// <summary>Outcome of the last video ad.</summary>
    public VideoAdResultType curAdErrorType { get; set; }

    /// <summary>Shows an error, then quits the game or returns to the title. Further calls are ignored meanwhile.</summary>
    /// <param name="code">Only written to the log.</param>
    public static async Task HandleCriticalError(string code, bool quit)
    {
        if (CriticalError)
            return;
        CriticalError = true;
        Log.Error("GameManager", code);
        var manager = Instance;
        if (!quit)
            await manager.ShowErrorAndRestart("error_save");
        else if (await ShowError("error_account", "button_common_quit"))
            manager.Quit();
    }

    /// <returns>False if the player chose the cancel button, which is only shown if it has a text.</returns>
    /// <exception cref="OperationCanceledException">The game returned to the title before the player answered.</exception>
    public static async Task<bool> OpenErrorDialogAsync(string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct)
    {
        var game = Instance;
        using var cancellation = CancellationTokenSource.CreateLinkedTokenSource(ct, game._cancellation.Token);
        var popup = UiManager.AddPopup<Popup_Common>();
        popup.SetTitleText(title);
        popup.SetMessageText(errorMessage);
        popup.buttonOk.SetString(okText);
        popup.buttonCancel.Object.SetActive(cancelTextOrNull is not null);
        popup.buttonCancel.SetString(cancelTextOrNull ?? "");
        var confirmed = true;
        popup.buttonCancel.SetListener(() =>
        {
            confirmed = false;
            popup.Destroy();
        });
        // Use a handle to detect when this pop-up is closed: it is pooled, and may already show another dialog then.
        var handle = new Handle<Popup_Common>(popup);
        game.UpdateLoadingOverlay(openDialogChange: +1);
        try
        {
            await Async.Until(() => handle.Get() is not { IsActive: true }, cancellation.Token);
        }
        finally
        {
            game.UpdateLoadingOverlay(openDialogChange: -1);
        }
        return confirmed;
    }

    /// <summary>
    /// Adds or removes a block on all input. The loading overlay stays until every caller has removed its block, but is
    /// hidden while a dialog waits for an answer.
    /// </summary>
    public void SetUserInputBlock(bool block)
    {
        if (block || _inputBlockCount > 0)
            UpdateLoadingOverlay(inputBlockChange: block ? +1 : -1);
    }

    /// <summary>Blocks input until the returned object is disposed.</summary>
    public IDisposable BlockInput()
    {
        SetUserInputBlock(true);
        return new OnDispose(() => SetUserInputBlock(false));
    }

    private void UpdateLoadingOverlay(int inputBlockChange = 0, int openDialogChange = 0)
    {
        (_inputBlockCount, _openDialogCount) = (_inputBlockCount + inputBlockChange, _openDialogCount + openDialogChange);
        if (HasEnded)
            return; // nothing to do: the game has restarted, and the screen belongs to the new instance
        var isNeeded = _inputBlockCount > 0 && _openDialogCount == 0;
        if (UiManager.IsRegistered(UiView.GetPath(typeof(Canvas_Loading))) && UiManager.Get<Canvas_Loading>() is { curNavi: not null } overlay)
        {
            if (UiManager.LastView == overlay ? isNeeded : openDialogChange != 0)
                return; // keep the overlay: it is on top already, or a window that must stay above it is open, such as the store's dialog
            UiManager.Pop(overlay, true); // remove the overlay even from below other windows, or it would reappear when they close
        }
        if (isNeeded)
            UiManager.Add<Canvas_Loading>();
    }

    /// <summary>Offers to retry or quit after a failed startup.</summary>
    /// <param name="retry">Called on retry. Default: restart from the title.</param>
    internal void ShowUnexpectedErrorPopup(string messageKey, Action? retry = null)
    {
        var popup = Popup_Common.Open("ui_popup_error_title", messageKey, Storage.Folder);
        popup.RequireAnswer();
        popup.buttonOk.SetString(Text("button_common_refresh"));
        popup.buttonOk.SetListener(() =>
        {
            popup.Destroy();
            (retry ?? Restart)();
        });
        popup.buttonCancel.SetString(Text("button_common_quit"));
        popup.buttonCancel.SetListener(Quit);
    }

    private async Task ShowErrorAndRestart(string messageKey)
    {
        await ShowError(messageKey, "button_common_restart");
        Restart();
    }

    private static Task<bool> ShowError(string messageKey, string buttonKey) => OpenErrorDialogAsync(Text("ui_popup_error_title"), Text(messageKey), Text(buttonKey), null, default);

    private static string GetErrorMessageKey(Exception error) => error switch
    {
        TableException or TemplateException or InvalidDataException => "error_files",
        _ => LocalServices.GetErrorMessageKey(error) ?? "error_start",
    };

    private static string Text(string key) => LocalizationManager.GetLocalizedString(key);
}
