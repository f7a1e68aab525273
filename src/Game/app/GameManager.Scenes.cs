namespace HVT;

public enum ESceneName
{
    Outgame = 0,
    Ingame = 1,
}

/// <summary>Scene changes. Errors are shown to the player and lead back to the title.</summary>
public sealed partial class GameManager
{
    private readonly ReentrancyGuard _battleStartGuard = new();
    private bool m_isSceneLoading;

    /// <summary>Fades out the screen, loads a scene and resets the time scale. The new scene fades itself in when it is ready.</summary>
    public async Task ChangeScene(ESceneName scene)
    {
        if (HasEnded)
            return;
        CTS.RefreshSceneCts();
        if (m_isSceneLoading)
            return;
        m_isSceneLoading = true;
        try
        {
            if (IngameManager.CreateUi is not null) // no fade-out for headless battles: they have no UI that would fade in again
                await SceneFadeController.FadeOut(0);
            await Async.NextFrame(_cancellation.Token); // let the caller finish before its scene is destroyed
            UiManager.Clear();
            Scenes.Load(scene.ToString());
            Time.Scale = 1;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await HandleSceneError(error);
        }
        finally
        {
            m_isSceneLoading = false;
        }
    }

    /// <summary>Runs the startup of a scene. If it fails, shows an error and returns to the title.</summary>
    public async Task RunSceneStartup(Func<Task> start)
    {
        try
        {
            await start();
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await HandleSceneError(error);
        }
    }

    /// <summary>Pays for a battle and starts it. Ignores further calls in the meantime.</summary>
    /// <param name="pay">Returns false if the player can't pay.</param>
    public void StartBattle(int stageKey, Func<Task<bool>> pay) => _battleStartGuard.Run(async () =>
    {
        using var inputBlock = BlockInput(); // otherwise the lobby would still react to taps while the battle loads
        if (await pay())
            await PlayGame(stageKey);
    });

    /// <summary>Starts a stage with the heroes of the party. Doesn't charge the entry cost: <see cref="StartBattle"/> does.</summary>
    public Task PlayGame(int stageKey)
    {
        QuestProgress.Add(EQuestConditionType.play_stage);
        Player.DbContext.SaveChanges(false).Forget(); // save the quest progress now: the game may be closed during the battle
        IngameManager.s_startData = new GameInitData
        {
            StageKey = stageKey,
            CharacterKeys = Player.Character.GetPartyHeroKeys(stageKey),
            BossSeasonId = Player.Challenge_BossRaid.GetSeasonOrNull(null)?.season_id,
        };
        return ChangeScene(ESceneName.Ingame);
    }

    private async Task HandleSceneError(Exception error)
    {
        Log.Error("GameManager", error);
        Time.Scale = 1; // the failed scene may have paused the game
        await ShowErrorAndRestart("error_scene");
    }
}
