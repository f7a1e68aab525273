/*
 * Drives a run from one guardian or boss to the next along bossData, with bossIndex as the
 * position. CheckAndGenBoss spawns the current entry once, and its death leads to
 * OnGuardianOrBossDead, either through OnGuardianDead or through OnBossDead. A guardian's death
 * opens the entrance of the boss room; a mid boss's death opens the exit and makes the next zone
 * current. The final boss's death ends the run instead, and bossIndex stays on its entry.
 */
using System.Numerics;

namespace HVT;

/// <summary>Spawns guardians and bosses, and opens the gates when they die.</summary>
public sealed partial class Game_Normal
{
    private const float BossSpawnDistance = 10;

    /// <summary>
    /// The order matters, because bossIndex is saved as a position in this list. With both mid
    /// bosses and guardians enabled there are six entries: 0 is the first guardian, 1 its boss, and
    /// 5 the final boss. Without guardians there are three. The guard key decides about both
    /// entries of a mid slot, even if enableGuardian is false.
    /// </summary>
    public void InitializeBossGenData(StageInfo stage)
    {
        bossData.Clear();
        if (stage.guard_mid_key1 > 0)
        {
            AddGuardian(stage.guard_mid_key1, stage.guard_mid_level1, EBossType.MidBoss1);
            bossData.Add(new(stage.boss_mid_key1, stage.boss_mid_level1, EBossType.MidBoss1, false));
        }
        if (stage.guard_mid_key2 > 0)
        {
            AddGuardian(stage.guard_mid_key2, stage.guard_mid_level2, EBossType.MidBoss2);
            bossData.Add(new(stage.boss_mid_key2, stage.boss_mid_level2, EBossType.MidBoss2, false));
        }
        AddGuardian(stage.guard_final_key, stage.guard_final_level, EBossType.FinalBoss);
        bossData.Add(new(stage.boss_final_key, stage.boss_final_level, EBossType.FinalBoss, false));

        void AddGuardian(int key, int level, EBossType slot)
        {
            if (enableGuardian)
                bossData.Add(new(key, level, slot, true));
        }
    }

    /// <summary>Called every frame. Spawns a guardian when the hero comes near, and a boss when he enters its room.</summary>
    public void CheckAndGenBoss(BossMonsterGenData data)
    {
        // The gen flag keeps an entry from spawning again in the next frame, since it stays
        // nextBossData until it dies.
        if (data.gen || Vector2.Distance(CurPlayer.Position, GetSpawnPosition(data)) > BossSpawnDistance)
            return;
        if (data.IsGuardian)
        {
            data.gen = true;
            TrackingEventBossMeet(data);
            GenGuardian(data);
            return;
        }
        var room = data.bossType switch
        {
            EBossType.MidBoss1 => ETileType.Mid1BossRoom,
            EBossType.MidBoss2 => ETileType.Mid2BossRoom,
            _ => ETileType.FinalBossRoom,
        };
        // Being within 10 units isn't enough for a boss: the hero must stand on a tile of its
        // room, because the entrance closes behind him.
        if (CurrentMap.GetTileType(CurPlayer.Position) != room)
            return;
        data.gen = true;
        TrackingEventBossMeet(data);
        // Not awaited, so the gates close without waiting for GenBoss to finish.
        GenBoss(data, showWarning: true).Forget();
        CurrentBossZone.SetEnteranceWallActive(true);
        CurrentBossZone.SetExitWallActive(true);
        BattleSound.Gate.Play();
    }

    /// <summary>
    /// Stores the result in the data, so that the frequent distance checks search the path only
    /// once and the guardian appears exactly where the distance was measured.
    /// </summary>
    public Vector2 GetSpawnPosition(BossMonsterGenData data) =>
        data.SpawnPosition ??= data.IsGuardian ? CalcGuardianPos(data) : CurrentMap.GetPosition(PositionMarker.ToMapPosition(data.bossType));

    /// <summary>Returns the guardian's position: the last node of the path before the boss room.</summary>
    public Vector2 CalcGuardianPos(BossMonsterGenData data)
    {
        // Walks backward from the room's node. If nodes 3 and 4 lie in the boss room and node 2 on
        // a Mid1 tile, a start at 4 returns node 2. If no such tile is found, the guardian stands
        // at the room's node.
        var room = CurrentMap.GetBossNode(data.bossType)!;
        for (var i = CurrentMap.Nodes.IndexOf(room); i >= 0; i--)
            if (CurrentMap.GetTileType(CurrentMap.Nodes[i].position) is ETileType.Mid1 or ETileType.Mid2 or ETileType.Final)
                return CurrentMap.Nodes[i].position;
        return room.position;
    }

    /// <summary>Spawns a guardian without a warning. Waves continue during the fight.</summary>
    public void GenGuardian(BossMonsterGenData data)
    {
        CurBoss = SpawnMonster(data.key, data.level);
        CurBoss.SetPosition(GetSpawnPosition(data));
        // The pool must not reuse the guardian for another monster, because CurBoss refers to it even after its death.
        if (CurBoss.Object.Get<PoolableGameObject>() is { } poolable)
            poolable.Pool = null;
        CurBoss.onDead += OnGuardianDead;
        CurBossType = data.bossType;
    }

    /// <summary>
    /// Unsubscribes first, so that one guardian can't advance bossIndex twice. Unlike OnBossDead,
    /// this doesn't run the base class's handling of a boss's death.
    /// </summary>
    private void OnGuardianDead(Damageable guardian)
    {
        guardian.onDead -= OnGuardianDead;
        OnGuardianOrBossDead((MonsterController)guardian);
    }

