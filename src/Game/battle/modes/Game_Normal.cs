using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>
/// A path through up to three zones. Each zone ends in a boss room, usually with a guardian in front of the gate. The run
/// is won when the final boss dies.
/// </summary>
public sealed partial class Game_Normal : Game
{
    private const float MinHealthForTutorial = 0.5f; // min. fraction of health at which tutorial messages appear

    private readonly List<BossZone> _bossZones = [];

    // Whether the final boss is dead. In the saved run, bossIndex is then equal to the number of bosses.
    private bool _isWon;

    public BossZone CurrentBossZone { get; private set; } = null!;

    public bool enableGuardian { get; init; } = true;

    /// <summary>Guardians and bosses, in the order in which the hero meets them.</summary>
    public List<BossMonsterGenData> bossData { get; } = [];

    public int bossIndex { get; private set; }

    /// <summary>The next guardian or boss. After the final boss's death, this is still the final boss.</summary>
    public BossMonsterGenData nextBossData => bossData[bossIndex];

    public override EGoal Goal => EGoal.Progress;

    protected override bool IsWon => _isWon;

    public override string BossReportName => $" {nextBossData.bossType}{(nextBossData.IsGuardian ? "_Guardian" : "")}";

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        var save = IngamePlayer.CurrentRun.stage;
        InitializeBossGenData(CurStage);
        _isWon = save.bossIndex >= bossData.Count;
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
        GuideToNextBoss();
        if (!data.FromSavedData && !Player.Stage.IsStageCleared(CurStage.key_number))
            ShowTutorialMessages();
        TrackingEventManager.Instance.SendTrackingEventStage(StageEventTrackingType.stage_xx_1start, CurStage.key_number, "start", playerDamageForTrackingEvent, playerMaxHpForTrackingEvent);
    }

    /// <summary>Drops the final boss's rewards again if the game was closed before the hero could collect them.</summary>
    public override void OnStarted()
    {
        if (_isWon)
            DropFinalBossRewards(CurPlayer.Position);
        base.OnStarted();
    }

    /// <summary>Spawns waves and bosses, and removes distant monsters. Does nothing during a boss fight.</summary>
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
        IngamePlayer.CurrentRun.stage.bossIndex = _isWon ? bossData.Count : bossIndex;
        IngamePlayer.CurrentRun.stage.bossZoneWaveTime = (int)GetWaveTime();
    }

    public float GetWaveTime() => CurrentBossZone.WaveController.Time;

    public void SetWaveTime(float seconds) => CurrentBossZone.WaveController.SetWaveTime(seconds);

    public override bool CanSpawn(Vector2 position)
    {
        // Monsters can spawn before the zones have been created.
        if (CurrentBossZone is null)
            return base.CanSpawn(position);
        var allowedTiles = CurBoss is null || nextBossData.IsGuardian ? CurrentBossZone.monsterSpawnableTiles : CurrentBossZone.monsterSpawnableTiles_Boss;
        return allowedTiles.Contains(CurrentMap.GetTileType(position));
    }

    /// <summary>
    /// Whether the hero can reach a position. Includes the area in front of the boss room, although no monsters spawn there
    /// after the guardian's death.
    /// </summary>
    public override bool IsReachableByHero(Vector2 position) =>
        CanSpawn(position) || (GameState == EGameState.Normal && CurrentBossZone?.monsterSpawnableTiles.Contains(CurrentMap.GetTileType(position)) == true);

    public override Vector2? GetMarkerPosition(EMapPosition marker) =>
        CurrentBossZone is null ? null : CurrentMap.GetMonsterPositionMarkerOrNull(CurrentBossZone.Area, marker)?.Object.Position;

    /// <summary>Shows tutorial messages in the first two stages.</summary>
    private void ShowTutorialMessages()
    {
        if (CurStage.IsFirstStage)
            CoroutineUtil.StartCoroutineFromUtil(ShowMessageWhenSafe("ingame_guide_way", 20));
        else if (CurStage is { chapter_num: 1, stage_num: 2 })
            CoroutineUtil.StartCoroutineFromUtil(ShowMessageWhenSafe("ingame_guide_magnetic_field", 1.5f));
    }

    /// <summary>Shows a tutorial message, but not during a boss fight or at low health.</summary>
    private IEnumerator ShowMessageWhenSafe(string textKey, float delay)
    {
        yield return Wait.Seconds(delay);
        while (LivingBoss is not null || (CurPlayer.IsAlive() && CurPlayer.HpRate < MinHealthForTutorial))
            yield return null;
        if (!IsGameEnd)
            Ui?.ShowGuideMessage(textKey, 4);
    }

    /// <summary>Points the guide arrow to the next boss room, and lets the magnetic field advance toward it.</summary>
    private void GuideToNextBoss()
    {
        Ui?.SetGuideArrowTarget(CurrentMap.GetPosition(PositionMarker.ToMapPosition(nextBossData.bossType)));
        MoveMagneticField(nextBossData.bossType, CurStage.magnet_start * 0.01f).Forget();
    }
}
