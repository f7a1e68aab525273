using System.Collections;

namespace HVT;

/// <summary>
/// The switchboard between a running battle and its screens: shows what stays, and turns news of the battle into the
/// windows that open over it.
/// </summary>
public sealed partial class IngameUiController : Component, IBattleScreens
{
    private const float FirstBreath = 1; // scaled seconds until a battle opens its first window
    private const float LastBreath = 1; // real seconds between the hero's fall and the offer to get up
    private const float Darkening = 0.1f, Clearing = 0.2f; // seconds; the fastest window goes and the slowest comes in them

    private static readonly TimeSpan s_nap = TimeSpan.FromSeconds(5); // longer than any picture takes

    private readonly Dictionary<UiView, Func<bool>> _served = []; // with what tells whether something waits for it
    private bool _hasBegun; // before, whatever waits for the player waits on
    private bool _leftAlone; // the player turned to another window, and the battle has yet to stop for it
    private DateTime _lastFrame; // by the wall clock: others may stand still while the machine sleeps
    private IngamePauseView _choosing = null!; // stops the fight from the first window that it asks for to the last
    private UiGroup _dark = null!; // the ground of a window, between two of them
    private Canvas_IngameWorld _world = null!;

    /// <summary>Real seconds in which a window that opens by itself takes no finger: the thumb that steers comes down again at any moment.</summary>
    public const float Startled = 0.5f;

    /// <summary>Something else than the choices stops the battle.</summary>
    private bool IsInterrupted => IngameManager.Instance.IsPausedByOthers(_choosing);

    /// <summary>One window leaves, and the next one is about to open.</summary>
    private bool IsBetweenWindows => _choosing.Object.ActiveSelf && !IsInterrupted && !Game.Current.CurPlayer.IsDead && _served.Values.Any(static isWaiting => isWaiting());

    /// <summary>From now on battles have screens.</summary>
    public static void Register() => IngameManager.CreateScreens =
        static manager => manager.Object.GetOrCreateChildByName("ui controller").GetOrAdd<IngameUiController>();

    protected override void OnCreate()
    {
        _world = Template.Create("UI/Ingame/Canvas_IngameWorld").Get<Canvas_IngameWorld>()!;
        _choosing = new SceneObject("choosing", Object, active: false).Add<IngamePauseView>();
        _leftAlone = !App.IsFocused;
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

        _dark = Template.Create("UI/Ingame/Dark", UiManager.SceneRoot.safeArea, active: false).Get<UiGroup>()!;
        var hud = UiManager.Get<Canvas_IngameMain>();
        hud.obj_tag.SetActive(run.EnableTagSystem);
        hud.obj_gold.SetActive(!run.CurStage.PaysForResearch);
        hud.obj_researchPoint.SetActive(run.CurStage.PaysForResearch);
        hud.Show();
        UiManager.Show<Canvas_Exp>();
        UiManager.Get<Canvas_SelectSkill>();
        UiManager.Show<Canvas_Joystick>();
        UiManager.Get<Canvas_BossHp>();
        UiManager.Get<Canvas_Pause>();
        UiManager.Get<Canvas_Statistic>();
        SetState(run.GameState);
        if (run.Goal != EGoal.Way)
        {
            _world.bossRoomArrow.Object.SetActive(false); // until there is something to point to
            _world.bossRoomArrow.Radius = 0; // a creature, and no room that begins earlier
        }
        StartRoutine(BeginStage());
    }

    private IEnumerator BeginStage()
    {
        yield return Wait.Seconds(FirstBreath);
        _hasBegun = true;
        var run = Game.Current;
        if (run.StageBuff.AreNew)
            Serve(UiManager.Get<Canvas_StageBuff>(), static () => Game.Current.StageBuff.AreNew, ShowOmens).Forget();
        if (run.Skill.HasPendingBuild) // before any card: it takes the place of all that was learned
            Serve(UiManager.Get<Canvas_BossRaidSelectSkill>(), static () => Game.Current.Skill.HasPendingBuild, UiManager.Add).Forget();
        OpenSkillCanvasIfPointExist().Forget();
        OpenTreasureBoxCanvas().Forget();
        if (run.CurStage.IsFirstOfAll)
            new SceneObject("move guide", Object).Add<MovementGuide>();
    }

    private static void ShowOmens(UiView view)
    {
        Game.Current.StageBuff.AreNew = false;
        UiManager.Add(view);
        ((Canvas_StageBuff)view).SetUp(1);
    }

    /// <summary>Experience gives way to the boss while there is one.</summary>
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

    // ---- windows that the battle asks for

    private Task OpenSkillCanvasIfPointExist() =>
        Serve(UiManager.Get<Canvas_SelectSkill>(), static () => Game.Current.Skill.Point >= 1, static view => view.Show());