    protected override void OnBossDead(Damageable boss)
    {
        base.OnBossDead(boss);
        OnGuardianOrBossDead((MonsterController)boss);
    }

    private void OnGuardianOrBossDead(MonsterController monster)
    {
        // Read before bossIndex changes, because nextBossData would then be the following entry.
        var data = nextBossData;
        TrackingEventBossKill(data);
        if (data.IsGuardian)
        {
            CurrentBossZone.SetEnteranceWallActive(false);
            BattleSound.Gate.Play();
        }
        else
        {
            KillAllMonsters();
            HandleBossDead(data, monster);
        }
        if (IsGameEnd)
            return; // don't increase bossIndex: nothing follows the final boss
        // Must come before GuideToNextBoss, which reads nextBossData for the arrow and the
        // magnetic field.
        bossIndex++;
        GuideToNextBoss();
        IngamePlayer.Data.Save();
    }

    private void HandleBossDead(BossMonsterGenData data, MonsterController boss)
    {
        if (data.bossType == EBossType.FinalBoss)
        {
            if (IsGameEnd)
                return; // the run is already lost, because the hero died before the boss
            // Set before saving, because PreSave then stores bossData.Count as the index, which
            // Initialize recognizes as a won run.
            _isWon = true;
            HandleFinalBossDead(boss).Forget();
            // The caller returns early once the game has ended and doesn't reach its own save.
            IngamePlayer.Data.Save();
            return;
        }
        ReActivateSkill();
        // Must happen before CurrentBossZone changes, or the next zone's exit would open instead.
        CurrentBossZone.SetExitWallActive(false);
        BattleSound.Gate.Play();
        // There is always a next zone here: the final zone is the last in the list, and the final
        // boss has returned above.
        var next = _bossZones.IndexOf(CurrentBossZone) + 1;
        CurrentBossZone = _bossZones[next];
        IngamePlayer.CurrentRun.stage.bossZoneIndex = next;
        IngamePlayer.CurrentRun.stage.bossZoneWaveTime = 0;
    }

    /// <summary>Ends the run immediately, then shows the boss's death with a camera move in slow motion.</summary>
    private async Task HandleFinalBossDead(MonsterController boss)
    {
        // Runs alongside the camera sequence. The caller checks IsGameEnd as soon as this method
        // first awaits, so the end of the game must be registered by then; otherwise bossIndex
        // would move past the list.
        EndGameAfterTime(true, 3).Forget();
        var (manager, camera, settings) = (IngameManager.Instance, IngameManager.Instance.Cam, IngameTweenSetting.Instance);
        var zoom = camera.GetCurZoom();
        if (settings.finalboss_focusBoss)
        {
            camera.Target = null;
            camera.MoveTo(boss.Position + new Vector2(0, settings.finalboss_camPositionOffsetY), settings.finalboss_camMoveTime);
            camera.ZoomTo(settings.finalboss_camZoom, settings.finalboss_camZoomTime).Forget();
        }
        manager.SetSlowMotion(settings.finalboss_slowTimeScale);
        Ui?.SetHudVisible(false);
        // Scaled time: at the default scale of 0.3, the wait of 0.9 lasts 3 real seconds. The
        // camera's return then ends at 0.9 + 0.5 = 1.4 scaled seconds.
        await Async.Delay(settings.finalboss_waitTime, CTS.Token);
        if (settings.finalboss_focusBoss)
        {
            camera.MoveTo(CurPlayer, settings.finalboss_return_camMoveTime);
            camera.ZoomTo(zoom, settings.finalboss_return_camZoomTime).Forget();
        }
        Ui?.SetHudVisible(true);
        manager.SetSlowMotion(1);
    }

    // ---- analytics

    private void TrackingEventBossMeet(BossMonsterGenData data) => TrackBossEvent(data, "", killed: false);

    private void TrackingEventBossKill(BossMonsterGenData data) => TrackBossEvent(data, "_win", killed: true);

    private void TrackBossEvent(BossMonsterGenData data, string suffix, bool killed)
    {
        var final = data.bossType == EBossType.FinalBoss;
        TrackingEventManager.Instance.SendTrackingEventStage(StageEventTrackingType.stage_update, CurStage.key_number, (final ? "finalboss" : "midboss") + suffix,
            playerDamageForTrackingEvent, playerMaxHpForTrackingEvent);
        // Adds offsets to enum values, so the members must stay consecutive and in this order. In
        // stage 1-1, killing the final boss gives 4 + 2 + 1 = 7, the last of eight events. The
        // other listed stages use offsets 0 to 3, and stages not listed send no such event.
        NRUEventTrackingType? firstEvent = (CurStage.chapter_num, CurStage.stage_num) switch
        {
            (1, 1) => NRUEventTrackingType.NRU_08_midguard_meet + (final ? 4 : 0) + (data.IsGuardian ? 0 : 2),
            (1, 2) => NRUEventTrackingType.NRU_17_2_midboss_meet + (final ? 2 : 0),
            (1, 3) => NRUEventTrackingType.NRU_21_3_midboss_meet + (final ? 2 : 0),
            (2, 1) => NRUEventTrackingType.NRU_25_4_midboss_meet + (final ? 2 : 0),
            _ => null,
        };
        if (firstEvent is { } funnel)
            TrackingEventManager.Instance.SendTrackingEventNRU(funnel + (killed ? 1 : 0));
    }
}
