namespace HVT;

public enum EGameSpeed
{
    x1 = 0,
    x2 = 1,
}

/// <summary>Manages the battle scene: creates the battle, updates it every frame and controls the time scale.</summary>
/// <remarks>
/// The start has a fixed order: create the battle (<see cref="Game.Current"/> is set first), initialize the UI, save
/// the battle. Only then does <see cref="OnUpdate"/> update the battle.
/// </remarks>
public sealed partial class IngameManager : SingletonMono<IngameManager>
{
    private const int BattleFadeInIndex = 1;
    private const float HitStopStrength = 0.92f; // fraction by which a hit stop slows the battle
    private const float HitStopFadeTime = 0.12f; // real seconds over which the speed returns to normal at the end of a hit stop

    /// <summary>Parameters of the next battle, set by the lobby. Static, so that they survive the scene change.</summary>
    public static GameInitData? s_startData;

    private readonly HashSet<object> _pauseSources = [];
    private float currentGameSpeed = 1;
    private float _slowMotionFactor = 1;
    private float _hitStopTimeLeft; // real seconds left

    /// <summary>Creates the battle's UI. If null, battles run headless.</summary>
    public static Func<IngameManager, IBattleUi?>? CreateUi { get; set; }

    public bool Initialized { get; private set; }

    public MoveCamera Cam { get; set; } = null!;

    /// <summary>Parent of the hero and of skill objects like drones.</summary>
    public SceneObject PlayerParent { get; set; } = null!;

    public IBattleUi? Ui { get; private set; }

    protected override void OnAwake() => App.Quitting += OnApplicationQuit;

    protected override void OnDestroy()
    {
        App.Quitting -= OnApplicationQuit;
        base.OnDestroy();
    }

    protected override void OnStart()
    {
        CTS.RefreshSceneCts();
        GameManager.Instance.RunSceneStartup(StartGame).Forget();
    }

    private async Task StartGame()
    {
        await Async.Until(() => GameManager.Instance.IsInitialized, CTS.Token);
        Cam.Zoom(Table.Const.cam_zoom_default);
        SetGameSpeed((EGameSpeed)GameSettings.GameSpeed.Value);
        s_startData ??= new GameInitData { StageKey = StageInfo.FirstStageKey, CharacterKeys = [30001, 30002] };
        Ui = CreateUi?.Invoke(this);
        if (s_startData.FromSavedData)
            InitGameWithSaveData(s_startData);
        else
            InitGameWithFirstPlay(s_startData);
        Ui?.Initialize();
        if (Ui is not null)
            SceneFadeController.FadeIn(BattleFadeInIndex).Forget();
        IngamePlayer.Data.Save();
        Initialized = true;
        Game.Current.OnStarted();
    }

    public void InitGameWithSaveData(GameInitData data)
    {
        data.StageKey = IngamePlayer.CurrentRun.stage.stageKey;
        RunValidator.RemoveInvalidData(IngamePlayer.CurrentRun);
        CreateGame(data);
    }

    public void InitGameWithFirstPlay(GameInitData data)
    {
        IngamePlayer.Data.CreateNewData(data.StageKey);
        CreateGame(data);
    }

    private static void CreateGame(GameInitData data)
    {
        DamageRecorder.Clear();
        var type = Table.Stage[data.StageKey].game_type;
        Game.Current = Game.CreateNewGame(type) ?? throw new InvalidOperationException($"Stage {data.StageKey} has the unknown game_type {type}.");
        Game.Current.Initialize(data);
        Game.Current.Start();
    }

    protected override void OnUpdate()
    {
        if (_hitStopTimeLeft > 0)
        {
            _hitStopTimeLeft = Math.Max(0, _hitStopTimeLeft - Time.RealDelta);
            ApplyTimeScale();
        }
        if (Initialized)
            Game.Current.Update();
    }

    protected override void OnLateUpdate()
    {
        if (Initialized)
            Game.Current.LateUpdate();
    }

    private void OnApplicationQuit()
    {
        if (Initialized)
            Game.Current.Save();
    }

    // ---- time scale and pause

    /// <summary>Time scale of the battle while it isn't paused.</summary>
    public float GameSpeed
    {
        get => currentGameSpeed;
        set
        {
            currentGameSpeed = value;
            ApplyTimeScale();
        }
    }

    public bool IsPaused => _pauseSources.Count > 0;

    public void SetGameSpeed(EGameSpeed speed)
    {
        if (speed == EGameSpeed.x1)
            GameSpeed = Table.Const.game_speed_x1 * 0.01f;
        else if (speed == EGameSpeed.x2)
            GameSpeed = Table.Const.game_speed_x2 * 0.01f;
    }

    public bool IsPausedBySource(object source) => _pauseSources.Contains(source);

    public bool IsPausedByOthers(object source) => _pauseSources.Count > (IsPausedBySource(source) ? 1 : 0);

    public void Pause(object source)
    {
        _pauseSources.Add(source);
        ApplyTimeScale();
    }

    public void UnPause(object source)
    {
        _pauseSources.Remove(source);
        ApplyTimeScale();
    }

    public void ForceUnPause()
    {
        _pauseSources.Clear();
        ApplyTimeScale();
    }

    /// <summary>Slows the battle on top of <see cref="GameSpeed"/>, e.g. while a boss dies. 1 returns to normal speed.</summary>
    public void SetSlowMotion(float factor)
    {
        _slowMotionFactor = factor;
        ApplyTimeScale();
    }

    /// <summary>Hit stop: almost freezes the battle for a moment after a heavy hit. Headless battles ignore it.</summary>
    public void StartHitStop(float seconds)
    {
        if (Ui is null || seconds <= _hitStopTimeLeft)
            return;
        _hitStopTimeLeft = seconds;
        ApplyTimeScale();
    }

    private void ApplyTimeScale() =>
        Time.Scale = IsPaused ? 0 : currentGameSpeed * _slowMotionFactor * (1 - HitStopStrength * Math.Min(1, _hitStopTimeLeft / HitStopFadeTime));
}
