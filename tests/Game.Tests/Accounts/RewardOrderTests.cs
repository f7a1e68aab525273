/*
 * Claims rewards in and out of order and checks which claims are paid. The growth pass has a free
 * and a premium track, each with its own received level, and a refused claim reports its reason
 * through Errors. The guide missions form a chain in which a claim makes the next mission the
 * current quest, and this position has to survive a new login.
 */
namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Rewards that must be claimed in order: the growth pass and the guide missions.</summary>
public sealed class RewardOrderTests : PlayerTestBase
{
    [Fact]
    public void The_growth_pass_pays_level_by_level_and_reports_why_a_claim_fails()
    {
        Player.OutgamePlayer.LevelUp(2);
        // The rows build on each other: level 2 is refused until level 1 is claimed. Two level-ups
        // bring the player to level 3, so level 4 is next in order but still too high.
        foreach (var (level, premium, expectedError) in ((int, bool, EPlayerError)[])
        [
            (999, true, EPlayerError._MaxLevel), (1, true, EPlayerError.EventGrowth_Premium), (2, false, EPlayerError._NotCorrectOrderReward),
            (1, false, EPlayerError.None), (1, false, EPlayerError._AlreadyReceived), (2, false, EPlayerError.None), (3, false, EPlayerError.None), (4, false, EPlayerError._NeedLevel),
        ])
        {
            Errors.Clear();
            Assert.Equal(expectedError == EPlayerError.None, Finish(Player.EventGrowth.SendRequest_ReceiveReward(level, premium)));
            // Without an error, SingleOrDefault returns the enum's default, which has to equal
            // None. More than one error makes it throw.
            Assert.Equal(expectedError, Errors.SingleOrDefault());
        }
        Assert.False(AlertManager.GetAlert(eAlertType.Package_Growth));
        // Puts the pass into the save without a purchase, so the alert has to be updated by hand.
        // It turns on because premium rewards up to level 3 are now open.
        Save.Product.Add(new ProductData { key = PlayerEventGrowth.PASS_PRODUCT_KEY, boughtCount = 1 });
        Player.EventGrowth.UpdateAlert();
        Assert.True(AlertManager.GetAlert(eAlertType.Package_Growth));
        Assert.True(Finish(Player.EventGrowth.SendRequest_ReceiveReward(1, true)));
        Assert.Equal((3, 1), (Player.EventGrowth.GetReceivedLevel(false), Player.EventGrowth.GetReceivedLevel(true)));
    }

    [Fact]
    public void All_guide_missions_can_be_completed_in_order_and_across_restarts()
    {
        var guide = Player.DailyMission.GetMissionInfos(EMissionPlace.guide).OrderBy(static row => row.sequence).ToList();
        var changeCount = 0;
        using var ledger = new Ledger();
        foreach (var row in guide)
        {
            Assert.Equal(row.key_number, Player.GuideMission.CurrentQuest!.QuestId);
            // Some missions may already be fulfilled when their turn comes. The refusal can be
            // tested only on the others.
            if (!Player.GuideMission.CurrentQuest.IsAllConditionCompleted())
                Assert.False(Finish(Player.GuideMission.SendRequest_CompleteCurrentMission()));
            QuestProgress.Set((EQuestConditionType)row.mission_type, row.param1);
            // Saves the progress, because the login that follows at sequences 1, 11, 21 and so on
            // loads the player from the server.
            Finish(Save.SaveChanges(false));
            if (row.sequence % 10 == 1)
                LogIn();
            // Subscribed after the possible login and just for the claim, so that changes raised
            // by progress or by a login aren't counted.
            Player.GuideMission.QuestChanged += Count;
            Assert.True(Finish(Player.GuideMission.SendRequest_CompleteCurrentMission()));
            Player.GuideMission.QuestChanged -= Count;
            ledger.Record(row.GetRewards());
        }
        Assert.Equal(guide.Count, changeCount);
        LogIn();
        Assert.Null(Player.GuideMission.CurrentQuest);
        Assert.False(Finish(Player.GuideMission.SendRequest_CompleteCurrentMission()));
        ledger.AssertBalances();

        void Count() => changeCount++;
    }
}
