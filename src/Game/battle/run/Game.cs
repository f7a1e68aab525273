using System.Numerics;

namespace HVT;

/// <summary>
/// A run of a stage, from the start of the battle to the result. Gives access to everything in the battle: hero, monsters,
/// map, skills. Each game mode is a subclass.
/// </summary>
public abstract partial class Game
{
    private const float _autoSaveTime = 10;
    private float _saveTimer;

    /// <summary>The current run. Set before <see cref="Initialize"/> is called, and kept until the next battle.</summary>
    public static Game Current { get; internal set; } = null!;

    // ---- progress, stored in the saved run

    public IngameStage Stage { get; } = new();

    public IngameSkill Skill { get; } = new();

    public IngameLevel Level { get; } = new();

    public IngameStageBuff StageBuff { get; } = new();

    public IngameCharacter Character { get; } = new();

    // ---- the battlefield

    public Map CurrentMap { get; private set; } = null!;

    public StageInfo CurStage { get; internal set; } = null!;

    public EGameState GameState { get; private set; }

    /// <summary>True as soon as the run is won or lost. <see cref="GameState"/> only changes some seconds later.</summary>
    public bool IsGameEnd { get; private set; }

    public bool Win { get; private set; }

    /// <summary>Result of the run, by default the number of kills.</summary>
    public virtual long Score => Stage.KillCount;

    // ---- properties of the game mode

    public virtual EGoal Goal => EGoal.Kills;

    /// <summary>Seconds to survive if the goal is <see cref="EGoal.Time"/>.</summary>
    public float EndTime { get; set; }

    /// <summary>Level of the raid boss as a text, e.g. "Lv.3". Empty in other modes.</summary>
    public virtual string Rank => "";

    /// <summary>Name of the boss in the log reports about the start and end of a boss fight.</summary>
    public virtual string BossReportName => "";

    public virtual bool AllowsSummons => true;

    /// <summary>Called when a monster's health reaches 0. A mode can override it to restore the monster instead.</summary>
    public virtual void OnHealthDepleted(MonsterController monster) => monster.Die();

    /// <summary>Returns the position of a spawn marker in the current zone. Null if the map has no such marker.</summary>
    public virtual Vector2? GetMarkerPosition(EMapPosition marker) => null;

    // ---- combatants

    public List<PC> Characters { get; private set; } = [];

    /// <summary>Skill objects in use. Instant skills aren't kept.</summary>
    public List<Skill> Skills { get; } = [];

    public PC CurPlayer { get; private set; } = null!;

    /// <summary>The boss or guardian that spawned last. Reset to null when a boss dies, but not when a guardian dies.</summary>
    public MonsterController? CurBoss { get; protected set; }

    /// <summary>The boss or guardian that the hero is fighting, or null.</summary>
    public MonsterController? LivingBoss => CurBoss is { IsDead: false } boss ? boss : null;

    public EBossType CurBossType { get; protected set; }

    public float startTime { get; private set; }

    public Status<EGlobalStat> GlobalStageStatus { get; } = new();

    /// <summary>Spawns the waves of the stage. Null in <see cref="Game_Normal"/>: there, each zone has a controller.</summary>
    public WaveController? WaveController { get; protected set; }

    public ComboSystem Combo { get; } = new();

    /// <summary>Damage log for the developer console.</summary>
    public BattleLogBuilder _battleLogBuilder { get; } = new();

    // ---- features that special rules of a stage can disable

    public bool DropExpObject { get; set; } = true;

    public bool EnableReviveSystem { get; set; } = true;

    public bool EnableTagSystem { get; set; } = true;

    public bool EnableGoldSystem { get; set; } = true;

    public bool EnableBossRewardSystem { get; set; } = true;

    /// <summary>Moves the hero: by joystick and keyboard, or by autopilot. Null in headless battles without autopilot.</summary>
    public IPlayerInput? m_PlayerInputController { get; set; }

    /// <summary>Scaled seconds since the start; pauses don't count.</summary>
    public float GameTime => Time.Now - startTime;

    protected static IBattleUi? Ui => IngameManager.Instance.Ui;

    public static Game? CreateNewGame(EGameType type) => type switch
    {
        EGameType.normal => new Game_Normal(),
        EGameType.normal_noguardian => new Game_Normal { enableGuardian = false },
        EGameType.kill_all => new Game_KillAll(),
        EGameType.boss_raid => new Game_BossRaid(),
        EGameType.survival => new Game_Survival(),
        _ => null,
    };

    public void Start() => startTime = Time.Now;

    /// <summary>Called every frame by <see cref="IngameManager"/>.</summary>
    public void Update()
    {
        m_PlayerInputController?.Update();
        if (!IsGameEnd)
        {
            UpdateGame();
            WaveController?.Tick(Time.Delta);
        }
        Combo.UpdateTimer(Time.Delta);
        Character.UpdateRegen();

        _saveTimer += Time.Delta;
        if (_saveTimer > _autoSaveTime)
        {
            _saveTimer = 0;
            Save();
        }
    }

    /// <summary>Called every frame after the camera has moved, so that the ground tiles cover the whole view.</summary>
    public void LateUpdate()
    {
        if (CurPlayer.IsAlive())
            CurrentMap.UpdatePosition(CurPlayer.Position);
    }

    /// <summary>Called every frame until the run has ended. Updates what differs between game modes.</summary>
    protected virtual void UpdateGame() { }

    /// <summary>Saves the run, except during a boss fight and after the end.</summary>
    public void Save()
    {
        if (LivingBoss is null && !IsGameEnd)
            IngamePlayer.Data.Save();
    }

    /// <summary>Copies values that change constantly, e.g. the hero's position, into the saved run before it is written.</summary>
    public virtual void PreSave()
    {
        if (!CurPlayer.IsAlive())
            return;
        IngamePlayer.CurrentRun.character.posX = CurPlayer.Position.X;
        IngamePlayer.CurrentRun.character.posY = CurPlayer.Position.Y;
    }

    public void SetGameState(EGameState state)
    {
        if (state == GameState)
            return;
        var previous = GameState;
        GameState = state;
        UiEvents.Raise(UiEvent.Ingame_GameStateChanged, previous, state);
    }
}

/// <summary>What the player has to achieve. The HUD and the result screen show the progress accordingly.</summary>
public enum EGoal
{
    Kills,
    Progress,
    Time,
    Damage,
}

/// <summary>Sets the hero's movement direction every frame.</summary>
public interface IPlayerInput
{
    void Update();
}
