using System.Globalization;
using System.Reflection;
using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// What the game-server client needs of the app around it: dialogs, texts, the way back to the title, and what it tells
/// the server about device and player. The app shell puts its own in place where it knows better.
/// </summary>
public class NetShell
{
    public static NetShell Current { get; set; } = new();

    /// <summary>The platform application id that goes with every call.</summary>
    public virtual string AppId => NetSettings.Current.AppId;

    /// <summary>Where the player's platform account was registered; null without a platform login.</summary>
    public virtual string? RegistrationCountry => null;

    public virtual string AppVersion => Assembly.GetExecutingAssembly().GetName().Version?.ToString(3) ?? "0.0.0";

    public virtual string DeviceModel => $"Desktop {Device.Processor}";

    public virtual string OperatingSystem => Device.SystemName;

    public virtual CultureInfo SystemLanguage => CultureInfo.CurrentUICulture;

    /// <summary>Text of the string table in the chosen language.</summary>
    public virtual string GetLocalizedString(string key) => LocalizationManager.GetLocalizedString(key);

    /// <summary>Puts the screen that catches all touches on top, or takes it away.</summary>
    public virtual void SetUserInputBlock(bool block)
    {
        if (block)
            UiManager.Add<Canvas_Loading>();
        else if (UiManager.IsRegistered(UiView.GetPath(typeof(Canvas_Loading))))
            UiManager.Pop<Canvas_Loading>();
    }

    /// <summary>False only when the player chose the cancel button, which is there only with a text.</summary>
    public virtual async Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct)
    {
        var popup = UiManager.AddPopup<Popup_Common>();
        popup.SetTitleText(title);
        popup.SetMessageText(message);
        popup.buttonOk.SetString(okText);
        popup.buttonCancel.Object.SetActive(cancelText is not null);
        popup.buttonCancel.SetString(cancelText ?? "");
        var confirmed = true;
        popup.buttonCancel.SetListener(() =>
        {
            confirmed = false;
            popup.Destroy();
        });
        // The pop-up is pooled: once closed it may soon ask somebody else's question.
        var shown = new Handle<Popup_Common>(popup);
        await Async.Until(() => shown.Get() is not { IsActive: true }, ct);
        return confirmed;
    }

    /// <summary>Starts the game again from its title.</summary>
    public virtual void Restart() => GameManager.Instance.Restart();

    /// <summary>Hands an address to the system: a web page, or the game's page in a store.</summary>
    public virtual void OpenAddress(string address) => Device.OpenLink(address);
}
