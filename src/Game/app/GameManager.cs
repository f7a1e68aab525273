using Bramwick.QA;
using Bramwick.Sounds;
using Qel.Common.Network;
using Qel.Network;

namespace HVT;

/// <summary>How the player signs in.</summary>
public enum ELoginType
{
    None = 0,
    Guest = 1,
    Google = 2,
    Apple = 3,
}

/// <summary>
/// Controls the game from startup to shutdown. Each return to the title creates a new instance and cancels everything
/// that the old instance was waiting for.
/// </summary>
public sealed partial class GameManager : Singleton<GameManager>
{
    private readonly CancellationTokenSource _cancellation = new();

    /// <summary>Player id of this device's guest account; empty if there is none.</summary>
    public PlayerPrefsString GuestId = new("guestId");

    /// <summary>How the player last signed in.</summary>
    public PlayerPrefsEnum<ELoginType> LoginType = new("loginPlatform", ELoginType.None);

    /// <summary>True until the player first enters the lobby on this device.</summary>
    public PlayerPrefsBool IsFirstLogin = new("firstLogin", true);

    /// <summary>Number of guide pages shown so far. Each lost battle shows the next page.</summary>
    public PlayerPrefsInt ShownGuidePageCount = new("lessons");

    private bool HasEnded => _cancellation.IsCancellationRequested;

    /// <summary>Returns to the title and starts over. Only the loaded tables are kept.</summary>
    public void Restart()
    {
        if (HasEnded)
            return;
        if (IngameManager.GetInstanceOrNull() is { Initialized: true })
            Game.Current.Save(); // save the battle, so that the player can resume it
        End();
        UiManager.ClearAll();
        Scenes.Load(IntroSceneManager.SceneName);
        Time.Scale = 1; // reset the time scale last: until the battle is torn down, it can pause the game
        SceneFadeController.FadeIn(0).Forget();
    }

    /// <summary>Cancels everything that this instance is waiting for.</summary>
    internal void End()
    {
        _cancellation.Cancel();
        ApiBase<Api>.EndSession();
        Player.EndSession();
        CTS.RefreshSceneCts();
        DestroyInstance();
    }

    public void Quit() => App.Quit();

    /// <summary>Shows the frame rate in the developer console until the coroutine is stopped.</summary>
    public System.Collections.IEnumerator UpdateLogPeriodically()
    {
        while (Canvas_QAController.Instance is { } console)
        {
            console.SetLog($"FPS: {console.fps}\n");
            yield return null;
        }
    }

    /// <summary>Price in gems for skipping a waiting time.</summary>
    public static ItemData GetSkipCost(int second) =>
        new(CurrencyKey.Gem, second == 0 ? 0 : Table.Const.skip_cost_amount * (second / Table.Const.skip_cost_time + 1));

    /// <param name="callBack">Receives true if the ad was watched to the end.</param>
    public void RequestAds(string adType, Action<bool>? callBack)
    {
        SoundManager.Instance.AllPause();
        TrackingEventManager.Instance.SendTrackingEventVideoAd(VideoAdTrackingType.videoad_xx_start, adType, "");
        AdsManager.Instance.RequestAds(result =>
        {
            SoundManager.Instance.AllResume();
            curAdErrorType = result;
            try
            {
                if (result == VideoAdResultType.Success)
                    QuestProgress.Add(EQuestConditionType.watch_ad);
            }
            finally
            {
                callBack?.Invoke(result == VideoAdResultType.Success); // call back even after an exception, or the caller would wait forever
            }
        });
    }
}
