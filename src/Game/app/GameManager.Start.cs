using Bramwick.ActionTool.Data;
using Bramwick.Sounds;
using Qel.Network;

namespace HVT;

/// <summary>Steps of the startup, shown by the title's progress bar.</summary>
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

/// <summary>The startup sequence. If it fails, an error message is shown.</summary>
public sealed partial class GameManager
{
    private static Task? s_tableLoadTask;

    private bool m_initializing;

    public EInitalizeStep InitializeStep { get; private set; }

    /// <summary>Whether tables, templates and the player's data are loaded.</summary>
    public bool IsInitialized => InitializeStep == EInitalizeStep.Completed;

    /// <summary>Runs the startup. Further calls are ignored.</summary>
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
            // Connect while the tables load: neither depends on the other.
            var connectTask = ServerManager.Server.Connect();
            await RunStartupStep(EInitalizeStep.LoadData, LoadDataAsync());
            await RunStartupStep(EInitalizeStep.LoadSdk, connectTask);
            if (!await RunStartupStep(EInitalizeStep.Login, ServerManager.Server.LogIn()))
            {
                ShowUnexpectedErrorPopup("error_start");
                return;
            }
            if (!await RunStartupStep(EInitalizeStep.LoadUserData, Player.LoadServerData()))
                return;
            UiServices.IsContentsUnlocked = static content => Player.Unlock.IsContentsUnlocked(content);
            InitializeStep = EInitalizeStep.Completed;
        }
        catch (Exception) when (HasEnded)
        {
            // Nothing to report: the player returned to the title, where a new startup is running.
        }
        catch (ApiAbortException)
        {
            ShowUnexpectedErrorPopup("error_start"); // all retries failed
        }
        catch (Exception error) // also catches cancellations, so that the startup never stops without a message
        {
            Log.Error("GameManager", error);
            ShowUnexpectedErrorPopup(GetErrorMessageKey(error));
        }
    }

    /// <summary>Preloads the tables and the save code in the background while the window opens.</summary>
    public static void Preload()
    {
        s_tableLoadTask = Table.LoadAsync();
        Task.Run(GameContentDbContext.WarmUp).Forget();
    }

    private static async Task LoadDataAsync()
    {
        if (s_tableLoadTask is { IsCompleted: false })
            await s_tableLoadTask;
        if (!Table.IsLoaded)
            await Table.LoadAsync();
        foreach (var folder in ActionToolResourceManager.TemplateFolders)
            ActionToolResourceManager.Instance.LoadAllAssetsFromResources(folder);
    }

    /// <summary>Waits for a step of the startup. Throws if the game has restarted meanwhile.</summary>
    private async Task<T> RunStartupStep<T>(EInitalizeStep step, Task<T> stepTask)
    {
        await RunStartupStep(step, (Task)stepTask);
        return await stepTask;
    }

    private async Task RunStartupStep(EInitalizeStep step, Task stepTask)
    {
        InitializeStep = step;
        await stepTask;
        _cancellation.Token.ThrowIfCancellationRequested();
    }
}
