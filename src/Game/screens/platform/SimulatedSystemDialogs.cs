namespace HVT;

/// <summary>Simulates the dialogs of a phone's operating system. They appear above all windows of the game.</summary>
public sealed class SimulatedSystemDialogs : SystemDialogs
{
    public override Task<bool> ConfirmPurchaseAsync(StoreProduct product) => Open<Canvas_StoreDialog>().ConfirmPurchaseAsync(product);

    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Open<Canvas_AccountPicker>().PickAsync(accounts);

    /// <summary>Makes the platform's SDK use these dialogs and the <see cref="InGameBrowser"/>.</summary>
    public static void Install()
    {
        Current = new SimulatedSystemDialogs();
        WebPageView.Create = static () => new InGameBrowser();
    }

    internal static T Open<T>() where T : UiView
    {
        var view = UiManager.Get<T>();
        view.Object.SetParent(Popup.popupParent, keepWorldTransform: false);
        UiManager.Add(view);
        return view;
    }
}
