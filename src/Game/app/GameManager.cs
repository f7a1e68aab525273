using System.Globalization;
using Bramwick.QA;
using Bramwick.Sounds;
using Qel.Common.Network;
using Qel.Network;

namespace HVT;

/// <summary>Whose account opens the game.</summary>
public enum ELoginType
{
    None = 0,
    Guest = 1,
    Google = 2,
    Apple = 3,
}

/// <summary>
/// Starts the game and leads from scene to scene. Every return to the title ends this one and begins another: what an
/// old one still waits for comes to nothing.
/// </summary>
public sealed partial class GameManager : Singleton<GameManager>
{
    private readonly CancellationTokenSource _life = new();

    /// <summary>The id by which this device's guest is known; empty without one.</summary>
    public PlayerPrefsString GuestId = new("guestId");

    /// <summary>How the player signed in last.</summary>
    public PlayerPrefsEnum<ELoginType> LoginType = new("loginPlatform", ELoginType.None);

    /// <summary>The player has not yet entered the game on this device.</summary>
    public PlayerPrefsBool IsFirstLogin = new("firstLogin", true);

    /// <summary>So many pages of the guide have opened after lost fights.</summary>
    public PlayerPrefsInt Lessons = new("lessons");

    private bool IsOver => _life.IsCancellationRequested;

    /// <summary>Back to the title, where everything but the loaded tables begins anew.</summary>
    public void Restart()
    {
        if (IsOver)
            return;
        if (IngameManager.GetInstanceOrNull() is { Initialized: true })
            Game.Current.Save(); // as when the window is closed
        End();
        UiManager.ClearAll();
        Scenes.Load(IntroSceneManager.SceneName);
        Time.Scale = 1; // whatever stopped the fight has stopped it until it was taken apart
        SceneFadeController.FadeIn(0).Forget();
    }

    /// <summary>Whatever this game has still under way comes to nothing.</summary>
    internal void End()
    {
        _life.Cancel();
        ApiBase<Api>.EndSession();
        Player.Leave();
        CTS.RefreshSceneCts();
        DestroyInstance();
    }

    public void Quit() => App.Quit();

    /// <summary>For developers: the frame rate in the console's log panel, until somebody ends the routine.</summary>
    public System.Collections.IEnumerator UpdateLogPeriodically()
    {
        while (Canvas_QAController.Instance is { } console)
        {
            console.SetLog(string.Create(CultureInfo.InvariantCulture, $"FPS: {console.fps}\n"));
            yield return null;
        }
    }

    /// <summary>What it costs not to wait so long.</summary>
    public static ItemData GetSkipCost(int second) =>
        new(CurrencyKey.Gem, second == 0 ? 0 : Table.Const.skip_cost_amount * (second / Table.Const.skip_cost_time + 1));

    /// <param name="callBack">Hears whether the advert was watched to its end.</param>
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
                callBack?.Invoke(result == VideoAdResultType.Success); // or whoever paid with it would wait for ever
            }
        });
    }
}
