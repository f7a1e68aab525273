using System.Globalization;

namespace HVT;

/// <summary>One boss after the other, each stronger, until the hero falls. Nothing else ends it.</summary>
public sealed class Game_BossRaid : Game
{
    private const int LastOfTheFirst = 5; // the season's second boss takes over behind this level

    public int bossLevel { get; private set; } = 1;

    /// <summary>How hard the hero struck; the ranking goes by it.</summary>
    public override long Score => (long)DamageRecorder.GetTotalValue();

    public override EGoal Goal => EGoal.Damage;

    public override string Rank => string.Create(CultureInfo.InvariantCulture, $"Lv.{bossLevel}");

    public override bool AllowsSummons => false;

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        IngamePlayer.Run.stage.bossRaidSeason = data.BossSeasonId ?? IngamePlayer.Run.stage.bossRaidSeason;
        var wider = Table.Const.cam_zoom_increment * 0.01f;
        var camera = IngameManager.Instance.Cam;
        camera.Zoom(camera.GetCurZoom() * wider * wider);
        DelayedGenNextBoss().Forget();
    }

    public async Task DelayedGenNextBoss()
    {
        await Async.Delay(2, CTS.Token);
        GenNextBoss();
    }

    public void GenNextBoss()
    {
        if (Player.Challenge_BossRaid.SeasonOrNull(IngamePlayer.Run.stage.bossRaidSeason) is not { } season)
        {
            Log.Error("Game_BossRaid", "There is no season, so there is nobody to hunt.");
            EndGame(win: false, endByUser: false);
            return;
        }
        var key = bossLevel <= LastOfTheFirst ? season.boss_key : season.boss_key_lv6;
        var data = new BossMonsterGenData(key, bossLevel, EBossType.MidBoss1, isGuardian: false)
        {
            SpawnPosition = CurrentMap.GetPosition(EMapPosition.FinalBossPosition),
        };
        GenBoss(data, showWarning: bossLevel == 1).Forget();
    }

    public override void OnFelled(MonsterController monster) => HandleBossDead(monster);

    /// <summary>
    /// Called for every monster that dies here. The hunted boss comes back a level stronger; only the fifth dies and
    /// makes room for another. Everybody else dies as always. Says whether the death was real.
    /// </summary>
    public bool HandleBossDead(MonsterController monster)
    {
        if (monster != CurBoss)
        {
            monster.Die();
            return true;
        }
        var dies = bossLevel++ == LastOfTheFirst;
        if (dies)
        {
            monster.Die();
            GenNextBoss();
        }
        else
            monster.Init(monster.Info.key_number, bossLevel);
        if (CurBoss is not null)
            Screens?.ShowBossHp(CurBoss);
        return dies;
    }
}
