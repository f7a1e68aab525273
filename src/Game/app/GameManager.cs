using Bramwick.ActionTool.Data;
using Bramwick.Sounds;
using Emberwatch.Engine;
using Qel.Network;

namespace HVT;

public enum ESceneName
{
    Outgame = 0,
    Ingame = 1,
}

/// <summary>Where the start-up stands. The title's bar follows it.</summary>
public enum EInitalizeStep
{
    None = 0,
    LoadSettings = 1,
    LoadData = 2,
    LoadSdk = 3,
    Login = 4,
    LoadUserData = 5,
    Completed = 6,
}

/// <summary>Whose account opens the game.</summary>
public enum ELoginType
{
    None = 0,
    Guest = 1,
    Google = 2,
    Apple = 3,
}

/// <summary>Starts the game and leads from scene to scene.</summary>
public sealed partial class GameManager : Singleton<GameManager>
{
    private static Task? s_tables;

    private bool m_initializing;
    private bool m_isSceneLoading;
    private bool m_isRestarting;

    /// <summary>The id by which this device's guest is known; empty without one.</summary>
    public PlayerPrefsString GuestId = new("guestId");

    /// <summary>How the player signed in last.</summary>
    public PlayerPrefsEnum<ELoginType> LoginType = new("loginPlatform", ELoginType.None);

    /// <summary>The player has not yet entered the game on this device.</summary>
    public PlayerPrefsBool IsFirstLogin = new("firstLogin", true);

    public EInitalizeStep InitializeStep { get; private set; }

    /// <summary>Tables, templates and the player's state are there.</summary>
    public bool IsInitialized => InitializeStep == EInitalizeStep.Completed;

    /// <summary>Runs once. When it stops early, the player is looking at the reason.</summary>
    public async Task Initialize()
    {
        if (m_initializing || IsInitialized)
            return;
        m_initializing = true;
        CriticalError = false;
        try
        {
            InitializeStep = EInitalizeStep.LoadSettings;
            (SoundManager.Instance.bgmOnOff, SoundManager.Instance.sfxOnOff) = (GameSettings.BgmOnOff, GameSettings.SfxOnOff);
            InitializeStep = EInitalizeStep.Login;
            // The server needs nothing of the tables, nor they of it.
            var login = ServerManager.Server.LogIn();
            await LoadDataAsync();
            if (!await login)
            {
                ShowUnexpectedErrorPopup("Login Fail Error");
                return;
            }
            InitializeStep = EInitalizeStep.LoadUserData;
            if (!await Player.LoadServerData())
                return;
            UiServices.CurrencyAmount = static key => Player.Currency.Get(key);
            UiServices.IsContentsUnlocked = static content => Player.Unlock.IsContentsUnlocked(content);
            InitializeStep = EInitalizeStep.Completed;
        }
        catch (Exception) when (m_isRestarting)
        {
            // The player chose the title, and a new start-up is on its way.
        }
        catch (ApiAbortException)
        {
            await HandleCriticalError("Connection", quit: false); // tried again and again in vain
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Error("GameManager", error);
            ShowUnexpectedErrorPopup(error.GetType().Name);
        }
    }

    /// <summary>Does what the start-up needs and no frame has to wait for: to be called while the window opens.</summary>
    public static void LoadAhead()
    {
        s_tables = Table.LoadAsync();
        Task.Run(GameContentDbContext.Rehearse).Forget();
    }

    private static async Task LoadDataAsync()
    {
        if (s_tables is { IsCompleted: false })
            await s_tables;
        if (!Table.IsLoaded)
            await Table.LoadAsync();
        foreach (var folder in ActionToolResourceManager.Folders)
            ActionToolResourceManager.Instance.LoadAllAssetsFromResources(folder);
    }

    /// <summary>The world runs at its usual speed again in the new scene.</summary>
    public async Task ChangeScene(ESceneName scene)
    {
        CTS.RefreshSceneCts();
        if (m_isSceneLoading)
            return;
        m_isSceneLoading = true;
        try
        {
            var covered = IngameManager.CreateScreens is not null; // a blind battle has nobody who uncovers it
            if (covered)
                await SceneFadeController.FadeOut(0);
            UiManager.Clear();
            await Scenes.LoadAsync(scene.ToString());
            Time.Scale = 1;
            if (covered && scene == ESceneName.Outgame)
                SceneFadeController.FadeIn(0).Forget();
        }
        finally
        {
            m_isSceneLoading = false;
        }
    }

    /// <summary>Begins a stage with the heroes of the line-up. Whoever calls has paid for it.</summary>
    public void PlayGame(int stageKey)
    {
        QuestProgress.Add(EQuestConditionType.play_stage);
        IngameManager.s_startData = new GameInitData
        {
            StageKey = stageKey,
            CharacterKeys = [HeroAt(ECharacterPlayState.Main), HeroAt(ECharacterPlayState.Sub)],
            BossSeasonId = Player.Challenge_BossRaid.CurrentSeasonCache?.SeasonInfo.season_id,
        };
        ChangeScene(ESceneName.Ingame).Forget();

        static int HeroAt(ECharacterPlayState place) => Player.Character.CharacterCaches.First(hero => hero.currentPlayState_normal == place).Key;
    }

    /// <summary>Back to the title, where everything but the loaded tables begins anew.</summary>
    public void Restart()
    {
        m_isRestarting = true;
        Player.Leave();
        CTS.RefreshSceneCts();
        DestroyInstance();
        UiManager.Clear();
        Time.Scale = 1;
        Scenes.Load(IntroSceneManager.SceneName);
    }

    public void Quit() => App.Quit();
}
