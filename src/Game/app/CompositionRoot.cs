namespace HVT;

/// <summary>Composition root: connects the parts of the game by setting their static hooks.</summary>
public static class CompositionRoot
{
    /// <summary>Registers the scenes, battle UI, ads and system dialogs of the real game.</summary>
    public static void Install()
    {
        SimulatedSystemDialogs.Install();
        IntroSceneManager.Register();
        OutgameManager.Register();
        IngameScene.Register();
        IngameUiController.Register();
    }

    /// <summary>Resets the hooks to their defaults for tests: headless battles, no ads, no dialogs.</summary>
    public static void Reset()
    {
        IngameManager.CreateUi = null;
        SystemDialogs.Current = new SystemDialogs();
        WebPageView.Create = WebPageView.ThrowNotSupported;
        AdsManager.CreateController = static () => new DummyAdController();
        AdsManager.DestroyInstance();
        UiServices.Reset();
    }
}
