/*
 * Checks that a server answer which arrives late does not disturb what the player is doing by
 * then. The theory takes its cases from Questions: it sends a request under a delay, closes the
 * windows, opens another one and compares Glance snapshots from before and after the answer. The
 * facts cover a fight that has begun, loot whose saving failed, and covers or dialogs stacked over
 * each other. Prepare must run before the delay is set, because it finishes many requests of its
 * own and the cases rely on what it hands out.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>The server responds late, when the player has already opened another window.</summary>
public sealed class LateAnswerTests : InLobby
{
    private const int Relic = 100101, Axe = 80023;

    /// <summary>
    /// The two pieces that Prepare adds at levels 5 and 3. Look and Reset pick one by its index, 0
    /// for the request and 1 for the window opened next.
    /// </summary>
    private static readonly int[] s_reset = [80011, 81012];

    /// <summary>
    /// The request, the window that is opened before the response arrives, and the result window that must open then.
    /// </summary>
    public static TheoryData<string, Action, Action, Type?> Questions { get; } = new()
    {
        { "a piece is reset", static () => Tap(Reset(0).btnLevelDown), static () => Reset(1), typeof(Canvas_ItemResult) },
        { "a piece is raised", static () => Tap(FaceOf(Look(0).button_levelUp)), static () => Look(1), null },
        { "a piece is put on", static () => Tap(Look(0).button_equip), static () => Look(1), null },
        { "gear is merged", static () => Tap(FaceOf(Fire(Axe, 3).buttonMerge)), static () => Fire(Axe + 1, 1), typeof(Canvas_EquipMergeSuccess) },
        { "a hero grows", static () => Tap(FaceOf(Hero(0).btn_levelUp)), static () => Hero(1), null },
        { "a hero goes on a trail", static () => Tap(FaceOf(Trail(1, 1).btn_start)), static () => Trail(2, 2), null },
        { "heroes come home", static () => Tap(GoInto<Canvas_Camp_Expedition>().slot1.btn_Complete), static () => GoInto<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "a relic goes on a bench", static () => Tap(Bench(1).relicItems[0].btn), static () => Bench(2), null },
        { "a relic is opened", static () => Tap(GoInto<Canvas_Camp_Research>().relicSlots[0].btn_complete), static () => GoInto<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "a talent is learned", static () => Tap(Talent(0).desc_learn.btn_cost!), static () => Talent(1), null },
        { "a parcel is opened", static () => Tap(Parcel(0).btnReceive), static () => Parcel(1), typeof(Canvas_ItemResult) },
        { "a chest of the road", static () => Tap(GoInto<Canvas_StageReward>().btnReceive), static () => GoInto<Canvas_StageReward>().SetTargetReward(Table.StageReward.Keys.Last()), typeof(Canvas_ItemResult) },
        { "a chest of the hunt", static () => Tap(GoInto<Canvas_Challenge_BossRaid>().rewardSlot_left.btn_Click), static () => GoInto<Canvas_Challenge_BossRaidShop>(), typeof(Canvas_ItemResult) },
        { "a box of tasks", static () => Tap(GoInto<Canvas_DailyMission>().rewardMissionSlots[0].btnReceive), static () => GoInto<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "a gift of the pass", static () => Tap(((EventGrowth_Slot)GoInto<Canvas_EventGrowth>().scroller.CellOf(0)!).normalSlot), static () => GoInto<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "today's gift", static () => Tap(GoInto<Canvas_Attend>().attendSlots[0]), static () => GoInto<Canvas_AttendWelcome>(), typeof(Canvas_ItemResult) },
        { "what the guide pays", static () => Tap(Open<Canvas_World>().Object.GetInChildren<World_GuideMission>()!.btn), static () => GoTo(Canvas_Bottom.EBottomTab.MyRoom), typeof(Canvas_ItemResult) },
        { "a new name", static () => Tap(Named("Ash").btn_currency), static () => Named("Elm"), null },
        { "a place on the watch", static () => Tap(Watch(0).battleCharacterSlots.character_sub1), static () => Watch(1), null },
    };

    /// <summary>
    /// The rows hold delegates, which the test runner cannot serialize, so they are enumerated when
    /// the test runs and not at discovery.
    /// </summary>
    [Theory]
    [MemberData(nameof(Questions), DisableDiscoveryEnumeration = true)]
    public void The_answer_shows_what_was_won_and_leaves_the_next_window_alone(string question, Action ask, Action goOn, Type? won)
    {
        Prepare();
        // Set after Prepare, whose requests should be answered at once, and long enough to close
        // the old windows and open the next before the answer comes.
        Server.Delay = 90;
        ask();
        // Goes back with Escape until no window is left. A case may have opened several, as a
        // reset opens its window over the description. The limit turns a window that will not
        // close into a failure instead of an endless loop.
        for (var presses = 0; UiManager.TopView is not null; presses++)
        {
            Assert.True(presses < 4, $"{UiManager.TopView.Object} stays.");
            Finger.Press(Key.Escape, 0.2f);
        }
        goOn();
        HeadlessHost.Run(0.3f);
        // Without a request still pending, the answer would have come before the next window was
        // there and the case would prove nothing.
        Assert.True(Server.Pending > 0, $"The answer to \"{question}\" came too early.");
        // Taken 0.3 seconds after the window opened, so that its appearing is not counted as a
        // change. The window is null when the action merely switches a tab.
        var (next, before) = (UiManager.TopView, new Glance());
        HeadlessHost.Run(12); // mail rewards take several server calls
        // A top window other than the one just opened must have come with the answer; if the top
        // is unchanged, the value is null, which matches the cases that expect no result window.
        var answer = UiManager.TopView == next ? null : UiManager.TopView;
        Assert.Equal(won, answer?.GetType());
        if (next is null)
            return;
        Assert.True(next.IsActive);
        // The trailing slash limits the check to objects inside the window and keeps out siblings
        // whose names merely begin the same way. A result window opened on top has its own path
        // and is therefore not counted.
        Assert.DoesNotContain(new Glance().ChangedSince(before), it => it.GetFullPath().StartsWith(next.Object.GetFullPath() + "/", StringComparison.Ordinal));
    }

    [Fact]
    public void What_the_lobby_still_asked_for_arrives_in_the_fight_and_does_not_end_it()
    {
        // The fight is really loaded in this lobby test, so its scene and its UI controller have
        // to be registered first.
        IngameScene.Register();
        IngameUiController.Register();
        // Fetched while the lobby is still there; the request is sent through this object after
        // the way into the fight has begun.
        var guide = UiManager.Get<Canvas_World>().Object.GetInChildren<World_GuideMission>()!;
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        UiManager.Add<Canvas_DailyEventDungeon>();
        HeadlessHost.Run(0.5f);
        var enter = UiManager.Get<Canvas_DailyEventDungeon>().dailySlot.button_playEnergy;
        Server.Delay = 90;
        Tap(enter, wait: 0.5f);
        Assert.False(Finger.Reaches(enter)); // input is blocked
        // Calls the handler directly, because a tap could not get through the blocked input. Its
        // answer then arrives while the fight is loading or running.
        guide.OnClick_Complete();
        Assert.True(HeadlessHost.RunUntil(static () => IngameManager.GetInstanceOrNull()?.Initialized == true, atMost: 10));
        HeadlessHost.Run(6);
        // The guide has moved on to the next quest, so the late answer was in fact processed and
        // not dropped.
        Assert.Equal(67002, Player.GuideMission.CurrentQuest!.QuestId);

        // The fight now ends normally with prompt answers, which shows that it survived: its 100
        // gold arrives and the success window opens. The range has no real upper limit, as other
        // rewards may add gold.
        Server.Delay = 0;
        var gold = Held(Gold);
        HVT.Game.Current.Stage.AddReward_Gold(100);
        HVT.Game.Current.EndGame(win: true, endByUser: false);
        HeadlessHost.Run(1);
        Assert.InRange(Held(Gold), gold + 100, long.MaxValue);
        Assert.True(IsOpen<Canvas_IngameEnd_Success>());
    }

    [Fact]
    public void Loot_that_could_not_be_stored_is_stored_in_the_lobby_and_until_then_the_fight_is_kept()
    {
        // Writes the file of a fight to disk. The lobby must keep it as long as the loot has not
        // been stored.
        IngamePlayer.Data.CreateNewData(41001);
        IngamePlayer.Data.Save();
        IngamePlayer.DbContext = null; // as at the end of a battle
        Give(Gold, 120);
        // Refuses calls named "Save" and answers the others, so the lobby still loads while the
        // 120 gold stays unsaved.
        Server.Fate = static call => call == "Save" ? Outcome.Refused : Outcome.Answered;
        Finish(Save.SaveChanges(false));
        // The first visit cannot store the loot either, so the file must still exist after it. The
        // second visit, with saving possible again, has to catch up.
        EnterLobby();
        Assert.True(AppUtil.ExistBinaryFile(IngameData.FileName));
        Server.Fate = static _ => Outcome.Answered;
        EnterLobby();
        // Nothing may be left unsaved, and the server's currency document must equal the local
        // one, so the gold was really transferred and not just marked as saved.
        Assert.Equal((false, Save.Currency.ToJson()), (Save.HasUnsaved, Stored.Documents["Currency"]));
    }

    [Fact]
    public void A_window_that_opens_by_itself_over_a_wait_leaves_no_cover_behind()
    {
        UiManager.Add<Canvas_PatrolBoost>();
        HeadlessHost.Run(0.5f);
        // The answer is held back so that the calendar opens while the boost request is still
        // covering the screen.
        Server.Delay = 60;
        Tap(UiManager.Get<Canvas_PatrolBoost>().btnEnergy);
        UiManager.Add<Canvas_Attend>();
        HeadlessHost.Run(4);
        // Five presses are more than the two opened windows need. A cover that stayed behind would
        // still be the top view afterwards.
        for (var presses = 0; presses < 5; presses++)
            Finger.Press(Key.Escape, 0.5f);
        Assert.Null(UiManager.TopView);
    }

    [Fact]
    public void An_error_that_comes_while_the_store_asks_leaves_its_question_on_top()
    {
        // Lives until the end of the test, so the loading view lies beneath the dialogs and must
        // come to light again once the question is closed.
        using var cover = GameManager.Instance.Cover();
        var question = UiManager.Add<Canvas_StoreDialog>();
        // Not awaited here: the task completes when its button is pressed, so it is finished after
        // the tap below.
        var error = GameManager.OpenErrorDialogAsync("", "Hold on.", "Try again", null, default);
        HeadlessHost.Run(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Finish(error);
        Assert.Equal(question, UiManager.TopView);
        UiManager.Pop(question, true);
        Assert.IsType<Canvas_Loading>(UiManager.TopView);
    }

    /// <summary>Gives the player something to claim, upgrade or use in every window.</summary>
    private void Prepare()
    {
        // Levels 5 and 3 leave something to reset. Three axes are merged by the request, and three
        // of the next rank fill the merge screen that is opened after it.
        foreach (var (piece, level) in ((int, int)[])[(s_reset[0], 5), (s_reset[1], 3), (Axe, 1), (Axe, 1), (Axe, 1), (Axe + 1, 1), (Axe + 1, 1), (Axe + 1, 1)])
            Carry(piece, level);
        foreach (var hero in Player.Character.CharacterCaches)
            Finish(hero.SendRequest_Unlock_Force());
        foreach (var good in (int[])[Gold, Gem, CurrencyKey.ResearchPoint, CurrencyKey.HeroPoint, CurrencyKey.WeaponScroll])
            Give(good, 100_000);
        // The relics must be there before AllRelics[0] is put into slot 0 below.
        Give(Relic, 3);
        // Slots 1 and 2 are bought for the two research windows, since slot 0 is taken by the
        // research that is claimed.
        Finish(Player.Camp_Research.SendRequest_BuyRelicSlot(1));
        Finish(Player.Camp_Research.SendRequest_BuyRelicSlot(2));
        Finish(Player.Camp_Research.SendRequest_SetRelicToSlot(Player.Camp_Research.AllRelics[0], 0));
        Finish(Player.Camp_Expedition.SendRequest_StartExpedition(Player.Camp_Expedition.SlotCaches[0].ExpeditionCache!, [Player.Character.CharacterCaches[0]]));
        // Has to follow the start of the research and the expedition: the day that passes lets
        // both finish, so that they can be claimed.
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(1.1f);
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (41003, 9);
        Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonData.playCount = 9;
        // The points have to be given before the mission system recounts them, or the chest would
        // not be claimable.
        Give(CurrencyKey.DailyPoint, 100);
        Player.DailyMission.GetMissionSystem(EMissionPlace.daily)!.UpdateMissionPoint();
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        // Two parcels, because the mail case opens one and then the other. They are put on the
        // server, so the player sees them once LoadMail has run.
        foreach (var parcel in (string[])["a", "b"])
            Stored.Gifts.Add(new UserGift { GiftId = parcel, FreeDiaAmount = 40, Message = parcel });
        Finish(Player.Mail.LoadMail());
    }

    private static Canvas_EquipDescription Look(int piece) =>
        GoInto<Canvas_EquipDescription>(view => view.Setup(Player.Equipment.Inventory.FindLast(it => it.Key == s_reset[piece])!.Equipment));

    /// <summary>
    /// Goes through the button of the description window, so two windows are open afterwards.
    /// </summary>
    private static Canvas_EquipLevelDown Reset(int piece)
    {
        Tap(Look(piece).button_LevelDown);
        return Open<Canvas_EquipLevelDown>();
    }

    /// <summary>Opens the merge screen and selects gear of one kind.</summary>
    private static Canvas_EquipMerge Fire(int kind, int count) => GoInto<Canvas_EquipMerge>(view =>
    {
        // Pieces of one kind share a key, so the row is matched by the equipment object; matching
        // by key would select the same row again and again.
        foreach (var piece in Player.Equipment.Inventory.FindAll(it => it.Key == kind).Take(count))
            view.OnClick_MergeInvSlot(view.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
    });

    private static Canvas_CharacterMain Hero(int hero) => GoInto<Canvas_CharacterMain>(view =>
    {
        view.Setup();
        view.OnClick_CharacterSlot(view.characterSlots.Items.Find(slot => slot.CharacterCache == Player.Character.CharacterCaches[hero])!);
        view.OnClick_Enhance();
    });

    /// <summary>Selects as many heroes as the expedition needs.</summary>
    private static Canvas_Camp_ExpeditionChoose Trail(int trail, int firstHero) => GoInto<Canvas_Camp_ExpeditionChoose>(view =>
    {
        view.Setup(Player.Camp_Expedition.SlotCaches[trail].ExpeditionCache!);
        // Skips the first slots, so that the hero sent out in Prepare and the one chosen by the
        // other window are not picked again.
        foreach (var slot in view.sizeSetter_characters.Items.Skip(firstHero))
            view.OnClick_Slot(slot);
    });

    private static Canvas_Camp_ResearchChoose Bench(int bench) => GoInto<Canvas_Camp_ResearchChoose>(view => view.Setup(bench));

    private static Canvas_Camp_Growth Talent(int place) => GoInto<Canvas_Camp_Growth>(view =>
    {
        // Uses the last row of the talent list. The two indexes choose different slots in it, so
        // the request and the next window concern different talents.
        var level = (Camp_Growth_Level)view.scroller.CellOf(view.scroller.NumberOfCells - 1)!;
        view.OnClick_Slot(place == 0 ? level.slot_normal4 : level.slot_normal3);
    });

    private static Canvas_MailReceive Parcel(int place) => GoInto<Canvas_MailReceive>(view => view.SetMail(Player.Mail.MailCaches[place]));

    private static Canvas_ChangeNickName Named(string name) => GoInto<Canvas_ChangeNickName>(view => view.inputField_NickName.Value = name);

    private static Canvas_Challenge_CharacterSelect Watch(int hero) =>
        GoInto<Canvas_Challenge_CharacterSelect>(view => view.OnClick_CharacterListSlot(view.sizeSetter_Characters[hero]));
}
