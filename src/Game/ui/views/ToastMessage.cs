using System.Numerics;

namespace HVT;

/// <summary>A short message over everything that goes by itself.</summary>
public sealed class ToastMessage : Component
{
    private const float Seconds = 5;

    public Text msg = null!;

    public static void DoMessage(string text) => DoMessage(text, UiSound.Toast);

    internal static void DoMessage(string text, UiSound sound)
    {
        sound.Play();
        foreach (var same in UiManager.StaticRoot.toastMessage.GetAllInChildren<ToastMessage>().Where(it => it.msg.Value == text))
            same.StepAside();
        var toast = ResourceManager.Instantiate<ToastMessage>("UI/ToastMessage", UiManager.StaticRoot.toastMessage)!;
        toast.Object.Get<UiRect>()!.IgnoreLayout = false; // its last use may have ended aside
        toast.SetMessage(text);
        ResourceManager.DestroyAfterTime(toast.Object, Seconds, ignoreTimescale: true);
    }

    public void SetMessage(string text) => msg.Value = text;

    /// <summary>Out of sight: a newer one says the same, and a pile would hide the buttons below.</summary>
    private void StepAside()
    {
        Object.Get<UiRect>()!.IgnoreLayout = true;
        Object.Position = new Vector2(0, -Screen.Size.Y);
    }
}

public static class ToastMessageUtil
{
    public static void DoMessageByKey(string key) => ToastMessage.DoMessage(LocalizationManager.GetLocalizedString(key));

    public static void DoMessage_ShortCurrency() => DoMessageByKey("toast_popup_common_shortCurrency");

    public static void DoMessage_ShortGems() => DoMessageByKey("toast_popup_common_shortGems");

    /// <summary>Tells when a locked content opens.</summary>
    public static void DoMessage_Locked(EUnlockContent content)
    {
        foreach (var row in Table.Unlock.Values)
            if (row.content == content)
            {
                DoMessageByKey(row.desc);
                return;
            }
        Log.Warning("ToastMessage", $"No row of the table unlock tells when {content} opens.");
    }
}
