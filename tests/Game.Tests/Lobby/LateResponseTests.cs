/*
 * Checks that a server response which arrives late shows its rewards but leaves alone whatever the
 * player has opened since. The theory reads its cases from Requests: it sends a request under
 * latency, closes the windows, opens another and compares UiSnapshot instances from before and
 * after the response. The facts cover a battle that has started, rewards whose saving failed, and
 * input blockers or dialogs lying over each other. A second theory covers taps just after a
 * response. PreparePlayer must run before the latency is set, because it completes many requests
 * itself and the cases depend on what it gives.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>The server responds late, when the player has already opened another window.</summary>
public sealed class LateResponseTests : LobbyTestBase
{
    private const int Relic = 100101, Axe = 80023;

    /// <summary>
    /// PreparePlayer adds these two at levels 5 and 3. OpenGear takes an index into this array, 0
    /// for the piece in the request and 1 for the one looked at next.
    /// </summary>
    private static readonly int[] s_upgradedGear = [80011, 81012];

    /// <summary>
    /// The name of a request, an action that sends it, an action that opens another window before the response arrives, and the
    /// type of the result window that must open with the response (null: none).
    /// </summary>
    public static TheoryData<string, Action, Action, Type?> Requests { get; } = new()
    {
        { "reset a gear level", static () => Tap(OpenGearReset(0).btnLevelDown), static () => OpenGearReset(1), typeof(Canvas_ItemResult) },
        { "level up gear", static () => Tap(GetVisiblePart(OpenGear(0).button_levelUp)), static () => OpenGear(1), null },
        { "equip gear", static () => Tap(OpenGear(0).button_equip), static () => OpenGear(1), null },
        { "merge gear", static () => Tap(GetVisiblePart(OpenMerge(Axe, 3).buttonMerge)), static () => OpenMerge(Axe + 1, 1), typeof(Canvas_EquipMergeSuccess) },
        { "level up a hero", static () => Tap(GetVisiblePart(OpenHero(0).btn_levelUp)), static () => OpenHero(1), null },
        { "start an expedition", static () => Tap(GetVisiblePart(OpenExpedition(1, 1).btn_start)), static () => OpenExpedition(2, 2), null },
        { "complete an expedition", static () => Tap(OpenView<Canvas_Camp_Expedition>().slot1.btn_Complete), static () => OpenView<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "start relic research", static () => Tap(OpenResearch(1).relicItems[0].btn), static () => OpenResearch(2), null },
        { "complete relic research", static () => Tap(OpenView<Canvas_Camp_Research>().relicSlots[0].btn_complete), static () => OpenView<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "learn a talent", static () => Tap(OpenTalent(0).desc_learn.btn_cost!), static () => OpenTalent(1), null },
        { "claim mail", static () => Tap(OpenMail(0).btnReceive), static () => OpenMail(1), typeof(Canvas_ItemResult) },
        { "claim a stage reward", static () => Tap(OpenView<Canvas_StageReward>().btnReceive), static () => OpenView<Canvas_StageReward>().SetTargetReward(Table.StageReward.Keys.Last()), typeof(Canvas_ItemResult) },
        { "claim a raid reward", static () => Tap(OpenView<Canvas_Challenge_BossRaid>().rewardSlot_left.btn_Click), static () => OpenView<Canvas_Challenge_BossRaidShop>(), typeof(Canvas_ItemResult) },
        { "claim a mission chest", static () => Tap(OpenView<Canvas_DailyMission>().rewardMissionSlots[0].btnReceive), static () => OpenView<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "claim a pass reward", static () => Tap(((EventGrowth_Slot)OpenView<Canvas_EventGrowth>().scroller.FindCell(0)!).normalSlot), static () => OpenView<Canvas_Mail>(), typeof(Canvas_ItemResult) },
        { "claim a calendar reward", static () => Tap(OpenView<Canvas_Attend>().attendSlots[0]), static () => OpenView<Canvas_AttendWelcome>(), typeof(Canvas_ItemResult) },
        { "claim a guide mission reward", static () => Tap(GetOpenView<Canvas_World>().Object.GetInChildren<World_GuideMission>()!.btn), static () => SelectTab(Canvas_Bottom.EBottomTab.MyRoom), typeof(Canvas_ItemResult) },
        { "change the nickname", static () => Tap(EnterNickname("Ash").btn_currency), static () => EnterNickname("Elm"), null },
        { "select a party member", static () => Tap(OpenPartySelection(0).battleCharacterSlots.character_sub1), static () => OpenPartySelection(1), null },
    };

    /// <summary>
    /// Discovery enumeration is switched off because the rows contain delegates, which cannot be
    /// serialized; they are read when the test runs.
    /// </summary>
    [Theory]
    [MemberData(nameof(Requests), DisableDiscoveryEnumeration = true)]
    public void A_late_response_shows_its_rewards_and_doesnt_change_the_next_window(string request, Action sendRequest, Action openNextWindow, Type? resultWindow)
    {
        PreparePlayer();
        // The latency starts after the preparation, so that the setup is not slowed down, and must
        // outlast closing the old windows and opening the next one.
        Server.LatencyFrames = 90;
        sendRequest();
        // Closes window after window with Escape until none is left, since some requests are sent
        // from a window that lies over another. After four presses the test fails with the name of
        // the window that stays, rather than looping forever.
        for (var presses = 0; UiManager.TopView is not null; presses++)
        {
            Assert.True(presses < 4, $"{UiManager.TopView.Object} does not close.");
            TestInput.PressKey(Key.Escape, 0.2f);
        }
        openNextWindow();
        HeadlessHost.RunFor(0.3f);
        // Guards the test itself: if the response were already in, the rest would pass without
        // checking anything about late responses.
        Assert.True(Server.PendingCount > 0, $"The response to \"{request}\" arrived before the next window was open.");
        // The window has had 0.3 seconds to open by now, so its own appearance does not show up as
        // a change. It is null if the action merely switched to another tab.
        var (nextWindow, before) = (UiManager.TopView, new UiSnapshot());
        HeadlessHost.RunFor(12); // mail rewards take several server calls
        // Whatever lies on top now, if it is not the window opened before, was brought by the
        // response. Null means that no result window came, which is what the cases with a null
        // type expect.
        var newWindow = UiManager.TopView == nextWindow ? null : UiManager.TopView;
        Assert.Equal(resultWindow, newWindow?.GetType());
        // With no window open there is nothing that the response could have changed, so the result
        // window was the whole check.
        if (nextWindow is null)
            return;
        Assert.True(nextWindow.IsActive);
        // The added slash restricts the search to objects inside the window, so "A/" matches
        // "A/text" but not "AB/text". The result window has a path of its own and may change
        // freely.
        Assert.DoesNotContain(new UiSnapshot().FindChangesSince(before), it => it.GetFullPath().StartsWith(nextWindow.Object.GetFullPath() + "/", StringComparison.Ordinal));
    }

    [Fact]
    public void A_response_for_the_lobby_that_arrives_during_a_battle_doesnt_end_it()
    {
        // This test leaves the lobby and loads a real battle, so the battle's scene and UI
        // controller are registered first.
        IngameScene.Register();
        IngameUiController.Register();
        var guideMission = UiManager.Get<Canvas_World>().Object.GetInChildren<World_GuideMission>()!;
        // Completes the condition of the current guide mission, so that its reward can be claimed
        // below.
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        UiManager.Add<Canvas_DailyEventDungeon>();
        HeadlessHost.RunFor(0.5f);
        var playButton = UiManager.Get<Canvas_DailyEventDungeon>().dailySlot.button_playEnergy;
        Server.LatencyFrames = 90;
        Tap(playButton, wait: 0.5f);
        Assert.False(TestInput.CanTap(playButton)); // input is blocked while the battle loads
        // Called directly, as the blocked input would swallow a tap. The claim is now pending
        // together with the request that starts the battle.
        guideMission.OnClick_Complete();
        Assert.True(HeadlessHost.RunUntil(static () => IngameManager.GetInstanceOrNull()?.Initialized == true, timeout: 10));
        HeadlessHost.RunFor(6);
        // The next quest has become current, which proves that the response was handled during the
        // battle and not lost.
        Assert.Equal(67002, Player.GuideMission.CurrentQuest!.QuestId);

        // From here on responses are prompt. Ending the battle by hand and getting its success
        // window and 100 gold shows that the late response had not ended it already.
        Server.LatencyFrames = 0;
        var gold = GetBalance(Gold);
        HVT.Game.Current.Stage.AddReward_Gold(100);
        HVT.Game.Current.EndGame(win: true, endByUser: false);
        HeadlessHost.RunFor(1);
        // Only the lower bound matters, because the battle may pay more gold than the 100 added
        // here.
        Assert.InRange(GetBalance(Gold), gold + 100, long.MaxValue);
        Assert.True(IsOpen<Canvas_IngameEnd_Success>());
    }

    [Fact]
    public void Rewards_that_could_not_be_saved_are_saved_in_the_lobby_and_the_battle_file_is_kept_until_then()
    {
        // Creates the battle file that the lobby finds later; its presence after the first visit
        // is what the test is about.
        IngamePlayer.Data.CreateNewData(41001);
        IngamePlayer.Data.Save();
        IngamePlayer.DbContext = null; // as at the end of a battle
        AddCurrency(Gold, 120);
        // Loses the calls named "Save" and lets the others through, so the lobby can be entered
        // while the added gold cannot be stored.
        Server.ChooseOutcome = static call => call == "Save" ? CallOutcome.RequestLost : CallOutcome.Success;
        Finish(Save.SaveChanges(false));
        // Entering the lobby tries to save again and fails, so the battle file must remain. The
        // second entry, after the server recovers, must store the gold.
        EnterLobby();
        Assert.True(AppUtil.ExistBinaryFile(IngameData.FileName));
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        EnterLobby();
        // Compares the server's document with the local one, since a cleared dirty flag alone
        // would not prove that the gold arrived.
        Assert.Equal((false, Save.Currency.ToJson()), (Save.HasDirtyDocuments, ServerData.Documents["Currency"]));
    }

    [Fact]
    public void A_window_that_opens_during_a_request_leaves_no_input_blocker_behind()
    {
        UiManager.Add<Canvas_PatrolBoost>();
        HeadlessHost.RunFor(0.5f);
        // Keeps the boost request open long enough for the calendar window to appear on top of its
        // input blocker.
        Server.LatencyFrames = 60;
        Tap(UiManager.Get<Canvas_PatrolBoost>().btnEnergy);
        UiManager.Add<Canvas_Attend>();
        HeadlessHost.RunFor(4);
        // Two windows were opened, so five presses leave some to spare; if the blocker had been
        // left behind, it would remain the top view.
        for (var presses = 0; presses < 5; presses++)
            TestInput.PressKey(Key.Escape, 0.5f);
        Assert.Null(UiManager.TopView);
    }

    [Fact]
    public void An_error_during_a_purchase_leaves_the_store_dialog_on_top()
    {
        // Held until the end of the test, so the loading view must be on top again as soon as the
        // store dialog is gone.
        using var inputBlock = GameManager.Instance.BlockInput();
        var storeDialog = UiManager.Add<Canvas_StoreDialog>();
        // The task ends when the player presses a button of the error dialog, so it is kept and
        // finished after the tap instead of being awaited here.
        var error = GameManager.OpenErrorDialogAsync("", "Hold on.", "Try again", null, default);
        HeadlessHost.RunFor(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Finish(error);
        Assert.Equal(storeDialog, UiManager.TopView);
        UiManager.Pop(storeDialog, true);
        Assert.IsType<Canvas_Loading>(UiManager.TopView);
    }

    [Theory]
    [InlineData(0.05f, true), InlineData(0.8f, false)]
    public void A_tap_right_after_a_response_counts_only_if_the_response_was_fast(float responseTime, bool counts)
    {
        // The blocker stands for a request that takes this long. It is released at the end of this
        // statement, so the tap below comes right after the response.
        using (GameManager.Instance.BlockInput())
            HeadlessHost.RunFor(responseTime);
        Tap(UiManager.Get<Canvas_World>().btnStageList);
        // After 0.05 seconds of waiting the tap counts and opens the chapter list. After 0.8
        // seconds it is ignored, as it may have been meant for what was on screen before.
        Assert.Equal(counts, IsOpen<Canvas_ChapterList>());
        HeadlessHost.RunFor(0.3f);
        // Tapped again just in the slow case, where the list is still closed. The pause of 0.3
        // seconds must be enough for taps to count again.
        if (!counts)
            Tap(UiManager.Get<Canvas_World>().btnStageList);
        Assert.True(IsOpen<Canvas_ChapterList>());
    }

    /// <summary>Gives the player something to claim, upgrade or use in every window.</summary>
    private void PreparePlayer()
    {
        // The first two pieces have levels to reset. The three axes are used up by the merge
        // request, and the three of the next rank are there for the merge screen opened
        // afterwards.
        foreach (var (piece, level) in ((int, int)[])[(s_upgradedGear[0], 5), (s_upgradedGear[1], 3), (Axe, 1), (Axe, 1), (Axe, 1), (Axe + 1, 1), (Axe + 1, 1), (Axe + 1, 1)])
            AddGear(piece, level);
        foreach (var hero in Player.Character.CharacterCaches)
            Finish(hero.SendRequest_Unlock_Force());
        foreach (var currency in (int[])[Gold, Gem, CurrencyKey.ResearchPoint, CurrencyKey.HeroPoint, CurrencyKey.WeaponScroll])
            AddCurrency(currency, 100_000);
        // Comes before the research is started, which takes the first relic the player owns.
        AddCurrency(Relic, 3);
        // Research slots 1 and 2 are needed by the two selection windows; slot 0 holds the
        // research to be claimed.
        Finish(Player.Camp_Research.SendRequest_BuyRelicSlot(1));
        Finish(Player.Camp_Research.SendRequest_BuyRelicSlot(2));
        Finish(Player.Camp_Research.SendRequest_SetRelicToSlot(Player.Camp_Research.AllRelics[0], 0));
        // Sends the first hero away, which is why the expedition cases start their selection at a
        // later hero.
        Finish(Player.Camp_Expedition.SendRequest_StartExpedition(Player.Camp_Expedition.SlotCaches[0].ExpeditionCache!, [Player.Character.CharacterCaches[0]]));
        // Moves the clock after the research and the expedition were started, so that both are
        // over and can be claimed. Done earlier, it would leave them running.
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (41003, 9);
        Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonData.playCount = 9;
        // The points come first, because UpdateMissionPoint derives from them which mission chests
        // can be claimed.
        AddCurrency(CurrencyKey.DailyMissionPoint, 100);
        Player.DailyMission.GetMissionSystem(EMissionPlace.daily)!.UpdateMissionPoint();
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        // Two gifts, one for the claim and one for the window opened after it. They lie on the
        // server until LoadMail fetches them, so that call has to come last.
        foreach (var giftId in (string[])["a", "b"])
            ServerData.Gifts.Add(new UserGift { GiftId = giftId, FreeDiaAmount = 40, Message = giftId });
        Finish(Player.Mail.LoadMail());
    }

    private static Canvas_EquipDescription OpenGear(int index) =>
        OpenView<Canvas_EquipDescription>(view => view.Setup(Player.Equipment.Inventory.FindLast(it => it.Key == s_upgradedGear[index])!.Equipment));

    /// <summary>
    /// Opens the reset window by the button in the description, as a player would, and so leaves
    /// both windows open.
    /// </summary>
    private static Canvas_EquipLevelDown OpenGearReset(int index)
    {
        Tap(OpenGear(index).button_LevelDown);
        return GetOpenView<Canvas_EquipLevelDown>();
    }

    /// <summary>Opens the merge screen and selects a number of identical items.</summary>
    private static Canvas_EquipMerge OpenMerge(int equipKey, int count) => OpenView<Canvas_EquipMerge>(view =>
    {
        // The rows are matched by the equipment object, since identical items have the same key
        // and could not be told apart by it.
        foreach (var piece in Player.Equipment.Inventory.FindAll(it => it.Key == equipKey).Take(count))
            view.OnClick_MergeInvSlot(view.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
    });

    private static Canvas_CharacterMain OpenHero(int heroIndex) => OpenView<Canvas_CharacterMain>(view =>
    {
        view.Setup();
        view.OnClick_CharacterSlot(view.characterSlots.Items.Find(slot => slot.CharacterCache == Player.Character.CharacterCaches[heroIndex])!);
        view.OnClick_Enhance();
    });

    /// <summary>Selects as many heroes as the expedition needs.</summary>
    private static Canvas_Camp_ExpeditionChoose OpenExpedition(int slotIndex, int firstHeroIndex) => OpenView<Canvas_Camp_ExpeditionChoose>(view =>
    {
        view.Setup(Player.Camp_Expedition.SlotCaches[slotIndex].ExpeditionCache!);
        // Leaves out the slots before the given index, so that the hero already on an expedition
        // and the one used by the request are not selected a second time.
        foreach (var slot in view.sizeSetter_characters.Items.Skip(firstHeroIndex))
            view.OnClick_Slot(slot);
    });

    private static Canvas_Camp_ResearchChoose OpenResearch(int slotIndex) => OpenView<Canvas_Camp_ResearchChoose>(view => view.Setup(slotIndex));

    private static Canvas_Camp_Growth OpenTalent(int index) => OpenView<Canvas_Camp_Growth>(view =>
    {
        // Takes the last entry of the talent list and, depending on the index, one of two slots in
        // it, so the two calls show different talents.
        var level = (Camp_Growth_Level)view.scroller.FindCell(view.scroller.EntryCount - 1)!;
        view.OnClick_Slot(index == 0 ? level.slot_normal4 : level.slot_normal3);
    });

    private static Canvas_MailReceive OpenMail(int index) => OpenView<Canvas_MailReceive>(view => view.SetMail(Player.Mail.MailCaches[index]));

    private static Canvas_ChangeNickName EnterNickname(string name) => OpenView<Canvas_ChangeNickName>(view => view.inputField_NickName.Value = name);

    private static Canvas_Challenge_CharacterSelect OpenPartySelection(int heroIndex) =>
        OpenView<Canvas_Challenge_CharacterSelect>(view => view.OnClick_CharacterListSlot(view.sizeSetter_Characters[heroIndex]));
}
