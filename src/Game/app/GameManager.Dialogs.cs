namespace HVT;

/// <summary>Error dialogs, and the loading cover that blocks input.</summary>
public sealed partial class GameManager
{
    /// <summary>True if the save could not be read. Nothing is saved until the next startup.</summary>
    public static bool CriticalError { get; internal set; }

    private int _waiting, _asking;

    /// <summary>Whether windows that open by themselves have to wait: input is blocked, or the scene is changing.</summary>
    public bool IsOccupied => _waiting > 0 || m_isSceneLoading;

    /// <summary>Outcome of the last video ad.</summary>
    public VideoAdResultType curAdErrorType { get; set; }

    /// <summary>Shows an error, then quits the game or returns to the title. Ignored while another one is being handled.</summary>
    /// <param name="code">Only written to the log.</param>
    public static async Task HandleCriticalError(string code, bool quit)
    {
        if (CriticalError)
            return;
        CriticalError = true;
        Log.Error("GameManager", code);
        var manager = Instance;
        if (!quit)
            await manager.TellAndRestart("error_save");
        else if (await Tell("error_account", "button_common_quit"))
            manager.Quit();
    }

    /// <returns>False if the player chose the cancel button, which is only shown if it has a text.</returns>
    /// <exception cref="OperationCanceledException">The game returned to the title before the player answered.</exception>
    public static async Task<bool> OpenErrorDialogAsync(string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct)
    {
        var game = Instance;
        using var either = CancellationTokenSource.CreateLinkedTokenSource(ct, game._life.Token);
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
        // The pop-up is pooled: once closed, it may be reused for another dialog.
        var shown = new Handle<Popup_Common>(popup);
        game.ShowCover(asking: +1);
        try
        {
            await Async.Until(() => shown.Get() is not { IsActive: true }, either.Token);
        }
        finally
        {
            game.ShowCover(asking: -1);
        }
        return confirmed;
    }

    /// <summary>
    /// Shows or hides the loading cover, which blocks all input. Calls are counted: the cover stays until every caller
    /// has removed its block. While a dialog waits for an answer, the cover is hidden.
    /// </summary>
    public void SetUserInputBlock(bool block)
    {
        if (block || _waiting > 0)
            ShowCover(waiting: block ? +1 : -1);
    }

    /// <summary>Blocks input until the returned object is disposed.</summary>
    public IDisposable Cover()
    {
        SetUserInputBlock(true);
        return new OnDispose(() => SetUserInputBlock(false));
    }

    private void ShowCover(int waiting = 0, int asking = 0)
    {
        (_waiting, _asking) = (_waiting + waiting, _asking + asking);
        if (IsOver)
            return; // the game has restarted: the screen belongs to the new instance
        var needed = _waiting > 0 && _asking == 0;
        if (UiManager.IsRegistered(UiView.GetPath(typeof(Canvas_Loading))) && UiManager.Get<Canvas_Loading>() is { curNavi: not null } cover)
        {
            if (UiManager.LastView == cover ? needed : asking != 0)
                return; // the cover is on top already, or below a window that must stay on top, such as the store's dialog
            UiManager.Pop(cover, true); // remove the cover even from below other windows, or it would reappear when they close
        }
        if (needed)
            UiManager.Add<Canvas_Loading>();
    }

    /// <summary>Offers to retry or quit after a failed startup.</summary>
    /// <param name="again">Called on retry. Default: restart from the title.</param>
    internal void ShowUnexpectedErrorPopup(string message, Action? again = null)
    {
        var popup = Popup_Common.Say("ui_popup_error_title", message, Storage.Folder);
        popup.WaitForAnswer();
        popup.buttonOk.SetString(Text("button_common_refresh"));
        popup.buttonOk.SetListener(() =>
        {
            popup.Destroy();
            (again ?? Restart)();
        });
        popup.buttonCancel.SetString(Text("button_common_quit"));
        popup.buttonCancel.SetListener(Quit);
    }

    private async Task TellAndRestart(string message)
    {
        await Tell(message, "button_common_restart");
        Restart();
    }

    private static Task<bool> Tell(string message, string button) => OpenErrorDialogAsync(Text("ui_popup_error_title"), Text(message), Text(button), null, default);

    private static string SentenceFor(Exception error) => error switch
    {
        TableException or TemplateException or InvalidDataException => "error_files",
        _ => LocalServices.SentenceFor(error) ?? "error_start",
    };

    private static string Text(string key) => LocalizationManager.GetLocalizedString(key);
}
