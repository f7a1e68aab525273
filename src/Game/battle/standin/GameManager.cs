using Bramwick.ActionTool.Data;
using Bramwick.Sounds;

namespace HVT;

public enum ESceneName
{
    Outgame = 0,
    Ingame = 1,
}

/// <summary>The little of the application's shell that a battle needs.</summary>
public sealed class GameManager : Singleton<GameManager>
{
    /// <summary>Tables, templates and the player's state are there.</summary>
    public bool Initialized { get; private set; }

    public async Task Initialize()
    {
        if (Initialized)
            return;
        foreach (var folder in ActionToolResourceManager.Folders)
            ActionToolResourceManager.Instance.LoadAllAssetsFromResources(folder);
        (SoundManager.Instance.bgmOnOff, SoundManager.Instance.sfxOnOff) = (GameSettings.BgmOnOff, GameSettings.SfxOnOff);
        await Player.LoadServerData();
        Initialized = true;
    }

    /// <summary>The world runs at its usual speed again in the new scene.</summary>
    public async Task ChangeScene(ESceneName scene)
    {
        CTS.RefreshSceneCts();
        await Scenes.LoadAsync(scene.ToString());
        Time.Scale = 1;
    }
}
