using System.Diagnostics;
using System.Globalization;
using Bramwick.Sounds;
using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// Runs the scene "Intro": starts the game behind the title and lets the player into the lobby, or back into the battle
/// that was left in the middle.
/// </summary>
public sealed class IntroSceneManager : Component
{
    public const string SceneName = "Intro";

    private const int TitleMusic = 420001;

    private static bool s_started;

    public Canvas_Title canvas_title = null!;

    private bool _leaving;

    public static void Register() => Scenes.Register(SceneName, Build);

    private static void Build() => Template.Create("UI/Intro/Intro");

    protected override void OnStart() => LoginRoutine().Forget();

    public async Task LoginRoutine()
    {
        canvas_title.versionInfo.Value = BuildManager.GetVersionText();
        canvas_title.SetLoadingGuage(0.3f);
        canvas_title.onClickStart = () => Enter().Forget();
        var manager = GameManager.Instance;
        manager.Initialize().Forget(); // the first call is on its way while the picture is put together
        // A start-up that stops has told the player why, and the bar stays where it is.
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
            return manager.IsInitialized || !canvas_title.Alive();
        });
        if (!canvas_title.Alive())
            return;
        SoundController.Instance.PlaySoundByKey(TitleMusic);
        canvas_title.forceSpeed = 4; // the rest of the bar holds nobody up
        canvas_title.SetLoadingGuage(1);
        await Async.Until(() => canvas_title.loadingGuage.Value >= 1);
        canvas_title.anim.Play("title_idle");
        canvas_title.EnableTapToStart();
        TellStartTime();
        // While the player looks at the title, what comes next is made ready.
        Template.PrepareAll("UI").Forget();
        Renderer.LoadAhead("ui", "battle", "creatures", "icons");
    }

    /// <summary>Whoever slows the start down shall see it.</summary>
    private static void TellStartTime()
    {
        if (s_started)
            return;
        s_started = true;
        using var process = Process.GetCurrentProcess();
        Log.Info("Start", string.Create(CultureInfo.InvariantCulture, $"The title answers after {(DateTime.Now - process.StartTime).TotalSeconds:0.00} s."));
    }

    private async Task Enter()
    {
        if (_leaving)
            return;
        _leaving = true;
        GameManager.Instance.IsFirstLogin.Value = false;
        var unfinished = RunCheck.CanResume(IngamePlayer.DbContext);
        if (unfinished && await AskToGoOn())
        {
            IngameManager.s_startData = new GameInitData { FromSavedData = true, StageKey = IngamePlayer.DbContext!.stage.stageKey };
            await GameManager.Instance.ChangeScene(ESceneName.Ingame);
            return;
        }
        IngamePlayer.Data.RemoveData();
        await GameManager.Instance.ChangeScene(ESceneName.Outgame);
    }

    private static async Task<bool> AskToGoOn()
    {
        var answer = new TaskCompletionSource<bool>();
        var popup = UiManager.AddPopup<Popup_Common>();
        popup.SetTitleText(LocalizationManager.GetLocalizedString("outgame_menu_popup_continue_play_title"));
        popup.SetMessageText(LocalizationManager.GetLocalizedString("outgame_menu_popup_continue_play_desc"));
        popup.EnableBg(false);
        popup.EnableBackButton(false);
        popup.buttonClose.Object.SetActive(false);
        popup.buttonOk.SetString(LocalizationManager.GetLocalizedString("button_common_resume"));
        popup.buttonCancel.SetString(LocalizationManager.GetLocalizedString("button_common_quit"));
        popup.buttonOk.SetListener(() => Answer(true));
        popup.buttonCancel.SetListener(() => Answer(false));
        return await answer.Task;

        void Answer(bool yes)
        {
            popup.Destroy();
            answer.TrySetResult(yes);
        }
    }
}
