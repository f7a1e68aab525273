namespace HVT;

public enum ESceneName
{
    Outgame = 0,
    Ingame = 1,
}

/// <summary>Entering a scene is one step: cover, build, let the scene start, uncover. When it fails, the player reads so.</summary>
public sealed partial class GameManager
{
    private readonly OneAtATime _fight = new();
    private bool m_isSceneLoading;

    /// <summary>The world runs at its usual speed again in the new scene, which uncovers itself when it has started.</summary>
    public async Task ChangeScene(ESceneName scene)
    {
        if (IsOver)
            return;
        CTS.RefreshSceneCts();
        if (m_isSceneLoading)
            return;
        m_isSceneLoading = true;
        try
        {
            if (IngameManager.CreateScreens is not null) // a blind battle has nobody who uncovers it
                await SceneFadeController.FadeOut(0);
            await Async.NextFrame(_life.Token); // between two frames, so that whoever asked can finish in peace
            UiManager.Clear();
            Scenes.Load(scene.ToString());
            Time.Scale = 1;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await Fail(error);
        }
        finally
        {
            m_isSceneLoading = false;
        }
    }

    /// <summary>Runs what a scene has to do before it can be shown. One that fails leads back to the title.</summary>
    public async Task Enter(Func<Task> start)
    {
        try
        {
            await start();
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await Fail(error);
        }
    }

    /// <summary>Pays for a fight and begins it. Until the lobby is gone no other can be paid, however often the player taps.</summary>
    /// <param name="pay">False when the player can't; he has heard why.</param>
    public void StartFight(int stageKey, Func<Task<bool>> pay) => _fight.Run(async () =>
    {
        using var cover = Cover(); // the lobby would answer another tap in the middle of the fight
        if (await pay())
            await PlayGame(stageKey);
    });

    /// <summary>Begins a stage with the heroes of the line-up. Whoever calls has paid for it.</summary>
    public Task PlayGame(int stageKey)
    {
        QuestProgress.Add(EQuestConditionType.play_stage);
        Player.DbContext.SaveChanges(false).Forget(); // the fight counts even if the game is closed in the middle of it
        IngameManager.s_startData = new GameInitData
        {
            StageKey = stageKey,
            CharacterKeys = Player.Character.Party,
            BossSeasonId = Player.Challenge_BossRaid.SeasonOrNull(null)?.season_id,
        };
        return ChangeScene(ESceneName.Ingame);
    }

    private async Task Fail(Exception error)
    {
        Log.Error("GameManager", error);
        Time.Scale = 1; // a battle may have stopped it
        await TellAndRestart("error_scene");
    }
}
