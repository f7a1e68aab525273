namespace HVT;

/// <summary>Game mode in which the hero fights one boss after another, each a level stronger, until he dies.</summary>
public sealed class Game_BossRaid : Game
{
    private const int FirstBossMaxLevel = 5; // last level of the season's first boss; the second boss follows

    public int bossLevel { get; private set; } = 1;

    /// <summary>Total damage dealt, which decides the ranking.</summary>
    public override long Score => (long)DamageRecorder.GetTotalValue();

    public override EGoal Goal => EGoal.Damage;

    public override string Rank => $"Lv.{bossLevel}";

    public override bool AllowsSummons => false;

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        IngamePlayer.CurrentRun.stage.bossRaidSeason = data.BossSeasonId ?? IngamePlayer.CurrentRun.stage.bossRaidSeason;
        var zoomFactor = Table.Const.cam_zoom_increment * 0.01f;
        var camera = IngameManager.Instance.Cam;
        camera.Zoom(camera.GetCurZoom() * zoomFactor * zoomFactor);
        DelayedGenNextBoss().Forget();
    }

    public async Task DelayedGenNextBoss()
    {
        await Async.Delay(2, CTS.Token);
        GenNextBoss();
    }

    public void GenNextBoss()
    {
        if (Player.Challenge_BossRaid.GetSeasonOrNull(IngamePlayer.CurrentRun.stage.bossRaidSeason) is not { } season)
        {
            Log.Error("Game_BossRaid", $"Unknown season \"{IngamePlayer.CurrentRun.stage.bossRaidSeason}\": ending the battle.");
            EndGame(win: false, endByUser: false);
            return;
        }
        var key = bossLevel <= FirstBossMaxLevel ? season.boss_key : season.boss_key_lv6;
        var data = new BossMonsterGenData(key, bossLevel, EBossType.MidBoss1, isGuardian: false)
        {
            SpawnPosition = CurrentMap.GetPosition(EMapPosition.FinalBossPosition),
        };
        GenBoss(data, showWarning: bossLevel == 1).Forget();
    }

    public override void OnHealthDepleted(MonsterController monster) => HandleBossDead(monster);

    /// <summary>
    /// Handles all monster deaths in this mode. The raid boss revives one level stronger, except at level 5: then it
    /// dies and the second boss spawns. Other monsters die as usual. Returns whether the monster has died.
    /// </summary>
    public bool HandleBossDead(MonsterController monster)
    {
        if (monster != CurBoss)
        {
            monster.Die();
            return true;
        }
        var isDead = bossLevel++ == FirstBossMaxLevel;
        if (isDead)
        {
            monster.Die();
            GenNextBoss();
        }
        else
            monster.Init(monster.Info.key_number, bossLevel);
        if (CurBoss is not null)
            Ui?.ShowBossHp(CurBoss);
        return isDead;
    }
}
