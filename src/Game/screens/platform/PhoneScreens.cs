namespace HVT;

/// <summary>Dialogs that the phone's system would show. They appear above all windows of the game.</summary>
public sealed class PhoneScreens : SystemDialogs
{
    public override Task<bool> ConfirmPurchaseAsync(StoreProduct product) => Open<Canvas_StoreDialog>().AskAsync(product);

    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Open<Canvas_AccountPicker>().AskAsync(accounts);

    /// <summary>Makes the platform's SDK use the game's own dialogs and pages.</summary>
    public static void Install()
    {
        Current = new PhoneScreens();
        PageView.Create = static () => new GamePage();
    }

    internal static T Open<T>() where T : UiView
    {
        var view = UiManager.Get<T>();
        view.Object.SetParent(Popup.popupParent, keepWorld: false);
        UiManager.Add(view);
        return view;
    }
}
