/*
 * Checks which mission conditions each player action advances, and by how much. The single test
 * prepares an account that can afford everything, then runs the actions of s_actions one after
 * another in the same session. For each action it accepts one new quest per condition type,
 * compares the progress of all of them with the expected text, and removes them again. Because the
 * account carries over, the order of the actions matters.
 */
using Bramwick.Quest;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>A player action must advance the missions that ask for it, and no others.</summary>
public sealed class MissionProgressTests : PlayerTestBase
{
    /// <summary>
    /// ExpectedProgress lists every condition that moved, in the order of the enum's values.
    /// Counting conditions show what this action added, while the achieve ones show the state
    /// reached. The weapon goes to level 2 and then gains 13 more, giving "levelup_acc 13,
    /// achieve_equip_level 15", so swapping those two entries would break both.
    /// </summary>
    private static readonly (string Name, Func<Task> Run, string ExpectedProgress)[] s_actions =
    [
        ("claims the patrol's rewards", static () => Player.Patrol.Request_ReceivePatrol(), "patrol 1"),
        ("boosts the patrol for energy", static () => Player.Patrol.Request_ReceiveBoost_Energy(), "patrol 1, patrol_boost 1"),
        ("boosts the patrol for a video ad", static () => Player.Patrol.Request_ReceiveBoost_Ad(), "patrol 1, patrol_boost 1, watch_ad 1"),
        ("opens a loot box", static () => Player.Shop.GetProductCache(260204).SendRequest_TryPurchase(), "open_acc_box 1"),
        ("opens ten loot boxes at once", static () => Player.Shop.GetProductCache(260225).SendRequest_TryPurchase(), "open_acc_box 10"),
        ("buys a daily product", static () => Player.Shop.GetDailyProducts().First(static it => it.Info.pay_type == EPayType.Currency).SendRequest_TryPurchase(), "buy_daily_shop 1"),
        ("buys energy", static () => Player.Currency.SendRequest_BuyEnergy_Gem(), "acquire_energy 1"),
        ("levels gear up", static () => Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!.SendRequest_LevelUp(), "levelup_acc 1, achieve_equip_level 2"),
        ("levels gear up as far as possible", static () => Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!.SendRequest_LevelUpAll(), "levelup_acc 13, achieve_equip_level 15"),
        ("learns a talent", static () => Player.Camp_Growth.SendRequest_LearnTalent(Table.Talent.Values.First().key_number), "upgrade_talent 1"),
        ("wins a stage", static () => Player.Stage.SendRequest_StageEnd(41001, true, EBossType.FinalBoss, [], null), "achieve_main_stage 41001"),
        ("gains a level", static () => Player.Stage.SendRequest_StageEnd(41001, false, EBossType.None, [new(Exp, Player.OutgamePlayer.ExpToLevelUp)], null), "achieve_user_level 21"),
        ("wins a survival stage", static () => Player.Stage.SendRequest_StageEnd(Table.Survival.Values.First().stage, true, EBossType.None, [], null), "achieve_survival_stage 1"),
    ];

    [Fact]
    public void Actions_advance_only_the_missions_that_ask_for_them()
    {
        HeadlessHost.RunFor(1.1f);
        Clock.Now += TimeSpan.FromHours(6);
        // Raises the player from level 1 to 20, so that the later experience reward leads to the
        // expected level 21.
        Player.OutgamePlayer.LevelUp(19);
        // The currencies are added before any quest exists. Otherwise the energy granted here
        // could count towards acquire_energy.
        foreach (var (currency, amount) in ((int, long)[])[(Gold, 1_000_000), (Gem, 10_000), (Energy, 1000), (100004, 1000)])
            AddCurrency(currency, amount);
        foreach (var (name, action, expectedProgress) in s_actions)
        {
            // One quest per condition type after login, so progress that an action shouldn't cause
            // shows up as well.
            var quests = Enum.GetValues<EQuestConditionType>().Where(static type => type > EQuestConditionType.login).Select(AddQuest).ToList();
            Finish(action());
            // The name is on both sides only so that a failed comparison tells which action it
            // was.
            Assert.Equal((name, expectedProgress), (name, string.Join(", ", quests.Where(static it => it.Conditions[0].CurrentValue != 0).Select(static it => $"{(EQuestConditionType)it.QuestId} {it.Conditions[0].CurrentValue}"))));
            // Without this, the next action would also advance the old quests, and they would pile
            // up.
            quests.ForEach(QuestManager.Instance!.Remove);
        }
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The condition type doubles as the quest ID, which lets the test turn the ID back into a
    /// name. The target of 1,000,000 is far above the highest expected value, 41001, so no quest is
    /// fulfilled during the test.
    /// </summary>
    private static Quest AddQuest(EQuestConditionType type)
    {
        var quest = new Quest { QuestId = (int)type };
        quest.Initialize([new QuestCondition_Default((int)type, 1_000_000)], []);
        QuestManager.Instance!.AcceptQuest(quest);
        return quest;
    }
}
