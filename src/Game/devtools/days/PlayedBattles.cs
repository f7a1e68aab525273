namespace HVT;

/// <summary>Battles that nobody plays: their ends are drawn as the design expects them, and pay what their stages' rows say.</summary>
internal static class PlayedBattles
{
    public const int FirstBeacon = 41001, LastBeacon = 41050;

    private const int Vigil = 42500; // and the number of the night
    private const int Midnight = 42207; // from here on the weekday dungeons are the strong ones

    // Brought home from the crowd and the bosses on the way, by chapter, as measured with the battle command.
    private static readonly int[] s_gold = [500, 1900, 3100, 3100, 5400], s_scrolls = [2, 4, 4, 4, 4];

    /// <summary>The one to try next; the last of all when they all burn.</summary>
    public static int NextBeacon => Math.Min(Math.Max(Player.Stage.GetHighestClearedStageKey() + 1, FirstBeacon), LastBeacon);

    /// <summary>How often heroes of that strength win a beacon.</summary>
    public static float Chance(float beacon, HeroStrength now)
    {
        const float Steepness = 6; // half as strong as planned: one win in four, as the battle command tells
        var plan = HeroStrength.At(FirstBeacon - 1 + (int)MathF.Round(beacon));
        var wins = Math.Clamp(DaysPlan.OfBeacon(beacon).Wins, 0.05f, 0.95f);
        var odds = wins / (1 - wins) * MathF.Pow(now.Damage / plan.Damage * (now.Health / plan.Health), Steepness / 2);
        return odds / (1 + odds);
    }

    /// <summary>Null when the player can't pay.</summary>
    public static async Task<bool?> Beacon(int key, HeroStrength now)
    {
        var stage = Table.Stage[key];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy) || !await Player.Stage.SendRequest_StageStart(stage))
            return null;
        var win = Draw(Chance(key - FirstBeacon + 1, now));
        var chapter = stage.chapter_num - 1;
        var gold = s_gold[chapter] * (win ? 1 : 0.6f);
        await End(stage, win, [new(CurrencyKey.Gold, (int)gold), new(CurrencyKey.RandomScroll, s_scrolls[chapter] / (win ? 1 : 2))]);
        return win;
    }

    /// <summary>Every dungeon that is open today, the next nights of the vigil, and the moon's hunt.</summary>
    public static async Task Others(HeroStrength now)
    {
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.daily_event))
            foreach (var dungeon in Player.EventDungeon.GetAllCaches())
            {
                var isLibrary = dungeon.Info.stage_type == EStageType.daily_main;
                // Evenings are for about watch level 12, midnights for 37.
                var chance = isLibrary ? 0.6f : Chance(dungeon.Key < Midnight ? 12 : 38, now);
                while (chance > 0.4f && dungeon.IsTargetDay() && dungeon.LeftCount > 0 && Player.Currency.HasCurrency(dungeon.GetCost()) && await dungeon.SendRequest_Play())
                    await End(dungeon.Info, Draw(chance), isLibrary ? [new(CurrencyKey.ResearchPoint, Insight(Player.OutgamePlayer.Level))] : []);
            }
        if (!Player.Unlock.IsContentsUnlocked(EUnlockContent.challenge))
            return;
        var vigil = Player.Challenge_Survival;
        while (vigil.PossibleTryCount > 0 && vigil.CompletedStep < vigil.MaxStep && await vigil.SendRequest_Play())
        {
            var night = vigil.CompletedStep + 1;
            await End(Table.Stage[Vigil + night], Draw(Chance(5 + (night - 1) * 45f / 29, now)), []);
        }
        var hunt = Player.Challenge_BossRaid;
        while (hunt.CurrentSeasonCache is { PossibleTryCount: > 0 } && await hunt.SendRequest_Play())
            QuestProgress.Add(EQuestConditionType.play_stage);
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
