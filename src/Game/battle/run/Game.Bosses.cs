using System.Numerics;

namespace HVT;

/// <summary>Spawning and death of bosses, shared by all modes.</summary>
public abstract partial class Game
{
    private const string BossWarningEffect = "Effect/Monster_Skills/guide_boss_gen";
    private const string BossSpawnEffect = "Effect/Etc/BossGen";
    private const float HiddenBossOffset = 10000; // units; keeps the new boss outside the map until the announcement is over

    /// <summary>Starts a boss fight. The game state changes immediately, the boss appears after the announcement.</summary>
    public async Task GenBoss(BossMonsterGenData data, bool showWarning)
    {
        var place = data.SpawnPosition ?? throw new InvalidOperationException($"Boss {data.key} has no spawn position.");
        var boss = SpawnMonster(data.key, data.level);
        CurBoss = boss;
        boss.SetPosition(place with { X = place.X + HiddenBossOffset });
        boss.SetViewActive(false);
        boss.onDead += OnBossDead;
        CurBossType = data.bossType;
        boss.BossType = data.bossType;
        SetGameState(EGameState.Boss);
        ReActivateSkill();
        BattleSound.BossMusic.Play();

        var banner = showWarning && Ui is { } ui ? ui.AnnounceBoss(data.key) : 0;
        // At double speed, wait longer: the banner is shown in real time, but Async.Delay waits in scaled time.
        var remainingBannerTime = banner * (IngameManager.Instance.GameSpeed - 1);
        if (banner > 1)
            await Async.Delay(banner - 1, CTS.Token);
        KillAllMonsters();
        if (remainingBannerTime > 0)
            await Async.Delay(remainingBannerTime, CTS.Token);
        var warningEffect = Effects.Play(BossWarningEffect, place);
        if (warningEffect?.GetInChildren<Animator>() is { } animator)
            animator.Speed = 0.7f;
        var camera = IngameManager.Instance.Cam;
        camera.ShiftView((place - CurPlayer.Position) * 0.6f);
        await Async.Delay(1.5f, CTS.Token);
        camera.ShiftView(default);
        Effects.Play(BossSpawnEffect, place);
        BattleSound.BossRoar.Play();
        boss.SetViewActive(true);
        boss.SetPosition(place);
        boss.PlayLandingAnimation();
    }

    protected virtual void OnBossDead(Damageable boss)
    {
        boss.onDead -= OnBossDead;
        if (CurBossType == EBossType.FinalBoss)
        {
            Bramwick.Sounds.SoundManager.Instance.StopBgmAll(); // no music until the victory music starts
            DropFinalBossRewards(boss.Position);
        }
        else if (!IsGameEnd)
            SoundController.Instance.PlaySoundByKey(Table.Map[CurStage.map_key].bgm_key);
        CurBoss = null;
        CurBossType = EBossType.None;
        SetGameState(EGameState.Normal);
    }

    protected void DropFinalBossRewards(Vector2 position)
    {
        foreach (var pickUp in DropIngameObject(CurStage.clear_reward, position))
            pickUp.fromFinalBoss = true;
    }
}
