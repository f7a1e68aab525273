namespace HVT;

/// <summary>What the player reads when something can't go on: one sentence, and a button that helps.</summary>
public sealed partial class GameManager
{
    /// <summary>The save could not be read. Until the next start-up nothing is written.</summary>
    public static bool CriticalError { get; internal set; }

    private int _waiting, _asking;

    /// <summary>Somebody waits for an answer, or the scene is about to change: what opens by itself has to wait.</summary>
    public bool IsOccupied => _waiting > 0 || m_isSceneLoading;

    /// <summary>How the last advert ended.</summary>
    public VideoAdResultType curAdErrorType { get; set; }

    /// <summary>Ends the game, or leads back to its title, once the player has read why. One such dialog is enough.</summary>
    /// <param name="code">For the log.</param>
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

    /// <summary>False only when the player chose the cancel button, which is there only with a text.</summary>
    /// <exception cref="OperationCanceledException">The game went back to its title meanwhile.</exception>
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
        // The pop-up is pooled: once closed it may soon ask somebody else's question.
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
    /// Covers the screen while something must not be disturbed. Several may do so at once: the cover stays until the last of
    /// them has taken it back, and makes way only for a question.
    /// </summary>
    public void SetUserInputBlock(bool block)
    {
        if (block || _waiting > 0)
            ShowCover(waiting: block ? +1 : -1);
    }

    /// <summary>Covers the screen until the answer is disposed.</summary>
    public IDisposable Cover()
    {
        SetUserInputBlock(true);
        return new OnDispose(() => SetUserInputBlock(false));
    }

    private void ShowCover(int waiting = 0, int asking = 0)
    {
        (_waiting, _asking) = (_waiting + waiting, _asking + asking);
        if (IsOver)
            return; // the screen belongs to the next game
        var needed = _waiting > 0 && _asking == 0;
        if (UiManager.IsRegistered(UiView.GetPath(typeof(Canvas_Loading))) && UiManager.Get<Canvas_Loading>() is { curNavi: not null } cover)
        {
            if (UiManager.LastView == cover ? needed : asking != 0)
                return; // what lies over the cover, the store's question say, still does so when a dialog closes
            UiManager.Pop(cover, true); // also from under a window, or it would come back when that closes
        }
        if (needed)
            UiManager.Add<Canvas_Loading>();
    }

    /// <summary>The start-up can't go on: another try, or out.</summary>
    /// <param name="again">From the title on if nothing is said.</param>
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

    /// <summary>What the player can do about it.</summary>
    private static string SentenceFor(Exception error) => error switch
    {
        TableException or TemplateException or InvalidDataException => "error_files",
        _ => LocalServices.SentenceFor(error) ?? "error_start",
    };

    private static string Text(string key) => LocalizationManager.GetLocalizedString(key);
}
