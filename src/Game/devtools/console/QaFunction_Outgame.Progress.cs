/*
 * Adds the commands that set or reset long-term progress, as a part of the lobby's command class.
 * AddProgressCommands is called by RegisterCommands in the other part. Most handlers here change
 * the player's data in memory and then call the shared Save once, while talents go through a
 * request and the two raid tests only print what the server answers.
 */
using Bramwick.QA;

namespace HVT;

/// <summary>Console commands for talents, relics, expeditions and challenges.</summary>
public sealed partial class QaFunction_Outgame
{
    private static void AddProgressCommands()
    {
        AddCommand(new StringCommand<int>("/talent", "Talent 배우기", SetTalent));
        AddCommand(new StringCommand<int>("/bossraid_cnt", "보스레이드 플레이횟수 설정", SetBossRaidPlayCount));
        AddCommand(new StringCommand<int>("/survival_cnt", "서바이벌 완료스탭 설정", SetSurvivalStep));
        AddCommand(new StringCommand("/relic_reset", "유물 슬롯 초기화", ResetRelic));
        AddCommand(new StringCommand<int>("/relic", "유물 획득", AddRelic));
        AddCommand(new StringCommand("/expedition_reset", "탐험 초기화", ResetExpedition));
        AddCommand(new StringCommand<int>("/expedition", "탐험 얻기", AddExpedition));
        AddCommand(new StringCommand<int>("/raid_grade", "보스레이드 등급 테스트", static idx => BossRaid_GradeGetTest(idx).Forget()));
        AddCommand(new StringCommand<int>("/raid", "보스레이드 테스트", static idx => BossRaid_RankListTest(idx).Forget()));
    }

    public static void SetTalent(int level)
    {
        SetLast(ETalentType.Basic);
        SetLast(ETalentType.Epic);

        // Takes the last row of the type that doesn't exceed the level, so it relies on the rows
        // being in ascending order. With rows for levels 1, 5 and 10, level 7 picks the one for 5;
        // if no row fits, the order is 0.
        void SetLast(ETalentType type) => Player.Camp_Growth.SendRequest_SetTalentForce(
            type, Table.Talent.Values.LastOrDefault(row => row.talent_type == type && row.talent_level <= level)?.order ?? 0).Forget();
    }

    public static void SetBossRaidPlayCount(int amount)
    {
        // Without a current season there is nothing to change, so nothing is saved either.
        if (Player.Challenge_BossRaid.CurrentSeasonCache is not { } season)
            return;
        season.SeasonData.playCount = Math.Max(0, amount);
        season.SeasonData.receivedPlayRewardCount = -1;
        Save();
    }

    public static void SetSurvivalStep(int step)
    {
        // Kept between 0 and the last step, so a number that is too high completes the whole mode.
        Player.DbContext.Common.Entity.challenge_survival_step = Math.Clamp(step, 0, Player.Challenge_Survival.MaxStep);
        Save();
    }

    public static void ResetRelic()
    {
        // The slots are emptied before the relics are deleted, so that no slot still holds a
        // deleted one.
        foreach (var slot in Player.Camp_Research.RelicSlots)
            slot.SetEmpty();
        // Loops over a copy, because deleting a relic can change the collection being read.
        foreach (var relic in Player.Camp_Research.AllRelics.ToList())
            Player.Camp_Research.DeleteRelic(relic);
        Save();
    }

    public static void AddRelic(int count)
    {
        var relics = Table.Currency.Values.Where(static row => row.item_type == EItemType.Relic).ToList();
        // Draws from the relics anew each time, so the same one can come up repeatedly.
        for (var i = 0; i < count; i++)
            Player.Camp_Research.AddRelicItem(relics.SelectRandom()!.key_number, out _);
        Save();
    }

    public static void ResetExpedition()
    {
        Player.Camp_Expedition.SlotCaches.ForEach(static slot => slot.SetEmpty());
        Save();
    }

    public static void AddExpedition(int count)
    {
        var slots = Player.Camp_Expedition.SlotCaches;
        // Fills only slots that wait for an expedition: a count of 5 with two such slots fills
        // two. RollExpedition gets the slot's number counted from 1, hence the index + 1.
        foreach (var slot in slots.FindAll(static slot => slot.IsWaitingNextExpedition).Take(count))
            slot.SetNewExpedition(Player.Camp_Expedition.RollExpedition(slots.IndexOf(slot) + 1)!);
        Save();
    }

    /// <summary>
    /// The number completes the name of the ranking: 3 asks for "boss_season_3".
    /// </summary>
    public static async Task BossRaid_GradeGetTest(int idx) => QAManager.Write($"{await QelHelper.RankGetGradeAsync("boss_season_" + idx)}");

    public static async Task BossRaid_RankListTest(int idx) => QAManager.Write($"{await QelHelper.RankListAsync("boss_season_" + idx, "bronze")}");
}
