namespace HVT;

/// <summary>Sheets of the phone itself: they lie over every window of the game.</summary>
public sealed class PhoneScreens : DeviceScreens
{
    public override Task<bool> BuyAsync(StoreProduct product) => Open<Canvas_StoreDialog>().AskAsync(product);

    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Open<Canvas_AccountPicker>().AskAsync(accounts);

    /// <summary>Has the platform's modules show what they have to show.</summary>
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
