using System.Diagnostics;
using System.Net.NetworkInformation;
using Bramwick.Sounds;

namespace HVT;

/// <summary>Runs the title scene: starts the game in the background, plays the intro for new players, opens the lobby.</summary>
public sealed class IntroSceneManager : Component
{
    public const string SceneName = "Intro";

    private const float ReplayButtonDelay = 0.5f; // seconds in which the replay button ignores clicks, because it appears where the skip button was
    private const float FinalBarSpeed = 4; // progress bar speed once everything is loaded, in bar lengths per second

    private static readonly string[] s_introTexturePages = ["scene_intro_1", "scene_intro_2", "scene_intro_3", "scene_intro_4", "scene_intro_5", "scene_intro_6"];

    private static bool s_isStartupDurationLogged;

    /// <summary>True until the intro has been played in this run of the program.</summary>
    private static bool _isFirstStartup = true;

    public Canvas_Title canvas_title = null!;

    private SceneObject? _intro;
    private float _introEndTime;
    private bool _processingLogin;
    private bool _isLeaving;

    public static void Register()
    {
        Scenes.Register(SceneName, Build);
        AdsManager.CreateController = static () => new VideoAdController();
    }

    private static void Build() => Template.Create("UI/Intro/Intro");

    protected override void OnCreate()
    {
        canvas_title.btnReplayIntro.AddClickHandler(() =>
        {
            if (Time.RealNow > _introEndTime + ReplayButtonDelay)
                PlayIntro().Forget();
        });
        canvas_title.onClickStart = GoToLobby;
    }

    protected override void OnStart() => Init().Forget();

    /// <summary>Consumes the back key, because there is no screen behind the title.</summary>
    protected override void OnUpdate() => Keyboard.ShouldLeaveScene();

    /// <summary>Starts the login in the background and, on the first launch, the intro.</summary>
    private async Task Init()
    {
        LoginRoutine().Forget();
        if (_isFirstStartup && GameManager.Instance.IsFirstLogin)
            await PlayIntro();
    }

    public async Task PlayIntro()
    {
        if (_intro.IsAlive())
            return;
        _isFirstStartup = false;
        Renderer.PreloadPages(s_introTexturePages);
        SoundManager.Instance.StopBgmAll();
        var intro = _intro = Template.Create("UI/Film/Opening", UiManager.SceneRoot.safeArea);
        intro.SetAsLastSibling();
        var isSkipped = false;
        intro.GetAllInChildren<Button>(includeInactive: true).Find(static button => button.Object.Name == "btn_IntroSkip")!.AddClickHandler(() => isSkipped = true);
        var sequence = intro.GetInChildren<Sequence>()!;
        await Async.Until(() => isSkipped || !intro.IsAlive() || !sequence.IsPlaying);
        if (!intro.IsAlive())
            return;
        intro.Destroy();
        _introEndTime = Time.RealNow;
        if (GameManager.Instance.IsInitialized)
            PlayMusic();
    }

    /// <summary>Initializes the game, including the login, and shows the progress. Called again if the player retries.</summary>
    public async Task LoginRoutine()
    {
        canvas_title.versionInfo.Value = BuildManager.GetVersionText();
        if (_processingLogin)
            return;
        if (NetSettings.Current.Endpoint.Length > 0 && !NetworkInterface.GetIsNetworkAvailable())
        {
            ShowInternetConnectionPopup();
            return;
        }
        _processingLogin = true;
        var manager = GameManager.Instance;
        manager.Initialize().Forget(); // not awaited: the loop below shows the progress
        // A failed startup shows its own error message. The progress bar just stops.
        await Async.Until(() =>
        {
            canvas_title.SetLoadingGuage(manager.InitializeStep switch
            {
                EInitalizeStep.LoadSettings => 0.1f,
                EInitalizeStep.LoadData => 0.3f,
                EInitalizeStep.LoadSdk => 0.6f,
                EInitalizeStep.Login => 0.7f,
                EInitalizeStep.LoadUserData => 0.9f,
                _ => canvas_title.curProgress,
            });
            return manager.IsInitialized || !canvas_title.IsAlive();
        });
        if (!canvas_title.IsAlive())
            return;
        _processingLogin = false;
        if (!_intro.IsAlive())
            PlayMusic();
        canvas_title.forceSpeed = FinalBarSpeed;
        canvas_title.SetLoadingGuage(1);
        await Async.Until(() => !canvas_title.IsAlive() || canvas_title.loadingGuage.Value >= 1);
        if (!canvas_title.IsAlive())
            return;
        canvas_title.anim.Play("title_idle");
        canvas_title.btnReplayIntro.Object.SetActive(true);
        canvas_title.EnableTapToStart();
        LogStartupDuration();
        // Preload the lobby while the player looks at the title. Its textures stay in memory, so that the tabs also
        // open without delay after a long battle.
        Template.PrecompileAll("UI").Forget();
        Assets.PreloadSoundEffects().Forget();
        Renderer.PreloadAndPinPages(["ui", "icons", .. Assets.Pages.Select(static page => page.Name).Except(s_introTexturePages)]);
    }

    private static void PlayMusic()
    {
        SoundManager.Instance.StopBgmAll();
        UiSound.TitleMusic.Play();
    }

    /// <summary>Logs the startup time, so that regressions are noticed.</summary>
    private static void LogStartupDuration()
    {
        if (s_isStartupDurationLogged)
            return;
        s_isStartupDurationLogged = true;
        using var process = Process.GetCurrentProcess();
        Log.Info("Start", $"The title is ready after {(DateTime.Now - process.StartTime).TotalSeconds:0.00} s.");
    }

    private void ShowInternetConnectionPopup() =>
        GameManager.Instance.ShowUnexpectedErrorPopup("ui_popup_error_internet_connection", () => LoginRoutine().Forget());

    private void GoToLobby()
    {
        if (_isLeaving || _intro.IsAlive())
            return;
        _isLeaving = true;
        var manager = GameManager.Instance;
        if (manager.IsFirstLogin)
        {
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_03_terms_agree);
            QelHelper.Tarn_SetAdvertisePolicy(true, true);
            manager.IsFirstLogin.Value = false;
        }
        manager.ChangeScene(ESceneName.Outgame).Forget();
    }
}
