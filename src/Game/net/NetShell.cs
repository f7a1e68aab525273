namespace HVT;

/// <summary>What the game-server client needs of the app around it: dialogs, texts, the way back to the title.</summary>
public class NetShell
{
    public static NetShell Current { get; set; } = new();

    /// <summary>The language that the player has chosen in the game.</summary>
    public virtual string ChosenLanguage => LocalizationManager.GetCurrentLanguageCode();

    /// <summary>Text of the string table in the chosen language.</summary>
    public virtual string GetLocalizedString(string key) => LocalizationManager.GetLocalizedString(key);

    /// <summary>Puts the screen that catches all touches on top, or takes it away.</summary>
    public virtual void SetUserInputBlock(bool block) => GameManager.Instance.SetUserInputBlock(block);

    /// <summary>False only when the player chose the cancel button, which is there only with a text.</summary>
    public virtual Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct) =>
        GameManager.OpenErrorDialogAsync(title, message, okText, cancelText, ct);

    /// <summary>Starts the game again from its title.</summary>
    public virtual void Restart() => GameManager.Instance.Restart();

    /// <summary>Hands an address to the system: a web page, or the game's page in a store.</summary>
    public virtual void OpenAddress(string address) => Device.OpenLink(address);
}
