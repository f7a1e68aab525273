using System.Numerics;

namespace HVT;

/// <summary>A toast: a short message above everything else that disappears by itself.</summary>
public sealed class ToastMessage : Component
{
    private const float VisibleSeconds = 5;

    public Text msg = null!;

    public static void DoMessage(string text) => DoMessage(text, UiSound.Toast);

    internal static void DoMessage(string text, UiSound sound)
    {
        sound.Play();
        foreach (var duplicate in UiManager.StaticRoot.toastMessage.GetAllInChildren<ToastMessage>().Where(it => it.msg.Value == text))
            duplicate.MoveOffScreen();
        var toast = ResourceManager.Instantiate<ToastMessage>("UI/ToastMessage", UiManager.StaticRoot.toastMessage)!;
        toast.Object.Get<UiRect>()!.IgnoreLayout = false; // the toast is pooled: MoveOffScreen may have set this to true
        toast.SetMessage(text);
        ResourceManager.DestroyAfterTime(toast.Object, VisibleSeconds, ignoreTimescale: true);
    }

    public void SetMessage(string text) => msg.Value = text;

    /// <summary>
    /// Moves an older toast with the same text out of sight. Otherwise, repeated messages would pile up and cover the buttons
    /// below.
    /// </summary>
    private void MoveOffScreen()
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

    /// <summary>Tells the player when a locked feature unlocks.</summary>
    public static void DoMessage_Locked(EUnlockContent content)
    {
        foreach (var row in Table.Unlock.Values)
            if (row.content == content)
            {
                DoMessageByKey(row.desc);
                return;
            }
        Log.Warning("ToastMessage", $"The table unlock has no row for {content}.");
    }
}
