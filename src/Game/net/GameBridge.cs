namespace HVT;

/// <summary>Functions of the game that the network client calls: dialogs, localization and the return to the title.</summary>
public class GameBridge
{
    public static GameBridge Current { get; set; } = new();

    /// <summary>The language selected in the game, which may differ from the system's.</summary>
    public virtual string LanguageCode => LocalizationManager.GetCurrentLanguageCode();

    public virtual string GetLocalizedString(string key) => LocalizationManager.GetLocalizedString(key);

    /// <summary>Blocks or unblocks all input. Blocks are counted: input works again when all of them are removed.</summary>
    public virtual void SetUserInputBlock(bool block) => GameManager.Instance.SetUserInputBlock(block);

    /// <param name="cancelText">Text of the cancel button; null hides the button.</param>
    /// <returns>False if the player chose the cancel button.</returns>
    public virtual Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct) =>
        GameManager.OpenErrorDialogAsync(title, message, okText, cancelText, ct);

    /// <summary>Ends the session and returns to the title.</summary>
    public virtual void Restart() => GameManager.Instance.Restart();

    /// <summary>Opens a URL in the browser or the app store.</summary>
    public virtual void OpenUrl(string url) => Device.OpenLink(url);
}
