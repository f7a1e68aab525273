namespace Vey.Engine.Ui;

/// <summary>Toasts that the platform's client shows.</summary>
public static class TarnUi
{
    private static AdvertisePolicyToastScript? s_toast;

    /// <summary>Replaces the previous toast if it is still visible.</summary>
    public static void ShowAdvertisePolicyToast(bool adDayAgree, bool adNightAgree)
    {
        if (s_toast.IsAlive())
            s_toast!.Object.DestroyNow();
        s_toast = Template.Create("AdvertisePolicyToast", UiManager.StaticRoot.Object).Get<AdvertisePolicyToastScript>();
        s_toast!.Show(adDayAgree, adNightAgree);
    }
}
