namespace HVT;

/// <summary>Functions of the game that the network client calls: dialogs, localization and the return to the title.</summary>
public class GameBridge
{
    public static GameBridge Current { get; set; } = new();

    /// <summary>The language selected in the game, which may differ from the system's.</summary>
    public virtual string LanguageCode => LocalizationManager.GetCurrentLanguageCode();

    public virtual string GetLocalizedString(string key) => LocalizationManager.GetLocalizedString(key);

    /// <summary>Shows or hides the cover that blocks all input.</summary>
    public virtual void SetUserInputBlock(bool block) => GameManager.Instance.SetUserInputBlock(block);

    /// <returns>False if the player chose the cancel button, which is only shown if it has a text.</returns>
    public virtual Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct) =>
        GameManager.OpenErrorDialogAsync(title, message, okText, cancelText, ct);

    /// <summary>Returns to the title and starts over.</summary>
    public virtual void Restart() => GameManager.Instance.Restart();

    /// <summary>Opens a URL in the browser or the app store.</summary>
    public virtual void OpenUrl(string address) => Device.OpenLink(address);
}