    private Task OpenTreasureBoxCanvas() =>
        Serve(UiManager.Get<Canvas_TreasureBox>(), static () => Game.Current.Skill.HasSkillBoxKey, UiManager.Add);

    /// <summary>
    /// Opens a window as long as something waits for it. What comes meanwhile is served by the call that runs already. No
    /// time passes until the last window has gone: nobody can steer between two of them.
    /// </summary>
    private async Task Serve(UiView view, Func<bool> isWaiting, Action<UiView> open)
    {
        if (!_hasBegun || !_served.TryAdd(view, isWaiting))
            return;
        try
        {
            var answered = 0; // in which picture the last one went
            while (await HasItsTurn(isWaiting))
            {
                if (Time.Frame > answered) // else he expects the next one
                    Pointer.Ignore(Startled);
                _choosing.Object.SetActive(true);
                open(view);
                PickUpObj_Currency.TakeFlyingChoices(); // or their windows come when the fight has gone on for a few pictures
                await Async.Until(() => view.State == EUiState.Disappeared, CTS.Token);
                answered = Time.Frame;
            }
        }
        finally
        {
            _served.Remove(view);
            if (_served.Count == 0)
                _choosing.Object.SetActive(false);
        }
    }

    /// <summary>
    /// Waits until the window before has gone and no other one stops the battle, the hero stands and nobody announces a boss.
    /// False when there is nothing left to open.
    /// </summary>
    private async Task<bool> HasItsTurn(Func<bool> isWaiting)
    {
        await Async.Until(() => !IsNeeded() || (!IsInterrupted && !IsLeaving() && !Game.Current.CurPlayer.IsDead && UiManager.Opened<Canvas_BossWarning>() is null), CTS.Token);
        return IsNeeded();

        bool IsLeaving() => _served.Keys.Any(static view => view.State == EUiState.Disappearing);

        bool IsNeeded() => isWaiting() && !Game.Current.IsGameEnd;
    }

    private static void OnWaveStart(Wave wave)
    {
        if (!wave.PreEff)
            return;
        UiManager.Add<Canvas_MonsterWarning>();
        var camera = IngameManager.Instance.Cam;
        camera.ZoomTo(camera.GetCurZoom() * Table.Const.cam_zoom_increment * 0.01f, Table.Const.cam_zoom_time * 0.001f).Forget();
    }

    /// <summary>In the second after his fall the hero may still win: then nobody asks whether he gets up.</summary>
    private async Task OnPlayerDead()
    {
        await Async.RealDelay(LastBreath, CTS.Token);
        await Async.Until(() => !IsInterrupted, CTS.Token); // whoever chooses a card first chooses it; the next ones wait until he stands
        var run = Game.Current;
        if (run.IsGameEnd || run.Character.ReviveCount >= Table.Const.player_revive_max)
            return;
        UiManager.Add<Canvas_Revive>().StartTimer(Table.Const.player_revive_time);
        Pointer.Ignore(Startled);
    }

    // ---- pause

    protected override void OnUpdate()
    {
        if (Keyboard.LeavesScene())
            Pause();
        if (HasSlept())
            OnWake();
        PauseWhenLeft();
        if (_dark.Alive())
            KeepDark();
    }

    /// <summary>The fight doesn't flash up between two windows.</summary>
    private void KeepDark()
    {
        _dark.Alpha = Math.Clamp(_dark.Alpha + (IsBetweenWindows ? Time.RealDelta / Darkening : -Time.RealDelta / Clearing), 0, 1);
        _dark.Object.SetActive(_dark.Alpha > 0);
    }

    private bool HasSlept()
    {
        var (now, before) = (ServerTime.UtcNow, _lastFrame);
        _lastFrame = now;
        return before != default && now - before > s_nap;
    }

    /// <summary>Nobody sees the fight yet. What stops it already waits for an answer, and the fire burns anew.</summary>
    private void OnWake()
    {
        _leftAlone |= !IngameManager.Instance.IsPaused;
        UiManager.Opened<Canvas_Revive>()?.StartTimer(Table.Const.player_revive_time);
    }

    private void OnFocusChanged(bool focused)
    {
        _leftAlone = !focused;
        PauseWhenLeft();
    }

    /// <summary>Who turns to another window finds the battle as it was left, also one that had yet to begin or to go on.</summary>
    private void PauseWhenLeft()
    {
        if (!_leftAlone || IngameManager.GetInstanceOrNull() is not { Initialized: true, IsPaused: false })
            return;
        _leftAlone = false;
        Pause();
        Pointer.Ignore(Startled);
    }

    private static void Pause()
    {
        if (Game.Current is { GameState: not EGameState.End } && !UiManager.Get<Canvas_Pause>().IsActive)
            UiManager.Add<Canvas_Pause>();
    }
}
