using System.Collections;

namespace HVT;

/// <summary>Connects a battle to its UI: shows the HUD and opens windows in response to events of the battle.</summary>
public sealed partial class IngameUiController : Component, IBattleUi
{
    private const float FirstWindowDelay = 1; // scaled seconds before the first window can open
    private const float ReviveWindowDelay = 1; // real seconds between the hero's death and the offer to revive
    private const float BackdropFadeInTime = 0.1f, BackdropFadeOutTime = 0.2f; // fade times in seconds, matched to those of the windows

    private static readonly TimeSpan s_sleepThreshold = TimeSpan.FromSeconds(5); // a longer gap between two frames means that the device was asleep

    // Windows that are open or waiting to open. The function returns whether the window still has anything to show.
    private readonly Dictionary<UiView, Func<bool>> _activeWindows = [];
    private bool _canOpenWindows; // false in the first second of the battle
    private bool _shouldPause; // whether to pause as soon as possible, because the game has lost the focus
    private DateTime _lastFrameTime; // wall clock time, because other clocks can stop during sleep
    private IngamePauseView _windowPause = null!; // pauses the battle until the last of several consecutive windows has closed
    private UiGroup _backdrop = null!; // stays visible between two consecutive windows
    private Canvas_IngameWorld _worldCanvas = null!;

    /// <summary>Real seconds in which a new window ignores clicks: the player may still be tapping to move the hero.</summary>
    public const float WindowClickBlockTime = 0.5f;

    /// <summary>Whether something other than the windows of this class pauses the battle, e.g. the pause screen.</summary>
    private bool IsPausedByOthers => IngameManager.Instance.IsPausedByOthers(_windowPause);

    /// <summary>Whether one window is closing and the next one is about to open.</summary>
    private bool IsBetweenWindows => _windowPause.Object.ActiveSelf && !IsPausedByOthers && !Game.Current.CurPlayer.IsDead && _activeWindows.Values.Any(static hasMore => hasMore());

    /// <summary>Makes all following battles use this UI.</summary>
    public static void Register() => IngameManager.CreateUi =
        static manager => manager.Object.GetOrCreateChildByName("ui controller").GetOrAdd<IngameUiController>();

    protected override void OnCreate()
    {
        _worldCanvas = Template.Create("UI/Ingame/Canvas_IngameWorld").Get<Canvas_IngameWorld>()!;
        _windowPause = new SceneObject("choosing", Object, active: false).Add<IngamePauseView>();
        _shouldPause = !App.IsFocused;
        App.FocusChanged += OnFocusChanged;
    }

    protected override void OnDestroy()
    {
        App.FocusChanged -= OnFocusChanged;
        WaveController.waveStart -= OnWaveStart;
    }

