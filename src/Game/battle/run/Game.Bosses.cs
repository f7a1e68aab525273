using System.Numerics;

namespace HVT;

/// <summary>How a boss comes and goes, the same in every mode that has bosses.</summary>
public abstract partial class Game
{
    private const string Omen = "Effect/Monster_Skills/guide_boss_gen";
    private const string Arrival = "Effect/Etc/BossGen";
    private const float OutOfSight = 10000;

    /// <summary>The fight begins inside the call; the boss itself appears after the announcement. Scaled time.</summary>
    public async Task GenBoss(BossMonsterGenData data, bool showWarning)
    {
        var place = data.SpawnPosition ?? throw new InvalidOperationException($"Boss {data.key} has no place.");
        var boss = SpawnMonster(data.key, data.level);
        CurBoss = boss;
        boss.SetPosition(place with { X = place.X + OutOfSight });
        boss.SetViewActive(false);
        boss.onDead += OnBossDead;
        CurBossType = data.bossType;
        boss.BossType = data.bossType;
        SetGameState(EGameState.Boss);
        ReActivateSkill();
        BattleSound.BossMusic.Play();

        var banner = showWarning && Screens is { } screens ? screens.WarnOfBoss(data.key) : 0;
        var untilItEnds = banner * (IngameManager.Instance.GameSpeed - 1); // it takes more of a faster fight
        if (banner > 1)
            await Async.Delay(banner - 1, CTS.Token);
        KillAllMonsters();
        if (untilItEnds > 0)
            await Async.Delay(untilItEnds, CTS.Token);
        var omen = Effects.Play(Omen, place);
        if (omen?.GetInChildren<Animator>() is { } animator)
            animator.Speed = 0.7f;
        var camera = IngameManager.Instance.Cam;
        camera.LookAside((place - CurPlayer.Position) * 0.6f);
        await Async.Delay(1.5f, CTS.Token);
        camera.LookAside(default);
        Effects.Play(Arrival, place);
        BattleSound.BossRoar.Play();
        boss.SetViewActive(true);
        boss.SetPosition(place);
        boss.Arrive();
    }

    protected virtual void OnBossDead(Damageable boss)
    {
        boss.onDead -= OnBossDead;
        if (CurBossType == EBossType.FinalBoss)
        {
            Bramwick.Sounds.SoundManager.Instance.StopBgmAll(); // a hush before the fanfare
            DropGiftsOfFinalBoss(boss.Position);
        }
        else if (!IsGameEnd)
            SoundController.Instance.PlaySoundByKey(Table.Map[CurStage.map_key].bgm_key);
        CurBoss = null;
        CurBossType = EBossType.None;
        SetGameState(EGameState.Normal);
    }

    protected void DropGiftsOfFinalBoss(Vector2 place)
    {
        foreach (var pickUp in DropIngameObject(CurStage.clear_reward, place))
            pickUp.fromFinalBoss = true;
    }
}
