namespace HVT;

/// <summary>Rewards, the hero's death, and the end of the run.</summary>
public abstract partial class Game
{
    private const string LevelUpEffect = "Effect/Common/fx_level_up";

    /// <summary>Result of the last battle, kept until the lobby has shown it.</summary>
    public static StageEndDTO? StageEndData { get; set; }

    // ---- rewards

    private double _expRemainder, _goldRemainder; // fractions that RoundDown carries over to the next pickup
    private int _lastLevelUpFrame;

    public void AddExp(long exp) => AddExp(exp, GlobalStageStatus.GetValue(EGlobalStat.PlayerXpDown));

    /// <param name="reduction">Fraction by which the experience is reduced.</param>
    private void AddExp(long exp, float reduction)
    {
        // Never negative, even if stage buffs add up to more than 100 %.
        var factor = Math.Max(0, 1 + CurPlayer.Status.GetValue(EStat.IncXp) - reduction);
        if (Level.AddExp(RoundDown(exp * factor, ref _expRemainder)))
        {
            // When the skill selection opens, all flying crystals arrive in the same frame and can give several levels at once.
            // Play the effect only for one of them.
            if (_lastLevelUpFrame != Time.FrameCount)
            {
                _lastLevelUpFrame = Time.FrameCount;
                Effects.PlayAttached(LevelUpEffect, CurPlayer.Object);
                BattleSound.LevelUp.Play();
            }
            if (CurPlayer.Status.GetValue(EStat.HealOnLevelUp) is > 0 and var fraction)
                CurPlayer.Heal((int)(fraction * CurPlayer.MaxHp));
        }
        UiEvents.Raise(UiEvent.Ingame_UpdateExp);
    }

    public void AddReward_Gold(int gold)
    {
        if (!EnableGoldSystem)
            return;
        Stage.AddReward_Gold(RoundDown((1 + CurPlayer.Status.GetValue(EStat.IncGold)) * gold, ref _goldRemainder));
        UiEvents.Raise(UiEvent.Ingame_UpdateGold);
    }

    /// <summary>
    /// Rounds down and carries the remainder over to the next call. Most pickups are worth 1: rounding each of them
    /// would lose any bonus.
    /// </summary>
    private static int RoundDown(double amount, ref double remainder)
    {
        amount += remainder;
        var whole = (int)Math.Floor(amount + 1e-4);
        remainder = amount - whole;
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

    // ---- end of the run

    /// <summary>
    /// Whether the saved run is already won, so that only the rewards have to be paid. Modes without bosses set bossIndex to 1
    /// when the run is won.
    /// </summary>
    protected virtual bool IsWon => IngamePlayer.CurrentRun.stage.bossIndex > 0;

    /// <summary>
    /// Ends a won run in modes without bosses. Saves the victory first: if the player closes the game before the result
    /// screen, the next start pays the rewards.
    /// </summary>
    protected void EndWonRun()
    {
        IngamePlayer.CurrentRun.stage.bossIndex = 1;
        IngamePlayer.Data.Save();
        EndGameAfterTime(true, 2).Forget();
    }

    public void OnPlayerDead(Damageable player)
    {
        if (IsGameEnd)
            return;
        if (EnableReviveSystem && Character.ReviveCount < Table.Const.player_revive_max)
            UiEvents.Raise(UiEvent.Ingame_PlayerDead); // opens the revive screen, which revives the hero or ends the run
        else
            EndGameAfterTime(false, 1).Forget();
    }

    /// <summary>Ends the run after a delay. <see cref="IsGameEnd"/> is set immediately; later calls are ignored.</summary>
    public async Task EndGameAfterTime(bool win, float time)
    {
        if (IsGameEnd)
            return;
        IsGameEnd = true;
        if (win && CurPlayer.IsDead)
            CurPlayer.Revive(CurPlayer.MaxHp); // a hero who died just before the victory would lie there until the result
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
        TrackStageEnd(win);
        IngameManager.Instance.Pause(this);
        IsGameEnd = true;
        Win = win;
        SetGameState(EGameState.End);
        Ui?.SetLowHealthWarningVisible(false);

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
            SetCompletionFlags(end);
        }
        if (!await GrantRewards(end.score))
            return;

        StageEndData = end;
        end.curLevel = Player.OutgamePlayer.Level;
        end.curExp = Player.OutgamePlayer.Exp;
        end.newlyUnlockedContents.AddRange(Player.Unlock._unlockedContents.Except(unlocked));
        if (Ui is { } ui)
            await ui.ShowResult(end);
    }

    /// <summary>Pays the rewards of the run. Returns false if that failed or the player has left the scene meanwhile.</summary>
    private async Task<bool> GrantRewards(long score)
    {
        var scene = CTS.Token;
        using var inputBlocker = GameManager.Instance.BlockInput();
        try
        {
            await Player.Stage.SendRequest_StageEnd(CurStage.key_number, Win, CurBossType, Stage.GetRewards(), IngamePlayer.CurrentRun.stage.bossRaidSeason, (score, CurPlayer.Info.key_number));
        }
        catch (Exception error)
        {
            // Saving the result failed: don't delete the saved run, so that the player can resume it later.
            if (!scene.IsCancellationRequested)
            {
                Log.Error("Game", error);
                Ui?.ShowSaveError();
            }
            return false;
        }
        // The game is returning to the title, because the connection was lost: keep the saved run, so that it can be resumed.
        if (scene.IsCancellationRequested)
            return false;
        IngamePlayer.DbContext = null;
        // Only delete the saved run once the server has stored the rewards. Otherwise, the next start of the game pays them from
        // the saved run.
        if (!Player.DbContext.HasDirtyDocuments)
            IngamePlayer.Data.RemoveData();
        return true;
    }

    private void TrackStageEnd(bool win)
    {
        if (!win)
            TrackingEventManager.Instance.SendTrackingEventStage(StageEventTrackingType.stage_update, CurStage.key_number, "fail", playerDamageForTrackingEvent, playerMaxHpForTrackingEvent);
        else if (CurStage.IsFirstStage)
        {
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_16_first_stage_clear);
            TrackingEventManager.Instance.SendTrackingEventDefault(AFDefaultEventType.af_tutorial_completion);
        }
    }

    /// <summary>
    /// Determines whether this run completes a new stage or chapter. Call it before <see cref="GrantRewards"/>, which updates
    /// the player's progress.
    /// </summary>
    private void SetCompletionFlags(StageEndDTO end)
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
