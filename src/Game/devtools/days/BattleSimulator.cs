namespace HVT;

/// <summary>
/// Simulates battles: the result is random, with a probability that depends on the hero's strength, and the rewards come from
/// the data tables.
/// </summary>
/// <param name="useAutoPlayer">Whether an <see cref="AutoPlayer"/> plays the battles for the next stage. Otherwise, they are simulated.</param>
internal sealed class BattleSimulator(Ledger ledger, int seed, bool useAutoPlayer)
{
    public const int FirstStage = 41001, LastStage = 41050;

    private const int SurvivalStageBase = 42500; // key of a survival stage = this + its number
    private const float MinWinRate = 0.6f; // a stage is only repeated if the probability of a victory is at least this high

    // Average gold and scrolls that monsters and bosses drop in a battle, by chapter. Measured with the battle command.
    private static readonly int[] s_goldByChapter = [580, 1270, 2450, 4000, 5000], s_scrollsByChapter = [2, 4, 4, 4, 4];

    // Ratio of the hero's stats to the design target for a win rate of 50 %, by chapter. Measured with the days command ("live").
    private static readonly float[] s_evenOddsStatsRatios = [0.8f, 1.19f, 1.08f, 0.94f, 0.87f];
    private const float ChallengeEvenOddsStatsRatio = 0.8f;

    private int _playedBattleCount;

    public Ledger Ledger => ledger;

    /// <summary>How experienced the player is, from 0 (beginner) to 1 (after two days).</summary>
    public float Experience { get; set; }

    /// <summary>Key of the first stage that isn't cleared yet; <see cref="LastStage"/> + 1 if all stages are cleared.</summary>
    public static int NextStage => Math.Max(Player.Stage.GetHighestClearedStageKey() + 1, FirstStage);

