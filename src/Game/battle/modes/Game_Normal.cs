using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>
/// A walk through up to three sections. Each ends in a room with a boss, and usually a guardian before its gate.
/// Won when the final boss falls.
/// </summary>
public sealed partial class Game_Normal : Game
{
    private const float Calm = 0.5f; // share of health at which the hero has an ear for explanations

    private readonly List<BossZone> _bossZones = [];

    // The last boss has fallen. The run's file says so by a next boss that there is not.
    private bool _won;

    public BossZone CurrentBossZone { get; private set; } = null!;

    public bool enableGuardian { get; init; } = true;

    /// <summary>Who waits on the way, in order.</summary>
    public List<BossMonsterGenData> bossData { get; } = [];

    public int bossIndex { get; private set; }

    /// <summary>Who comes next, or fell last.</summary>
    public BossMonsterGenData nextBossData => bossData[bossIndex];

    public override EGoal Goal => EGoal.Way;

    protected override bool IsWon => _won;

    public override string BossStation => $" {nextBossData.bossType}{(nextBossData.IsGuardian ? "_Guardian" : "")}";

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        var save = IngamePlayer.Run.stage;
        InitializeBossGenData(CurStage);
        _won = save.bossIndex >= bossData.Count;
        bossIndex = Math.Min(save.bossIndex, bossData.Count - 1);

        foreach (var wall in CurrentMap.Walls)
            wall.Object.SetActive(false);
        if (CurStage.boss_mid_key1 > 0)
            _bossZones.Add(new Mid1BossZone(CreateWaveController(CurStage.sequence, ESequenceType.mid1), CurrentMap));
        if (CurStage.boss_mid_key2 > 0)
            _bossZones.Add(new Mid2BossZone(CreateWaveController(CurStage.sequence, ESequenceType.mid2), CurrentMap));
        _bossZones.Add(new FinalBossZone(CreateWaveController(CurStage.sequence, ESequenceType.final), CurrentMap));

        var current = Math.Min(save.bossZoneIndex, _bossZones.Count - 1);
        CurrentBossZone = _bossZones[current];
        CurrentBossZone.WaveController.SetWaveTime(save.bossZoneWaveTime);
        for (var i = 0; i < _bossZones.Count; i++)
        {
            _bossZones[i].SetEnteranceWallActive(i < current || (i == current ? nextBossData.IsGuardian : enableGuardian));
            _bossZones[i].SetExitWallActive(i > current || (i == current && !nextBossData.IsGuardian));
        }

        InitMagneticField(CurStage);
        ShowTheWay();
        if (!data.FromSavedData && !Player.Stage.IsStageCleared(CurStage.key_number))
            ExplainNews();
        TrackingEventManager.Instance.SendTrackingEventStage(StageEventTrackingType.stage_xx_1start, CurStage.key_number, "start", playerDamageForTrackingEvent, playerMaxHpForTrackingEvent);
    }

    /// <summary>Who closed the game over the fall of the last boss has won all the same, and gets its gifts.</summary>
    public override void OnStarted()
    {
        if (_won)
            DropGiftsOfFinalBoss(CurPlayer.Position);
        base.OnStarted();
    }

    /// <summary>Waves, newcomers and stragglers all rest during a boss fight.</summary>
    protected override void UpdateGame()
    {
        if (GameState != EGameState.Normal)
            return;
        CurrentBossZone.WaveController.Tick(Time.Delta);
        CheckAndGenBoss(nextBossData);
        RemoveFarDistanceMonsters();
    }

    public override void PreSave()
    {
        base.PreSave();
        IngamePlayer.Run.stage.bossIndex = _won ? bossData.Count : bossIndex;
        IngamePlayer.Run.stage.bossZoneWaveTime = (int)GetWaveTime();
    }

    public float GetWaveTime() => CurrentBossZone.WaveController.Time;

    public void SetWaveTime(float seconds) => CurrentBossZone.WaveController.SetWaveTime(seconds);

    public override bool CanSpawn(Vector2 place)
    {
        // The first waves of a stage may come while the zones are still being built.
        if (CurrentBossZone is null)
            return base.CanSpawn(place);
        var floors = CurBoss is null || nextBossData.IsGuardian ? CurrentBossZone.monsterSpawnableTiles : CurrentBossZone.monsterSpawnableTiles_Boss;
        return floors.Contains(CurrentMap.GetTileType(place));
    }

    /// <summary>Between a guardian's fall and its boss's arrival monsters come out of the room, but the section before it is still there.</summary>
    public override bool IsOpen(Vector2 place) =>
        CanSpawn(place) || (GameState == EGameState.Normal && CurrentBossZone?.monsterSpawnableTiles.Contains(CurrentMap.GetTileType(place)) == true);

    public override Vector2? MarkedPlace(EMapPosition marker) =>
        CurrentBossZone is null ? null : CurrentMap.GetMonsterPositionMarkerOrNull(CurrentBossZone.Area, marker)?.Object.Position;

    /// <summary>What the first two beacons have that nobody has seen before.</summary>
    private void ExplainNews()
    {
        if (CurStage.IsFirstOfAll)
            CoroutineUtil.StartCoroutineFromUtil(Explain("ingame_guide_way", 20));
        else if (CurStage is { chapter_num: 1, stage_num: 2 })
            CoroutineUtil.StartCoroutineFromUtil(Explain("ingame_guide_magnetic_field", 1.5f));
    }

    /// <summary>Nobody listens while he fights for his life.</summary>
    private IEnumerator Explain(string text, float after)
    {
        yield return Wait.Seconds(after);
        while (LivingBoss is not null || (CurPlayer.Alive() && CurPlayer.HpRate < Calm))
            yield return null;
        if (!IsGameEnd)
            Screens?.Say(text, 4);
    }

    /// <summary>Points to the next room and sends the Gloom after the hero.</summary>
    private void ShowTheWay()
    {
        Screens?.PointTo(CurrentMap.GetPosition(PositionMarker.ToMapPosition(nextBossData.bossType)));
        MoveMagneticField(nextBossData.bossType, CurStage.magnet_start * 0.01f).Forget();
    }
}
