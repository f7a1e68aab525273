using System.Numerics;

namespace HVT;

/// <summary>
/// One run of one stage, and the place where everything in a battle finds everything else. Four modes derive from it.
/// Each concern has its own file: initialisation, skills and party, spawning, drops, the end; the formulas of the fight
/// are in the combat folder.
/// </summary>
public abstract partial class Game
{
    private const float _autoSaveTime = 10;
    private float _saveTimer;

    /// <summary>The running run. Set before <see cref="Initialize"/>, which already needs it; stays until the next battle.</summary>
    public static Game Current { get; internal set; } = null!;

    // ---- progress, over the records of the run save

    public IngameStage Stage { get; } = new();

    public IngameSkill Skill { get; } = new();

    public IngameLevel Level { get; } = new();

    public IngameStageBuff StageBuff { get; } = new();

    public IngameCharacter Character { get; } = new();

    // ---- the battlefield

    public Map CurrentMap { get; private set; } = null!;

    public StageInfo CurStage { get; internal set; } = null!;

    public EGameState GameState { get; private set; }

    /// <summary>From the moment an end has begun. The mode and the waves stop; <see cref="GameState"/> follows seconds later.</summary>
    public bool IsGameEnd { get; private set; }

    public bool Win { get; private set; }

    /// <summary>What the run is about, besides its gold: how many fell.</summary>
    public virtual long Score => Stage.KillCount;

    // ---- what each mode answers for itself

    public virtual EGoal Goal => EGoal.Kills;

    /// <summary>Seconds to live, where that is the goal.</summary>
    public float EndTime { get; set; }

    /// <summary>How strong the boss has grown, to stand beside names; empty where none grows.</summary>
    public virtual string Rank => "";

    /// <summary>Which boss is next or has just fallen, for reports.</summary>
    public virtual string BossStation => "";

    public virtual bool AllowsSummons => true;

    /// <summary>A creature has no health left. A mode may give it more.</summary>
    public virtual void OnFelled(MonsterController monster) => monster.Die();

    /// <summary>Where the map's author wants creatures of the present section; null where he marked nothing.</summary>
    public virtual Vector2? MarkedPlace(EMapPosition marker) => null;

    // ---- who fights

    public List<PC> Characters { get; private set; } = [];

    /// <summary>The skill objects of the fight; instant ones are not kept.</summary>
    public List<Skill> Skills { get; } = [];

    public PC CurPlayer { get; private set; } = null!;

    /// <summary>The last boss that came: a fallen guardian stays here until the boss behind it comes.</summary>
    public MonsterController? CurBoss { get; protected set; }

    /// <summary>Whom the hero fights now, if it is a boss.</summary>
    public MonsterController? LivingBoss => CurBoss is { IsDead: false } boss ? boss : null;

    public EBossType CurBossType { get; protected set; }

    public float startTime { get; private set; }

    public Status<EGlobalStat> GlobalStageStatus { get; } = new();

    /// <summary>Null on the road, where each <see cref="BossZone"/> has its own.</summary>
    public WaveController? WaveController { get; protected set; }

    public ComboSystem Combo { get; } = new();

    /// <summary>For whoever wants to know how a hit came about; the console fills it.</summary>
    public BattleLogBuilder _battleLogBuilder { get; } = new();

    // ---- what the stage's special rules switch off

    public bool DropExpObject { get; set; } = true;

    public bool EnableReviveSystem { get; set; } = true;

    public bool EnableTagSystem { get; set; } = true;

    public bool EnableGoldSystem { get; set; } = true;

    public bool EnableBossRewardSystem { get; set; } = true;

    /// <summary>Reads joystick and keyboard; it belongs to the screens, so a blind battle has none.</summary>
    public IPlayerInput? m_PlayerInputController { get; set; }

    /// <summary>Scaled seconds since the start; pauses don't count.</summary>
    public float GameTime => Time.Now - startTime;

    protected static IBattleScreens? Screens => IngameManager.Instance.Screens;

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

    /// <summary>Once a frame, from the scene's manager.</summary>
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

    /// <summary>Once a frame, when the camera has moved: the ground covers all that it sees.</summary>
    public void LateUpdate()
    {
        if (CurPlayer.Alive())
            CurrentMap.UpdatePosition(CurPlayer.Position);
    }

    /// <summary>The mode's own turn, as long as the run has not ended.</summary>
    protected virtual void UpdateGame() { }

    /// <summary>Writes the run save, but never in the middle of a boss fight or after the end.</summary>
    public void Save()
    {
        if (LivingBoss is null && !IsGameEnd)
            IngamePlayer.Data.Save();
    }

    /// <summary>Puts what changes all the time into the run save, right before it is written.</summary>
    public virtual void PreSave()
    {
        if (!CurPlayer.Alive())
            return;
        IngamePlayer.Run.character.posX = CurPlayer.Position.X;
        IngamePlayer.Run.character.posY = CurPlayer.Position.Y;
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

/// <summary>What a run is about; the upper edge and the end tell of it.</summary>
public enum EGoal
{
    Kills,
    Way,
    Time,
    Damage,
}

/// <summary>Turns what the player does into the hero's movement, once a frame.</summary>
public interface IPlayerInput
{
    void Update();
}