    protected override void OnEnable()
    {
        var events = UiEventManager<UiEvent>.Instance;
        events.Register(this, UiEvent.Ingame_UpdateSkillPoint, _ => OpenSkillCanvasIfPointExist().Forget());
        events.Register(this, UiEvent.Ingame_UpdateSkillBoxPoint, _ => OpenTreasureBoxCanvas().Forget());
        events.Register(this, UiEvent.Ingame_GameStateChanged, _ => SetState(Game.Current.GameState));
        events.Register(this, UiEvent.Ingame_PlayerDead, _ => OnPlayerDead().Forget());
    }

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);

    public void Initialize()
    {
        var run = Game.Current;
        run.m_PlayerInputController = new PlayerInputHandler();
        WaveController.waveStart += OnWaveStart;

        _backdrop = Template.Create("UI/Ingame/Dark", UiManager.SceneRoot.safeArea, active: false).Get<UiGroup>()!;
        var hud = UiManager.Get<Canvas_IngameMain>();
        hud.obj_tag.SetActive(run.EnableTagSystem);
        hud.obj_gold.SetActive(!run.CurStage.DropsResearchPoints);
        hud.obj_researchPoint.SetActive(run.CurStage.DropsResearchPoints);
        hud.Show();
        UiManager.Show<Canvas_Exp>();
        UiManager.Get<Canvas_SelectSkill>();
        UiManager.Show<Canvas_Joystick>();
        UiManager.Get<Canvas_BossHp>();
        UiManager.Get<Canvas_Pause>();
        UiManager.Get<Canvas_Statistic>();
        SetState(run.GameState);
        if (run.Goal != EGoal.Progress)
        {
            _worldCanvas.bossRoomArrow.Object.SetActive(false); // hide the arrow until it has a target
            _worldCanvas.bossRoomArrow.Radius = 0; // show the arrow even if the target is only just outside the view
        }
        StartCoroutine(OpenFirstWindows());
    }

    private IEnumerator OpenFirstWindows()
    {
        yield return Wait.Seconds(FirstWindowDelay);
        _canOpenWindows = true;
        var run = Game.Current;
        if (run.StageBuff.HasUnseenBuffs)
            OpenWhileNeeded(UiManager.Get<Canvas_StageBuff>(), static () => Game.Current.StageBuff.HasUnseenBuffs, ShowStageBuffs).Forget();
        // Offer the skill set before single skills, because it replaces all skills learned so far.
        if (run.Skill.HasPendingSkillSet)
            OpenWhileNeeded(UiManager.Get<Canvas_BossRaidSelectSkill>(), static () => Game.Current.Skill.HasPendingSkillSet, UiManager.Add).Forget();
        OpenSkillCanvasIfPointExist().Forget();
        OpenTreasureBoxCanvas().Forget();
        if (run.CurStage.IsFirstStage)
            new SceneObject("move guide", Object).Add<MovementGuide>();
    }

    private static void ShowStageBuffs(UiView view)
    {
        Game.Current.StageBuff.HasUnseenBuffs = false;
        UiManager.Add(view);
        ((Canvas_StageBuff)view).SetUp(1);
    }

    /// <summary>Replaces the experience bar with the boss's health bar during a boss fight.</summary>
    public void SetState(EGameState state)
    {
        switch (state)
        {
            case EGameState.Boss:
                UiManager.Pop<Canvas_Exp>();
                UiManager.Show<Canvas_BossHp>().Setup(Game.Current.CurBoss!);
                break;
            case EGameState.Normal:
                UiManager.Show<Canvas_Exp>();
                UiManager.Pop<Canvas_BossHp>();
                break;
        }
    }

    // ---- windows opened by the battle

    private Task OpenSkillCanvasIfPointExist() =>
        OpenWhileNeeded(UiManager.Get<Canvas_SelectSkill>(), static () => Game.Current.Skill.Point >= 1, static view => view.Show());

    private Task OpenTreasureBoxCanvas() =>
        OpenWhileNeeded(UiManager.Get<Canvas_TreasureBox>(), static () => Game.Current.Skill.HasSkillBoxKey, UiManager.Add);

    /// <summary>
    /// Opens a window repeatedly, as long as there is more to show. Further calls for the same window return
    /// immediately. The battle stays paused until the last window has closed, so that no time passes between two of
    /// them.
    /// </summary>
    private async Task OpenWhileNeeded(UiView view, Func<bool> hasMore, Action<UiView> open)
    {
        if (!_canOpenWindows || !_activeWindows.TryAdd(view, hasMore))
            return;
        try
        {
            var closedFrame = 0; // frame in which the previous window closed
            while (await WaitUntilWindowCanOpen(hasMore))
            {
                // Block clicks if the window opens during the fight: the player may still be tapping to move the hero.
                // Not needed if it directly follows another window.
                if (Time.FrameCount > closedFrame)
                    Pointer.BlockClicks(WindowClickBlockTime);
                _windowPause.Object.SetActive(true);
                open(view);
                // Collect items that are still flying to the hero. They could otherwise open the next window right after this one.
                PickUpObj_Currency.CollectFlyingExpAndSkillBoxes();
                await Async.Until(() => view.State == EUiState.Disappeared, CTS.Token);
                closedFrame = Time.FrameCount;
            }
        }
        finally
        {
            _activeWindows.Remove(view);
            if (_activeWindows.Count == 0)
                _windowPause.Object.SetActive(false);
        }
    }

    /// <summary>
    /// Waits until the previous window has closed, nothing else pauses the battle, the hero is alive and no boss is
    /// being announced. Returns false if there is nothing left to show.
    /// </summary>
    private async Task<bool> WaitUntilWindowCanOpen(Func<bool> hasMore)
    {
        await Async.Until(() => !IsNeeded() || (!IsPausedByOthers && !IsLeaving() && !Game.Current.CurPlayer.IsDead && UiManager.GetIfOpen<Canvas_BossWarning>() is null), CTS.Token);
        return IsNeeded();

        bool IsLeaving() => _activeWindows.Keys.Any(static view => view.State == EUiState.Disappearing);

        bool IsNeeded() => hasMore() && !Game.Current.IsGameEnd;
    }

    private static void OnWaveStart(Wave wave)
    {
        if (!wave.PreEff)
            return;
        UiManager.Add<Canvas_MonsterWarning>();
        var camera = IngameManager.Instance.Cam;
        camera.ZoomTo(camera.GetCurZoom() * Table.Const.cam_zoom_increment * 0.01f, Table.Const.cam_zoom_time * 0.001f).Forget();
    }

    /// <summary>Offers to revive the hero after a short delay, unless the run has ended by then.</summary>
    private async Task OnPlayerDead()
    {
        await Async.RealDelay(ReviveWindowDelay, CTS.Token);
        await Async.Until(() => !IsPausedByOthers, CTS.Token); // wait until the player has finished an open skill selection
        var run = Game.Current;
        if (run.IsGameEnd || run.Character.ReviveCount >= Table.Const.player_revive_max)
            return;
        UiManager.Add<Canvas_Revive>().StartTimer(Table.Const.player_revive_time);
        Pointer.BlockClicks(WindowClickBlockTime);
    }

    // ---- pausing the battle

    protected override void OnUpdate()
    {
        if (Keyboard.ShouldLeaveScene())
            Pause();
        if (HasDeviceSlept())
            OnDeviceWake();
        PauseWhenUnfocused();
        if (_backdrop.IsAlive())
            UpdateBackdrop();
    }

    /// <summary>Keeps the backdrop visible between two windows, so that the battle doesn't flash up.</summary>
    private void UpdateBackdrop()
    {
        _backdrop.Alpha = Math.Clamp(_backdrop.Alpha + (IsBetweenWindows ? Time.RealDelta / BackdropFadeInTime : -Time.RealDelta / BackdropFadeOutTime), 0, 1);
        _backdrop.Object.SetActive(_backdrop.Alpha > 0);
    }

    private bool HasDeviceSlept()
    {
        var (now, before) = (ServerTime.UtcNow, _lastFrameTime);
        _lastFrameTime = now;
        return before != default && now - before > s_sleepThreshold;
    }

    /// <summary>After the device was asleep, pauses the battle or, if the revive window is open, restarts its countdown.</summary>
    private void OnDeviceWake()
    {
        _shouldPause |= !IngameManager.Instance.IsPaused;
        UiManager.GetIfOpen<Canvas_Revive>()?.StartTimer(Table.Const.player_revive_time);
    }

    private void OnFocusChanged(bool focused)
    {
        _shouldPause = !focused;
        PauseWhenUnfocused();
    }

    /// <summary>Pauses the battle when the window loses focus. If it isn't running at that time, pauses as soon as it does.</summary>
    private void PauseWhenUnfocused()
    {
        if (!_shouldPause || IngameManager.GetInstanceOrNull() is not { Initialized: true, IsPaused: false })
            return;
        _shouldPause = false;
        Pause();
        Pointer.BlockClicks(WindowClickBlockTime);
    }

    private static void Pause()
    {
        if (Game.Current is { GameState: not EGameState.End } && !UiManager.Get<Canvas_Pause>().IsActive)
            UiManager.Add<Canvas_Pause>();
    }
}
