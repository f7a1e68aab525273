namespace Vey.Engine.Ui;

/// <summary>Toasts that the platform's client shows.</summary>
public static class TarnUi
{
    private static AdvertisePolicyToastScript? s_toast;

    /// <summary>
    /// Shows a toast that confirms the player's choices about advertising messages. Replaces the previous toast.
    /// </summary>
    public static void ShowAdvertisePolicyToast(bool adDayAgree, bool adNightAgree)
    {
        if (s_toast.IsAlive())
            s_toast!.Object.DestroyNow();
        s_toast = Template.Create("AdvertisePolicyToast", UiManager.StaticRoot.Object).Get<AdvertisePolicyToastScript>();
        s_toast!.Show(adDayAgree, adNightAgree);
    }
}