    /// <summary>Plays the next stage. Returns null if the player can't pay for it.</summary>
    public bool? PlayNextStage(HeroStats stats)
    {
        if (!useAutoPlayer)
            return SimulateStage(NextStage, stats);
        var stage = Table.Stage[NextStage];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy))
            return null;
        var win = false;
        RunAndRecord("battles", () => Player.Stage.SendRequest_StageStart(stage));
        RunAndRecord("battles", () =>
        {
            QuestProgress.Add(EQuestConditionType.play_stage);
            win = BattleRun.PlayWithCurrentPlayer(stage.key_number, seed * 10000 + _playedBattleCount++, PlayStyle.ForExperience(Experience)).Win;
            return Task.CompletedTask;
        });
        return win;
    }

    private bool? SimulateStage(int key, HeroStats stats)
    {
        var stage = Table.Stage[key];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy))
            return null;
        var win = Roll(GetWinRate(key, stats));
        RunAndRecord("battles", async () =>
        {
            await Player.Stage.SendRequest_StageStart(stage);
            var chapter = stage.chapter_num - 1;
            var gold = s_goldByChapter[chapter] * (win ? 1 : 0.6f);
            await EndBattle(stage, win, [new(CurrencyKey.Gold, (int)gold), new(CurrencyKey.RandomScroll, s_scrollsByChapter[chapter] / (win ? 1 : 2))]);
        });
        return win;
    }

    /// <summary>
    /// Plays a battle to earn rewards: a survival stage if the guide mission requires one, otherwise a random battle (cleared
    /// stage, event dungeon, survival or boss raid). Returns false if the player can't pay for the battle.
    /// </summary>
    public bool PlayForRewards(HeroStats stats)
    {
        var left = GetAvailableSideBattles(stats).ToList();
        var (name, play) = left.Count == 0 ? default : left[GlobalRandom.Range(0, left.Count)];
        if (FreeRewards.CurrentGuideMission?.mission_type == EQuestConditionGenerateType.achieve_survival_stage && left.Find(static it => it.Name == "survival") is { Play: not null } survival)
            (name, play) = survival;
        else if (play is null || GlobalRandom.Range(0, 2) == 0)
            return SimulateStage(FindStageForGold(stats), stats) is not null;
        RunAndRecord(name, play);
        return true;
    }

    private void RunAndRecord(string activity, Func<Task> action) => HeadlessHost.RunUntilCompleted(ledger.Record(activity, action));

    /// <summary>Returns the highest cleared stage that is easy enough to be repeated for gold.</summary>
    private int FindStageForGold(HeroStats stats)
    {
        var stage = Math.Max(NextStage - 1, FirstStage);
        while (stage > FirstStage && GetWinRate(stage, stats) < MinWinRate)
            stage--;
        return stage;
    }

    private IEnumerable<(string Name, Func<Task> Play)> GetAvailableSideBattles(HeroStats stats)
    {
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.daily_event))
            foreach (var dungeon in Player.EventDungeon.GetAllCaches())
            {
                var isLibrary = dungeon.Info.stage_type == EStageType.daily_main;
                var chance = isLibrary ? 0.6f : GetWinRate(dungeon.Key, stats);
                if (chance > MinWinRate / 2 && dungeon.IsTargetDay() && dungeon.LeftCount > 0 && Player.Currency.HasCurrency(dungeon.GetCost()))
                    yield return (isLibrary ? "library" : "event dungeons", () => SimulateBattle(dungeon.SendRequest_Play, dungeon.Info, chance, isLibrary ? [new(CurrencyKey.ResearchPoint, GetResearchPoints(Player.OutgamePlayer.Level))] : []));
            }
        if (!Player.Unlock.IsContentsUnlocked(EUnlockContent.challenge))
            yield break;
        var (survival, bossRaid) = (Player.Challenge_Survival, Player.Challenge_BossRaid);
        var survivalStep = survival.CompletedStep + 1;
        var survivalWinRate = GetWinRate(SurvivalStageBase + survivalStep, stats);
        if (survivalWinRate > MinWinRate / 2 && survival.PossibleTryCount > 0 && survivalStep <= survival.MaxStep)
            yield return ("survival", () => SimulateBattle(survival.SendRequest_Play, Table.Stage[SurvivalStageBase + survivalStep], survivalWinRate, []));
        if (bossRaid.CurrentSeasonCache is { PossibleTryCount: > 0 })
            yield return ("boss raid", PlayBossRaid);
    }

    private async Task SimulateBattle(Func<Task<bool>> enter, StageInfo stage, float chance, List<ItemData> loot)
    {
        await enter();
        await EndBattle(stage, Roll(chance), loot);
    }

    private static async Task PlayBossRaid()
    {
        await Player.Challenge_BossRaid.SendRequest_Play();
        QuestProgress.Add(EQuestConditionType.play_stage);
    }

    /// <summary>Returns the probability of a victory.</summary>
    private float GetWinRate(int stage, HeroStats stats)
    {
        const float Steepness = 6;
        const float NoviceHandicap = 0.15f; // added to the stats ratio that a beginner needs for the same win rate
        var evenOddsStatsRatio = (stage <= LastStage ? s_evenOddsStatsRatios[(stage - FirstStage) / 10] : ChallengeEvenOddsStatsRatio) + NoviceHandicap * (1 - Experience);
        var odds = MathF.Pow(stats.GetRatio(ProgressPlan.ForStage(stage)) / evenOddsStatsRatio, Steepness);
        return odds / (1 + odds);
    }

    private static async Task EndBattle(StageInfo stage, bool win, List<ItemData> loot)
    {
        QuestProgress.Add(EQuestConditionType.play_stage);
        if (win)
        {
            loot.Add(new ItemData(CurrencyKey.AccountExp, stage.xp));
            foreach (var item in ItemDropManager.RollRewards(stage.clear_reward))
                loot.AddRange(new IngameStage().IngameItemToRealItem(item.item_key_number, item.item_amount));
        }
        loot = Player.Currency.RollRandomScroll(loot);
        await Player.Stage.SendRequest_StageEnd(stage.key_number, win, win ? EBossType.FinalBoss : EBossType.MidBoss1, loot, null);
    }

    private static int GetResearchPoints(int level) => level switch
    {
        < 14 => Math.Max(20, 30 + (level - 8) * 8),
        < 20 => 80 + (level - 14) * 5,
        _ => Math.Min(180, 110 + (level - 20) * 3),
    };

    private static bool Roll(float chance) => GlobalRandom.Range(0, 10000) < chance * 10000;
}
