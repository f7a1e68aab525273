namespace HVT;

/// <summary>Where the rooms of the game are joined: every hook of the process is set here, and put back here.</summary>
public static class WholeGame
{
    /// <summary>Scenes, battle screens, adverts and questions, as the player knows them.</summary>
    public static void Assemble()
    {
        PhoneScreens.Install();
        IntroSceneManager.Register();
        OutgameManager.Register();
        IngameScene.Register();
        IngameUiController.Register();
    }

    /// <summary>As a process begins: battles are blind, no advert comes, nobody is asked.</summary>
    public static void TakeApart()
    {
        IngameManager.CreateScreens = null;
        DeviceScreens.Current = new DeviceScreens();
        PageView.Create = PageView.None;
        AdsManager.CreateController = static () => new DummyAdController();
        AdsManager.DestroyInstance();
        UiServices.Reset();
    }
}
