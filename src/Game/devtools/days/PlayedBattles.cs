namespace HVT;

/// <summary>
/// Simulates battles. The results are random, with the planned probability, and the rewards are those of the table rows.
/// With "live", battles for the next stage are really played.
/// </summary>
internal sealed class PlayedBattles(Ledger ledger, int seed, bool live)
{
    public const int FirstBeacon = 41001, LastBeacon = 41050;

    private const int Vigil = 42500; // key of a survival stage = this + its number
    private const float Fair = 0.6f; // min. probability of a victory for repeating a stage

    // Average income from monsters and bosses, by chapter. Measured with the battle command.
    private static readonly int[] s_gold = [580, 1270, 2450, 4000, 5000], s_scrolls = [2, 4, 4, 4, 4];

    // Strength at which half of the battles are won, by chapter. 1 = as planned. Measured with "days ... live".
    private static readonly float[] s_half = [0.8f, 1.19f, 1.08f, 0.94f, 0.87f];
    private const float HalfOfTrials = 0.8f;

    private int _lived;

    public Ledger Ledger => ledger;

    /// <summary>The player's experience, from 0 on the first evening to 1.</summary>
    public float Practice { get; set; }

    /// <summary>The first stage that isn't cleared yet. One above <see cref="LastBeacon"/> if there is none.</summary>
    public static int NextBeacon => Math.Max(Player.Stage.GetHighestClearedStageKey() + 1, FirstBeacon);

    /// <summary>Plays the next stage. Returns null if the player can't pay for it.</summary>
    public bool? TryNext(HeroStrength now)
    {
        if (!live)
            return Beacon(NextBeacon, now);
        var stage = Table.Stage[NextBeacon];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy))
            return null;
        var win = false;
        Do("beacons", () => Player.Stage.SendRequest_StageStart(stage));
        Do("beacons", () =>
        {
            QuestProgress.Add(EQuestConditionType.play_stage);
            win = BattleRun.Live(stage.key_number, seed * 10000 + _lived++, PlayStyle.After(Practice)).Win;
            return Task.CompletedTask;
        });
        return win;
    }

    private bool? Beacon(int key, HeroStrength now)
    {
        var stage = Table.Stage[key];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy))
            return null;
        var win = Draw(Chance(key, now));
        Do("beacons", async () =>
        {
            await Player.Stage.SendRequest_StageStart(stage);
            var chapter = stage.chapter_num - 1;
            var gold = s_gold[chapter] * (win ? 1 : 0.6f);
            await End(stage, win, [new(CurrencyKey.Gold, (int)gold), new(CurrencyKey.RandomScroll, s_scrolls[chapter] / (win ? 1 : 2))]);
        });
        return win;
    }

    /// <summary>
    /// Plays a battle for rewards: the one that the guide mission requires, or a random choice of a cleared stage, an
    /// event dungeon, a survival stage or a boss raid. Returns false if the player can't pay for it.
    /// </summary>
    public bool Another(HeroStrength now)
    {
        var left = Others(now).ToList();
        var (name, play) = left.Count == 0 ? default : left[GlobalRandom.Range(0, left.Count)];
        if (Gifts.GuidesWish?.mission_type == EQuestConditionGenerateType.achieve_survival_stage && left.Find(static it => it.Name == "vigil") is { Play: not null } watch)
            (name, play) = watch;
        else if (play is null || GlobalRandom.Range(0, 2) == 0)
            return Beacon(GoldGround(now), now) is not null;
        Do(name, play);
        return true;
    }

    private void Do(string deed, Func<Task> act) => HeadlessHost.Finish(ledger.Note(deed, act));

    /// <summary>Returns the highest cleared stage that is easy enough to be repeated for gold.</summary>
    private int GoldGround(HeroStrength now)
    {
        var beacon = Math.Max(NextBeacon - 1, FirstBeacon);
        while (beacon > FirstBeacon && Chance(beacon, now) < Fair)
            beacon--;
        return beacon;
    }

    private IEnumerable<(string Name, Func<Task> Play)> Others(HeroStrength now)
    {
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.daily_event))
            foreach (var dungeon in Player.EventDungeon.GetAllCaches())
            {
                var isLibrary = dungeon.Info.stage_type == EStageType.daily_main;
                var chance = isLibrary ? 0.6f : Chance(dungeon.Key, now);
                if (chance > Fair / 2 && dungeon.IsTargetDay() && dungeon.LeftCount > 0 && Player.Currency.HasCurrency(dungeon.GetCost()))
                    yield return (isLibrary ? "library" : "caves", () => Go(dungeon.SendRequest_Play, dungeon.Info, chance, isLibrary ? [new(CurrencyKey.ResearchPoint, Insight(Player.OutgamePlayer.Level))] : []));
            }
        if (!Player.Unlock.IsContentsUnlocked(EUnlockContent.challenge))
            yield break;
        var (vigil, hunt) = (Player.Challenge_Survival, Player.Challenge_BossRaid);
        var night = vigil.CompletedStep + 1;
        var wins = Chance(Vigil + night, now);
        if (wins > Fair / 2 && vigil.PossibleTryCount > 0 && night <= vigil.MaxStep)
            yield return ("vigil", () => Go(vigil.SendRequest_Play, Table.Stage[Vigil + night], wins, []));
        if (hunt.CurrentSeasonCache is { PossibleTryCount: > 0 })
            yield return ("hunt", Hunt);
    }

    private async Task Go(Func<Task<bool>> enter, StageInfo stage, float chance, List<ItemData> loot)
    {
        await enter();
        await End(stage, Draw(chance), loot);
    }

    private static async Task Hunt()
    {
        await Player.Challenge_BossRaid.SendRequest_Play();
        QuestProgress.Add(EQuestConditionType.play_stage);
    }

    /// <summary>Returns the probability of a victory.</summary>
    private float Chance(int stage, HeroStrength now)
    {
        const float Steepness = 6, Novice = 0.15f; // additional strength that a new player needs
        var half = (stage <= LastBeacon ? s_half[(stage - FirstBeacon) / 10] : HalfOfTrials) + Novice * (1 - Practice);
        var odds = MathF.Pow(now.ShareOf(SteadyPlan.OfStage(stage)) / half, Steepness);
        return odds / (1 + odds);
    }

    private static async Task End(StageInfo stage, bool win, List<ItemData> loot)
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

    private static int Insight(int level) => level switch
    {
        < 14 => Math.Max(20, 30 + (level - 8) * 8),
        < 20 => 80 + (level - 14) * 5,
        _ => Math.Min(180, 110 + (level - 20) * 3),
    };

    private static bool Draw(float chance) => GlobalRandom.Range(0, 10000) < chance * 10000;
}
