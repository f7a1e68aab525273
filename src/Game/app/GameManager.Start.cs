using Bramwick.ActionTool.Data;
using Bramwick.Sounds;
using Qel.Network;

namespace HVT;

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

/// <summary>The start-up. When it stops early, the player is looking at the reason.</summary>
public sealed partial class GameManager
{
    private static Task? s_tables;

    private bool m_initializing;

    public EInitalizeStep InitializeStep { get; private set; }

    /// <summary>Tables, templates and the player's state are there.</summary>
    public bool IsInitialized => InitializeStep == EInitalizeStep.Completed;

    /// <summary>Runs once.</summary>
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
            NotificationManager_HVT.Instance.Init();
            AdsManager.Instance.Init();
            TrackingEventManager.Instance.Init();
            // The services need nothing of the tables, nor they of them.
            var services = ServerManager.Server.Connect();
            await Pass(EInitalizeStep.LoadData, LoadDataAsync());
            await Pass(EInitalizeStep.LoadSdk, services);
            if (!await Pass(EInitalizeStep.Login, ServerManager.Server.LogIn()))
            {
                ShowUnexpectedErrorPopup("error_start");
                return;
            }
            if (!await Pass(EInitalizeStep.LoadUserData, Player.LoadServerData()))
                return;
            UiServices.IsContentsUnlocked = static content => Player.Unlock.IsContentsUnlocked(content);
            InitializeStep = EInitalizeStep.Completed;
        }
        catch (Exception) when (IsOver)
        {
            // The player chose the title, and a new start-up is on its way.
        }
        catch (ApiAbortException)
        {
            ShowUnexpectedErrorPopup("error_start"); // tried again and again in vain
        }
        catch (Exception error) // also a wait that somebody else gave up: a start never ends without a word
        {
            Log.Error("GameManager", error);
            ShowUnexpectedErrorPopup(SentenceFor(error));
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

    /// <summary>A start-up that is no longer the current one ends at its next wait.</summary>
    private async Task<T> Pass<T>(EInitalizeStep step, Task<T> work)
    {
        await Pass(step, (Task)work);
        return await work;
    }

    private async Task Pass(EInitalizeStep step, Task work)
    {
        InitializeStep = step;
        await work;
        _life.Token.ThrowIfCancellationRequested();
    }
}
