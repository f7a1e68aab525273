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

    /// <summary>Resets the game's static state after a test: headless battles, no ads, no dialogs, no player.</summary>
    public static void Reset()
    {
        IngameManager.CreateUi = null;
        SystemDialogs.Current = new SystemDialogs();
        WebPageView.Create = WebPageView.ThrowNotSupported;
        AdsManager.CreateController = static () => new DummyAdController();
        AdsManager.DestroyInstance();
        UiServices.Reset();
        GameManager.DestroyInstance();
        GameManager.CriticalError = false;
        NotificationManager_HVT.DestroyInstance();
        QelHelper.Reload();
        Player.SetDefaultErrorHandler(PlayerErrorHandler.HandleError);
        IngameManager.s_startData = null;
        IngamePlayer.DbContext = null;
        (Game.Current, Game.StageEndData) = (null!, null);
        LocalServices.ConfigureOptions = null;
        ServerTime.Clock = TimeProvider.System;
    }
}
