namespace HVT;

/// <summary>Rewards on their way into the run, the hero's death, and the end of the run.</summary>
public abstract partial class Game
{
    private const string LevelUpEffect = "Effect/Common/fx_level_up";

    /// <summary>How the last battle ended, until the lobby has shown it.</summary>
    public static StageEndDTO? StageEndData { get; set; }

    // ---- rewards

    private double _expRest, _goldRest;

    public void AddExp(long exp) => AddExp(exp, GlobalStageStatus.GetValue(EGlobalStat.PlayerXpDown));

    /// <param name="lost">The share of it that the stage takes away.</param>
    private void AddExp(long exp, float lost)
    {
        // Creatures never take experience away, however many buffs say so.
        var factor = Math.Max(0, 1 + CurPlayer.Status.GetValue(EStat.IncXp) - lost);
        if (Level.AddExp(Whole(exp * factor, ref _expRest)))
        {
            Effects.PlayOn(LevelUpEffect, CurPlayer.Object);
            BattleSound.LevelUp.Play();
            if (CurPlayer.Status.GetValue(EStat.HealOnLevelUp) is > 0 and var share)
                CurPlayer.Heal((int)(share * CurPlayer.MaxHp));
        }
        UiEvents.Raise(UiEvent.Ingame_UpdateExp);
    }

    public void AddReward_Gold(int gold)
    {
        if (!EnableGoldSystem)
            return;
        Stage.AddReward_Gold(Whole((1 + CurPlayer.Status.GetValue(EStat.IncGold)) * gold, ref _goldRest));
        UiEvents.Raise(UiEvent.Ingame_UpdateGold);
    }

    /// <summary>What is left of a whole number waits for the next: most gems are worth 1, and a bonus must not get lost on them.</summary>
    private static int Whole(double amount, ref double rest)
    {
        amount += rest;
        var whole = (int)Math.Floor(amount + 1e-4);
        rest = amount - whole;
        return whole;
    }

    public void AddReward_ResearchPoint(int points)
    {
        Stage.AddReward_ResearchPoint(points);
        UiEvents.Raise(UiEvent.Ingame_UpdateResearchPoint);
    }

    public void AddReward_Item(int key, int amount, bool addCount)
    {
        Stage.AddReward_Item(key, amount, addCount);
        UiEvents.Raise(UiEvent.Ingame_UpdateReward);
    }

    // ---- the end

    /// <summary>Won already, though the prize is still to come. Where no boss waits, the run's file says so by one that has fallen.</summary>
    protected virtual bool IsWon => IngamePlayer.Run.stage.bossIndex > 0;

    /// <summary>For modes without bosses. Who closes the game before the result gets his prize at the next start.</summary>
    protected void WinSoon()
    {
        IngamePlayer.Run.stage.bossIndex = 1;
        IngamePlayer.Data.Save();
        EndGameAfterTime(true, 2).Forget();
    }

    public void OnPlayerDead(Damageable player)
    {
        if (IsGameEnd)
            return;
        if (EnableReviveSystem && Character.ReviveCount < Table.Const.player_revive_max)
            UiEvents.Raise(UiEvent.Ingame_PlayerDead); // the screen revives the hero or ends the run
        else
            EndGameAfterTime(false, 1).Forget();
    }

    /// <summary>Marks the run as ended inside the call; what follows takes its time. Only the first end counts.</summary>
    public async Task EndGameAfterTime(bool win, float time)
    {
        if (IsGameEnd)
            return;
        IsGameEnd = true;
        await Async.Delay(time, CTS.Token);
        if (MagnetOnlyFinalBossMonsterItems() > 0)
            await Async.Delay(2, CTS.Token);
        await EndGame_internal(win, endByUser: false);
    }

    public void EndGame(bool win, bool endByUser)
    {
        if (!IsGameEnd)
            EndGame_internal(win, endByUser).Forget();
    }

    private async Task EndGame_internal(bool win, bool endByUser)
    {
        TrackEnd(win);
        IngameManager.Instance.Pause(this);
        IsGameEnd = true;
        Win = win;
        SetGameState(EGameState.End);
        Screens?.ShowLowHealth(false);

        var end = new StageEndDTO
        {
            lastPlayedStage = CurStage,
            win = win,
            endByUser = endByUser,
            score = Score,
            prevLevel = Player.OutgamePlayer.Level,
            prevExp = Player.OutgamePlayer.Exp,
        };
        var unlocked = Player.Unlock._unlockedContents.ToHashSet();
        if (win)
        {
            CurBossType = EBossType.FinalBoss;
            JudgeProgress(end);
        }
        if (!await PayOut(end.score))
            return;

        StageEndData = end;
        end.curLevel = Player.OutgamePlayer.Level;
        end.curExp = Player.OutgamePlayer.Exp;
        end.newlyUnlockedContents.AddRange(Player.Unlock._unlockedContents.Except(unlocked));
        if (Screens is { } screens)
            await screens.ShowEnd(end);
    }

    /// <summary>The player gets what the run brought home. False when that failed, or the player has left meanwhile.</summary>
    private async Task<bool> PayOut(long score)
    {
        var scene = CTS.Token;
        using var cover = GameManager.Instance.Cover();
        try
        {
            await Player.Stage.SendRequest_StageEnd(CurStage.key_number, Win, CurBossType, Stage.GetRewards(), IngamePlayer.Run.stage.bossRaidSeason, (score, CurPlayer.Info.key_number));
        }
        catch (Exception error)
        {
            // Nothing was stored, so the run stays resumable and the player gets a way out.
            if (!scene.IsCancellationRequested)
            {
                Log.Error("Game", error);
                Screens?.ShowEndFailure();
            }
            return false;
        }
        if (scene.IsCancellationRequested)
            return false; // the server is gone and the game on its way to the title, where the run can be taken up again
        // If the server has not heard of the rewards, the run's file is all that a restart could get them from. By then it
        // may have been paid after all, which the save tells.
        IngamePlayer.DbContext = null;
        if (!Player.DbContext.HasUnsaved)
            IngamePlayer.Data.RemoveData();
        return true;
    }

    private void TrackEnd(bool win)
    {
        if (!win)
            TrackingEventManager.Instance.SendTrackingEventStage(StageEventTrackingType.stage_update, CurStage.key_number, "fail", playerDamageForTrackingEvent, playerMaxHpForTrackingEvent);
        else if (CurStage.IsFirstOfAll)
        {
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_16_first_stage_clear);
            TrackingEventManager.Instance.SendTrackingEventDefault(AFDefaultEventType.af_tutorial_completion);
        }
    }

    /// <summary>Reads the player's progress before the end of the stage changes it.</summary>
    private void JudgeProgress(StageEndDTO end)
    {
        if (CurStage.stage_type == EStageType.normal)
        {
            end.completeNewStage = Player.Stage.GetHighestClearedStageKey() < CurStage.key_number;
            end.completeNewChapter = end.completeNewStage && Player.Stage.GetHighestStageInChapter(CurStage.chapter_num) == CurStage.key_number;
        }
        else if (CurStage.stage_type == EStageType.survival)
            end.completeNewStage_survival = Player.Challenge_Survival.CompletedStep < CurStage.stage_num;
    }
}
