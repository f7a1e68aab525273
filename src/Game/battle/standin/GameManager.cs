using Bramwick.ActionTool.Data;
using Bramwick.Sounds;
using Emberwatch.Engine;

namespace HVT;

public enum ESceneName
{
    Outgame = 0,
    Ingame = 1,
}

/// <summary>The little of the application's shell that a battle needs.</summary>
public sealed class GameManager : Singleton<GameManager>
{
    /// <summary>The player has not yet entered the game on this device.</summary>
    public static bool IsFirstLogin
    {
        get => Preferences.GetInt("firstLogin", 1) != 0;
        set => Preferences.SetInt("firstLogin", value ? 1 : 0);
    }

    /// <summary>Tables, templates and the player's state are there.</summary>
    public bool Initialized { get; private set; }

    public async Task Initialize()
    {
        if (Initialized)
            return;
        if (Table.Stage.Count == 0)
            await Table.LoadAsync();
        foreach (var folder in ActionToolResourceManager.Folders)
            ActionToolResourceManager.Instance.LoadAllAssetsFromResources(folder);
        (SoundManager.Instance.bgmOnOff, SoundManager.Instance.sfxOnOff) = (GameSettings.BgmOnOff, GameSettings.SfxOnOff);
        await Player.LoadServerData();
        UiServices.CurrencyAmount = static key => Player.Currency.GetAmount(key);
        Initialized = true;
    }

    /// <summary>Nobody has adverts to show yet, so their reward is free.</summary>
    public void RequestAds(string adType, Action<bool>? callBack) => callBack?.Invoke(true);

    /// <summary>The world runs at its usual speed again in the new scene.</summary>
    public async Task ChangeScene(ESceneName scene)
    {
        CTS.RefreshSceneCts();
        var covered = IngameManager.CreateScreens is not null; // a blind battle has nobody who uncovers it
        if (covered)
            await SceneFadeController.FadeOut(0);
        await Scenes.LoadAsync(scene.ToString());
        Time.Scale = 1;
        if (covered && scene == ESceneName.Outgame)
            SceneFadeController.FadeIn(0).Forget();
    }
}
