/*
 * Claims rewards through the real windows and checks balances, saved progress and what is shown.
 * Many tests set `Server.LatencyFrames` and then use `TapTwice`, so that the second tap comes
 * while the first request is still under way; the reward must still be given once. Refused
 * requests end up in `Errors`, which the tests compare with the expected list. `CloseResult`
 * closes the reward window after a claim and thereby also proves that one was open. Further tests
 * cover the order in which windows follow each other and when the top bar updates.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>
/// Claims rewards in the UI, often with double taps: missions, calendars, mail, pass, stage rewards and patrol.
/// </summary>
public sealed class RewardClaimTests : LobbyTestBase
{
    /// <summary>
    /// Looked up anew on each access, and fails the test if the lobby page isn't active.
    /// </summary>
    private static Canvas_World World => GetOpenView<Canvas_World>();

    [Fact]
    public void A_mission_gives_its_points_once_and_the_points_unlock_reward_boxes()
    {
        HeadlessHost.RunFor(1.1f); // runs the daily reset
        // Eight played stages complete the first three missions in the list, but not the fourth.
        QuestProgress.Add(EQuestConditionType.play_stage, 8);
        Tap(World.btnDailyMission);
        var screen = GetOpenView<Canvas_DailyMission>();
        Assert.Equal([true, true, true, false], screen.missionSizeSetter.Items.Take(4).Select(static row => row.btnReceive.Object.Active));
        Server.LatencyFrames = 5;
        // Has to be summed before claiming, because the rows change places afterwards.
        var missionPoints = screen.missionSizeSetter.Items.Take(3).Sum(static row => row.Property.GetRewards()[0].amount);
        // Row 0 is used each time: a claimed mission moves to the end of the list and the next one
        // takes its place.
        for (var i = 0; i < 3; i++)
            TapTwice(screen.missionSizeSetter[0].btnReceive);
        Assert.Equal(missionPoints, GetBalance(CurrencyKey.DailyMissionPoint));
        Assert.Equal($"{missionPoints}", screen.textMissionPoint.Value);
        // A box shows its alert exactly when the points reach its `param1`.
        Assert.Equal(screen.rewardMissionSlots.Select(box => box.Info.param1 <= missionPoints), screen.rewardMissionSlots.Select(static box => box.objAlert[0].Active));
        Assert.True(screen.missionSizeSetter.Items[^1].objCompleted.Active);

        // Tapping this box only shows what it contains, and a tap elsewhere hides that again.
        Tap(screen.rewardMissionSlots[4].btnReceive);
        Assert.True(screen.rewardMissionSlots[4].objReward.Active);
        Tap(screen.textLeftTime);
        Assert.False(screen.rewardMissionSlots[4].objReward.Active);

        var gold = GetBalance(Gold);
        TapTwice(screen.rewardMissionSlots[0].btnReceive);
        // The exact sum proves that the double tap paid out once.
        Assert.Equal(gold + new ItemData(Table.Item[120012]).amount, GetBalance(Gold));
        CloseResult();
        Assert.True(screen.rewardMissionSlots[0].objReceived.Active);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Each_calendar_gives_todays_reward_once()
    {
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        Server.LatencyFrames = 5;
        // The clock moves on a day in each pass, so the second calendar is first opened two days
        // later. It still offers only its first reward: progress counts claims, not days.
        foreach (var (button, calendar) in ((Button, AttendCanvas)[])[(World.btnAttend, UiManager.Get<Canvas_Attend>()), (World.btnAttendWelcome, UiManager.Get<Canvas_AttendWelcome>())])
        {
            Tap(button, 1);
            Assert.True(calendar.IsActive);
            Assert.Equal([true, false, false, false, false, false, false], calendar.attendSlots.Select(static day => day.objCanReceive.Active));
            // A reward further ahead only brings up a toast and adds nothing to `Errors`.
            Tap(calendar.attendSlots[2]);
            Assert.Contains(UiManager.StaticRoot.toastMessage.GetAllInChildren<Text>(), static text => text.Value == LocalizationManager.GetLocalizedString("toast_popup_common_claim_inorder"));
            TapTwice(calendar.attendSlots[0]);
            CloseResult();
            Assert.Equal([true, false, false, false, false, false, false], calendar.attendSlots.Select(static day => day.objReceived.Active));
            Assert.DoesNotContain(calendar.attendSlots, static day => day.objCanReceive.Active);
            Assert.Empty(Errors);
            // The second reward is next in order, but today's claim is used up, so this attempt is
            // refused with an error. The list is cleared for the next calendar's checks.
            Tap(calendar.attendSlots[1]);
            Assert.Equal([EPlayerError._CannotRewardToday], Errors);
            Errors.Clear();
            Clock.Now += TimeSpan.FromDays(1);
            HeadlessHost.RunFor(1.1f);
            Assert.True(calendar.attendSlots[1].objCanReceive.Active);
            UiManager.Pop(calendar, true);
            HeadlessHost.RunFor(1);
        }
        Assert.Equal((1, 1), (Save.Attendance.Entity.lastOrder, Save.WelcomeAttendance.Entity.lastOrder));
    }

    [Fact]
    public void After_the_seventh_reward_only_the_daily_calendar_shows_a_countdown()
    {
        // With all rewards received, the daily calendar still has a countdown to show, while the
        // welcome calendar has none.
        Save.Attendance.Entity.lastOrder = Save.WelcomeAttendance.Entity.lastOrder = AttendSystemCache.MAX_ATTEND_DAY;
        Assert.True(OpenView<Canvas_Attend>().objLeftTime.Active);
        Assert.False(OpenView<Canvas_AttendWelcome>().objLeftTime.Active);
    }

    [Fact]
    public void Calendars_with_a_reward_open_automatically_one_after_the_other()
    {
        Clock.Now += TimeSpan.FromDays(1);
        // Loads the scene directly because `EnterLobby` would run another 0.5 s, and the first tap
        // must hit a calendar that has only just opened.
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_AttendWelcome>().IsActive));
        Assert.False(UiManager.Get<Canvas_Attend>().IsActive);
        Tap(GetOpenView<Canvas_AttendWelcome>().attendSlots[0], 0.5f); // ignored: the calendar has only just opened
        Assert.False(IsOpen<Canvas_ItemResult>());
        Tap(GetOpenView<Canvas_AttendWelcome>().attendSlots[0], 1);
        CloseResult();
        // Closing the reward window isn't enough: the daily calendar waits until the welcome
        // calendar itself is closed.
        Assert.False(UiManager.Get<Canvas_Attend>().IsActive);
        UiManager.Pop<Canvas_AttendWelcome>();
        HeadlessHost.RunFor(1);
        UiManager.Pop(GetOpenView<Canvas_Attend>(), true);
        HeadlessHost.RunFor(1);
        Assert.Null(UiManager.LastView);
    }

    [Fact]
    public void Mail_rewards_are_claimed_once_and_tags_in_mail_texts_are_shown_literally()
    {
        const string message = "<color=#ff0000>Fresh</color> wood for the fire: new caves, a warmer tent, and soup.";
        // The first mail carries rewards, and its message is a text key with a parameter:
        // "mail_season_place|3" is shown as "The Moon Hunt: place 3". The second has plain text
        // and no reward.
        ServerData.Gifts.Add(new UserGift { GiftId = "a", Item = "item_120001", FreeDiaAmount = 40, Message = "mail_season_place|3" });
        ServerData.Gifts.Add(new UserGift { GiftId = "b", Message = message });
        Finish(Player.Mail.LoadMail());
        Tap(World.btnHamburger.btn, 1);
        Tap(World.objHamburger.btnMail, 1);
        var inbox = GetOpenView<Canvas_Mail>();
        Assert.Equal(["The Moon Hunt: place 3", message], inbox.mailList.Items.Select(static row => row.textTitle.Value));
        var (gold, gems) = (GetBalance(Gold), GetBalance(Gem));
        Server.LatencyFrames = 5;
        Tap(inbox.mailList.Items.Find(static row => row.Mail.HasReward())!, 1);
        TapTwice(GetOpenView<Canvas_MailReceive>().btnReceive);
        Assert.True(GetBalance(Gold) > gold);
        Assert.Equal(gems + 40, GetBalance(Gem));
        CloseResult();
        Assert.False(UiManager.Get<Canvas_MailReceive>().IsActive);
        Assert.Empty(Errors);
        // `HasReward` stays true after claiming, so the same search finds the mail again, now with
        // its button for received rewards.
        Tap(inbox.mailList.Items.Find(static row => row.Mail.HasReward())!, 1);
        Tap(GetOpenView<Canvas_MailReceive>().btnAlreadyReceived);
        Assert.Equal([EPlayerError._AlreadyReceived], Errors);
        UiManager.Pop<Canvas_MailReceive>();
        HeadlessHost.RunFor(1);
        Tap(inbox.mailList.Items.Find(static row => !row.Mail.HasReward())!, 1);
        var mailWindow = GetOpenView<Canvas_MailReceiveText>();
        // With rich text off, the color tag appears as typed instead of coloring the word.
        Assert.Equal((message, false), (mailWindow.textDesc.Value, mailWindow.textDesc.IsRichText));
        Tap(mailWindow.btn, 1);
        Assert.False(mailWindow.IsActive);
    }

    [Fact]
    public void Pass_rewards_are_claimed_in_order_and_the_list_scrolls_to_the_next_one()
    {
        // Reaching level 15 makes the normal rewards up to 15 claimable.
        Save.Player.Entity.level = 15;
        Tap(World.btnEvent1.btn, 1);
        var pass = GetOpenView<Canvas_EventGrowth>();
        Server.LatencyFrames = 5;
        for (var level = 1; level <= 3; level++)
        {
            TapTwice(FindRow(pass, level).normalSlot);
            CloseResult();
            Assert.Equal(level, Player.EventGrowth.GetReceivedLevel(false));
        }
        Assert.True(FindRow(pass, 3).normalSlot.obj_received.Active);
        // Three rewards are received, so level 4 at index 3 is next. Tapping level 14 claims
        // nothing but scrolls back until that cell exists again.
        pass.scroller.JumpTo(12);
        HeadlessHost.RunFor(0.5f);
        Tap(FindRow(pass, 14).normalSlot, 1);
        Assert.NotNull(pass.scroller.FindCell(3));
        // Starts 100 units past the top of the cell. Being partly visible must not count as
        // visible: the tap has to scroll back to the cell's start or before it.
        pass.scroller.ScrollPosition = pass.scroller.GetPosition(3) + 100; // the lower edge of the cell is still visible
        HeadlessHost.RunFor(0.1f);
        Tap(FindRow(pass, 7).normalSlot, 1);
        Assert.True(pass.scroller.ScrollPosition <= pass.scroller.GetPosition(3));
        // Tapping the premium slot must not advance the normal rewards.
        Tap(FindRow(pass, 4).premiumSlot1);
        Assert.Equal(3, Player.EventGrowth.GetReceivedLevel(false));
        for (var level = 4; level <= 15; level++) // the list scrolls to the next reward by itself
        {
            // The wait leaves time for scrolling. If the list stayed where it was, `FindRow` would
            // find no cell for a later level and the test would fail.
            Tap(FindRow(pass, level).normalSlot, 1);
            CloseResult();
        }
        Assert.Equal(15, Player.EventGrowth.GetReceivedLevel(false));
        Assert.Empty(Errors);

        // Levels start at 1 and cells at 0.
        static EventGrowth_Slot FindRow(Canvas_EventGrowth pass, int level) => (EventGrowth_Slot)pass.scroller.FindCell(level - 1)!;
    }

    [Fact]
    public void Claiming_a_stage_reward_scrolls_to_the_next_one()
    {
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (41003, 9);
        Tap(World.btnStageReward, 1);
        var screen = GetOpenView<Canvas_StageReward>();
        // Tries the second reward before the first. The refusal leaves the one error that is
        // checked at the end.
        screen.SetTargetReward(45002);
        Tap(screen.btnReceive);
        screen.SetTargetReward(45001);
        Server.LatencyFrames = 5;
        // No target is set between the two claims, so the screen has to move on to the second
        // reward by itself.
        for (var order = 1; order <= 2; order++)
        {
            TapTwice(screen.btnReceive);
            Assert.Equal(order, Save.Stage.Entity.receivedStageRewardOrder);
            CloseResult();
        }
        Assert.True(screen.rewardSlots[0].slot_afterClear.Object.Active);
        // Index 2 is the third reward, the next one to claim.
        Assert.Equal(2, screen.scrollPositioner.CurrentItemIndex);
        Assert.Equal(EPlayerError._NotCorrectOrderReward, Assert.Single(Errors)); // from the second reward, tapped before the first
    }

    [Fact]
    public void A_stage_reward_with_a_relic_cant_be_claimed_while_the_relic_inventory_is_full()
    {
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss, Save.Stage.Entity.receivedStageRewardOrder) = (41009, 9, 8);
        var camp = Player.Camp_Research;
        // Fills the relic inventory to its limit. The claim must then fail as a whole and leave
        // the received order at 8.
        camp.AddRelicItems(100101, camp.relicInventorySize);
        var screen = OpenView<Canvas_StageReward>();
        Tap(screen.btnReceive, 1);
        Assert.Equal((EPlayerError.Camp_Research_InventoryFull, 8), (Assert.Single(Errors), Save.Stage.Entity.receivedStageRewardOrder));
        camp.DeleteRelic(camp.AllRelics[0]);
        Tap(screen.btnReceive, 1);
        CloseResult();
        // Order 9 and a full inventory again show that the relic went into the place that was
        // freed.
        Assert.Equal((9, camp.relicInventorySize), (Save.Stage.Entity.receivedStageRewardOrder, camp.AllRelics.Count));
    }

    [Fact]
    public void Patrol_rewards_are_claimed_once_and_a_level_up_is_shown_after_them()
    {
        Clock.Now += TimeSpan.FromHours(9);
        HeadlessHost.RunFor(1.1f);
        Tap(World.btnPatrol, 1);
        var patrol = GetOpenView<Canvas_Patrol>();
        Server.LatencyFrames = 5;
        var gold = GetBalance(Gold);
        // Read before claiming, since the claim resets the patrol's accumulated rewards.
        var patrolGold = Player.Patrol.GetCurrentTimePatrolRewards()[0].amount;
        // The visible variant is picked once, so both taps go to the same component even if the
        // button switches to its disabled look in between.
        TapTwice(GetVisiblePart(patrol.btnReceive));
        Assert.True(GetBalance(Gold) >= gold + patrolGold);
        Assert.False(patrol.btnReceive.Enable);
        CloseResult();
        CloseLevelUps();
        Tap(GetVisiblePart(patrol.btnBoost), 1);
        var boost = GetOpenView<Canvas_PatrolBoost>();
        var energy = GetBalance(Energy);
        TapTwice(GetVisiblePart(boost.btnEnergy));
        Assert.Equal(energy - Player.Patrol.EnergyBoostProduct.GetCost()!.Value.amount, GetBalance(Energy));
        CloseResult();
        Assert.False(UiManager.Get<Canvas_Loading>().IsActive);
        Assert.Empty(Errors);

        var energyBoost = Player.Patrol.EnergyBoostProduct;
        // Sets up two obstacles at once: the boost limit is reached and there is no energy. The
        // limit must be reported first, because buying energy wouldn't help.
        Save.Product[energyBoost.Key].boughtCount = energyBoost.GetBuyLimit();
        Player.Currency.Set(Energy, 0);
        Tap(GetVisiblePart(boost.btnEnergy), 1);
        Assert.Equal([EPlayerError.Patrol_NoBosstEnergy], Errors);
        Assert.False(IsOpen<Canvas_BuyEnergy>(), "The game offers energy, although today's patrol boosts are used up.");
    }

    [Fact]
    public void Late_rewards_are_added_to_the_open_result_window()
    {
        Canvas_ItemResult.Present([new ItemData(Gold, 100)]);
        // The second call finds the window open and merges into it: 100 + 20 gold share one slot
        // and the gems get their own. Closing once must therefore be enough.
        Canvas_ItemResult.Present([new ItemData(Gem, 5), new ItemData(Gold, 20)]);
        Assert.Equal([new ItemData(Gold, 120), new ItemData(Gem, 5)], GetOpenView<Canvas_ItemResult>().slotController.rewardSlots_currency.Items.Select(static slot => slot.Item));
        CloseResult();
        Assert.Null(UiManager.TopView);
    }

    [Fact]
    public void A_level_up_caused_by_a_reward_is_shown_after_the_reward()
    {
        HeadlessHost.RunFor(1.1f); // runs the daily reset
        AddCurrency(CurrencyKey.DailyMissionPoint, 100);
        // The points were added directly to the balance, so the mission system has to be told
        // before the last box can be claimed.
        Player.DailyMission.GetMissionSystem(EMissionPlace.daily)!.UpdateMissionPoint();
        // Brings the player so close to the next level that the experience in the box causes a
        // level-up.
        Save.Player.Entity.exp += Player.OutgamePlayer.ExpToLevelUp - 1;
        Tap(World.btnDailyMission);
        Server.LatencyFrames = 5;
        Tap(GetOpenView<Canvas_DailyMission>().rewardMissionSlots[4].btnReceive, 1);
        Assert.False(IsOpen<Canvas_LevelUp>());
        CloseResult();
        Assert.False(IsOpen<Canvas_LevelUp>()); // the rewards are still flying to the top bar
        HeadlessHost.RunFor(0.5f);
        Tap(GetOpenView<Canvas_LevelUp>(), 1);
        Assert.True(IsOpen<Canvas_DailyMission>());
        // After the windows have closed, the top bar must have caught up with the real balance.
        Assert.Equal(CurrencyConverter.ToString(GetBalance(Gold)), UiManager.Get<Canvas_Top>().currency3.currency.text.Value);
    }

    [Fact]
    public void The_top_bar_shows_spending_immediately_and_income_when_its_icon_arrives()
    {
        HeadlessHost.RunFor(1.1f); // runs the daily reset
        var top = UiManager.Get<Canvas_Top>();
        var (gold, expRate) = (GetBalance(Gold), top.profile.sliderExp.Value);
        // The balance changes before the window opens. The top bar must keep the old gold and
        // experience while the window is open and for the first 0.5 s after it closes; about 1.1 s
        // after closing, both are up to date.
        Player.Add([new(Gold, 700), new(CurrencyKey.AccountExp, Player.OutgamePlayer.ExpToLevelUp / 2)]);
        Finish(Save.SaveChanges(false));
        Canvas_ItemResult.Present([new(Gold, 700), new(CurrencyKey.AccountExp, 10)]);
        HeadlessHost.RunFor(2);
        Assert.Equal((CurrencyConverter.ToString(gold), expRate), (GetGoldText(), top.profile.sliderExp.Value));
        UiManager.Pop(GetOpenView<Canvas_ItemResult>(), true);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((CurrencyConverter.ToString(gold), expRate), (GetGoldText(), top.profile.sliderExp.Value));
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(CurrencyConverter.ToString(gold + 700), GetGoldText());
        Assert.Equal(Player.OutgamePlayer.ExpRate, top.profile.sliderExp.Value, 0.01f);

        UiManager.Add<Canvas_Profile>();
        // The profile page is open here. Spending shows at once, 700 - 300 = 400 above the start,
        // but the 50 gold added next stays hidden until the page closes and gives 450.
        Player.Currency.Consume(new ItemData(Gold, 300));
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(CurrencyConverter.ToString(gold + 400), GetGoldText());
        Player.Currency.Add(new ItemData(Gold, 50)); // without an icon that flies to the top bar
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(CurrencyConverter.ToString(gold + 400), GetGoldText());
        UiManager.Pop<Canvas_Profile>();
        HeadlessHost.RunFor(1);
        Assert.Equal(CurrencyConverter.ToString(gold + 450), GetGoldText());

        UiManager.Add<Canvas_Camp_Growth>(); // a page that doesn't cover the top bar
        // With the top bar uncovered, income without a flying icon appears while the page is still
        // open: 450 + 50 = 500.
        Player.Currency.Add(new ItemData(Gold, 50));
        HeadlessHost.RunFor(1);
        Assert.Equal(CurrencyConverter.ToString(gold + 500), GetGoldText());
        UiManager.Pop<Canvas_Camp_Growth>();

        string GetGoldText() => top.currency3.currency.text.Value;
    }

    [Fact]
    public void Closing_a_level_up_quickly_doesnt_mix_its_rewards_with_the_next_ones()
    {
        // Going from level 1 to 3 shows two level-ups in a row, for 2 and then for 3.
        OutgameManager.Instance.ShowPlayerLevelUp(1, 3);
        HeadlessHost.RunFor(0.55f);
        var window = GetOpenView<Canvas_LevelUp>();
        Tap(window, 0.05f);
        // Catches the moment when the window already says 3 but has no reward slots yet. Slots
        // left over from level 2 would be active here.
        HeadlessHost.RunFor(0.3f);
        Assert.Equal("3", window.textLevel.text);
        Assert.DoesNotContain(window.rewardSlots.Items, static slot => slot.Object.Active);
        HeadlessHost.RunFor(1);
        Assert.Equal(Player.OutgamePlayer.GetLevelUpRewards(3), window.rewardSlots.Items.Where(static slot => slot.Object.Active).Select(static slot => slot.Item));
    }

    [Fact]
    public void The_guide_mission_leads_to_its_goal_and_its_reward_is_claimed_once()
    {
        var guideMission = World.Object.GetInChildren<World_GuideMission>()!;
        HeadlessHost.RunFor(1);
        Assert.False(guideMission.obj_light.Active);
        // The goal isn't reached yet, so this tap leads to it instead of claiming. Winning the
        // first stage then switches on the light.
        Tap(guideMission.btn, 1);
        Player.Stage.HandleNormalGameEnd(StageInfo.FirstStageKey, win: true, EBossType.FinalBoss);
        Assert.True(guideMission.obj_light.Active);
        Server.LatencyFrames = 5;
        // Both are read before the double tap; afterwards the scrolls must have grown by one
        // reward and the quest moved on by one step, from 67001 to 67002.
        var (scrolls, reward) = (GetBalance(CurrencyKey.WeaponScroll), Table.Item[Table.Mission[67001].rewards[0]]);
        QuestProgress.Set(EQuestConditionType.achieve_equip_level, 5);
        TapTwice(guideMission.btn);
        Assert.Equal(scrolls + reward.item_amount, GetBalance(CurrencyKey.WeaponScroll));
        Assert.Equal(67002, Player.GuideMission.CurrentQuest!.QuestId);

        Finish(Player.GuideMission.SendRequest_CompleteCurrentMissionForce());
        // Selects the first stage, so that the jump to the second one is visible.
        World.SetStage(StageInfo.FirstStageKey);
        Tap(guideMission.btn, 1); // the mission "Light Beacon 1-2"
        Assert.Equal(StageInfo.FirstStageKey + 1, World.stage.SelectedStage.key_number);
    }

    /// <summary>Closes all level-up windows.</summary>
    private static void CloseLevelUps()
    {
        // Closing one window can bring up the next level-up, hence the loop. The limit of 100
        // keeps a window that won't close from hanging the test.
        for (var i = 0; i < 100 && UiManager.Get<Canvas_LevelUp>() is { IsActive: true } window; i++)
        {
            UiManager.Pop(window, true);
            HeadlessHost.RunFor(0.5f);
        }
    }

    /// <summary>
    /// The first tap doesn't wait, so with a delayed server the second comes before the response.
    /// The 2 s after it let the response arrive and the result window open.
    /// </summary>
    private void TapTwice(Component target)
    {
        Tap(target, 0);
        Tap(target, 2);
    }

    /// <summary>
    /// Fails if no result window is open. The extra second lets whatever was waiting behind the
    /// window appear.
    /// </summary>
    private static void CloseResult()
    {
        UiManager.Pop(GetOpenView<Canvas_ItemResult>(), true);
        HeadlessHost.RunFor(1);
    }
}
