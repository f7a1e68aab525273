namespace Vey.Engine.Ui;

/// <summary>What the platform's client shows by itself.</summary>
public static class TarnUi
{
    private static AdvertisePolicyToastScript? s_toast;

    /// <summary>A new notice takes the place of the last one.</summary>
    public static void ShowAdvertisePolicyToast(bool adDayAgree, bool adNightAgree)
    {
        if (s_toast.Alive())
            s_toast!.Object.DestroyNow();
        s_toast = Template.Create("AdvertisePolicyToast", UiManager.StaticRoot.Object).Get<AdvertisePolicyToastScript>();
        s_toast!.Show(adDayAgree, adNightAgree);
    }
}
