using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>The camp's screens: talents, relics, expeditions and the puzzle.</summary>
public sealed class CampScreenTests : LobbyTestBase
{
    private const int Relic = 100101;

    public CampScreenTests() => SelectTab(Canvas_Bottom.EBottomTab.MyRoom);

    private static Canvas_Camp Camp => GetOpenView<Canvas_Camp>();

    [Fact]
    public void A_talent_is_learned_from_its_tooltip_and_paid_once()
    {
        Player.Currency.Set(Gold, 500);
        Tap(Camp.btn_growth);
        var screen = GetOpenView<Canvas_Camp_Growth>();
        var level = (Camp_Growth_Level)screen.scroller.FindCell(screen.GetNumberOfCells(screen.scroller) - 1)!;
        Tap(level.slot_normal4.btn);
        Server.LatencyFrames = 10;
        var learnButton = screen.desc_learn.btn_cost!;
        Tap(learnButton, wait: 0);
        Tap(learnButton, wait: 1);
        Assert.Equal((1, 500 - Table.Talent.Values.First().currency_amount), (Player.Camp_Growth.GetLastLearnOrder(ETalentType.Basic), GetBalance(Gold)));
        Assert.Equal((1, 0.25f), (level.slot_normal4.slider_guage!.Value, level.slider_guage.Value));

        Tap(level.slot_normal4.btn);
        Assert.True(screen.desc_learned.Object.Active);
        Player.Camp_Growth.SendRequest_SetTalentForce(ETalentType.Basic, int.MaxValue).Forget();
        UiManager.Pop<Canvas_Camp_Growth>();
        HeadlessHost.RunFor(0.5f);
        Tap(Camp.btn_growth, wait: 1.5f); // all talents are learned
        Assert.Equal(1, level.slider_guage.Value);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_relic_is_researched_in_a_slot_and_its_reward_is_claimed_once()
    {
        AddCurrency(Relic, 2);
        Tap(Camp.btn_research);
        var screen = GetOpenView<Canvas_Camp_Research>();
        var researchSlot = screen.relicSlots[0];
        Tap(researchSlot.btn_selectRelic);
        Tap(GetOpenView<Canvas_Camp_ResearchChoose>().relicItems[0].btn);
        Assert.Equal(("researching", "1/30"), (researchSlot.usm.CurrentStateName, screen.text_invSize.Value));

        Clock.Now += TimeSpan.FromHours(1);
        HeadlessHost.RunFor(1.1f);
        Assert.Equal("completed", researchSlot.usm.CurrentStateName);
        var gold = GetBalance(Gold);
        Server.LatencyFrames = 10;
        Tap(researchSlot.btn_complete, wait: 0);
        Tap(researchSlot.btn_complete, wait: 1);
        var rewardedGold = GetOpenView<Canvas_ItemResult>().slotController.rewardSlots_currency.Items.Where(static slot => slot.Item.key == Gold).Sum(static slot => slot.Item.amount);
        Assert.Equal((gold + rewardedGold, "empty"), (GetBalance(Gold), researchSlot.usm.CurrentStateName));
        Assert.Single(Player.Camp_Research.AllRelics);
    }

    [Fact]
    public void Research_donations_are_limited_per_day_and_reset_at_midnight()
    {
        var donation = Player.Camp_Research.GetGoldDonationCache();
        var price = donation.GetCost()!.Value.amount;
        Player.Currency.Set(Gold, 4 * price);
        Tap(Camp.btn_research);
        var screen = GetOpenView<Canvas_Camp_Research>();
        var researchPoints = GetBalance(CurrencyKey.ResearchPoint);
        for (var i = 0; i < 4; i++)
        {
            Tap(screen.donation_gold.btn_donate, wait: 0.1f * i);
            Tap(screen.donation_gold.btn_donate, wait: 0.7f); // a double click pays once
        }
        Assert.Equal((price, researchPoints + 3 * donation.GetRewards().initItems[0].amount, "0x left"), (GetBalance(Gold), GetBalance(CurrencyKey.ResearchPoint), screen.donation_gold.text_remain.Value));
        Assert.Equal([EPlayerError._AlreadyBought], Errors);
        Clock.Now += TimeSpan.FromHours(12);
        HeadlessHost.RunFor(1.1f);
        Assert.Equal("3x left", screen.donation_gold.text_remain.Value);
        Tap(screen.donation_gold.btn_donate, wait: 0.1f);
        Tap(screen.Object.Get<CloseUiViewButton>()!.button);
        Assert.Equal((0, false), (GetBalance(Gold), screen.IsActive));
    }

    [Fact]
    public void A_second_research_slot_is_bought_once_and_costs_research_points()
    {
        Tap(Camp.btn_research);
        var researchSlot = GetOpenView<Canvas_Camp_Research>().relicSlots[1];
        Tap(researchSlot.btn_unlock);
        var popup = UiManager.Get<Popup_Common>();
        Tap(popup.buttonOk);
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
        var price = researchSlot.Cache.ProductCache.GetCost()!.Value.amount;
        AddCurrency(CurrencyKey.ResearchPoint, 2 * price);
        Server.LatencyFrames = 10;
        Tap(popup.buttonOk, wait: 0);
        Tap(popup.buttonOk, wait: 1);
        Assert.Equal((price, "empty", false), (GetBalance(CurrencyKey.ResearchPoint), researchSlot.usm.CurrentStateName, popup.Object.Active));
    }

    [Fact]
    public void An_expedition_starts_completes_and_is_replaced_while_the_screen_is_open()
    {
        Tap(Camp.btn_expedition);
        var expeditionSlot = GetOpenView<Canvas_Camp_Expedition>().slot1;
        Tap(expeditionSlot.btn_select);
        var heroSelection = GetOpenView<Canvas_Camp_ExpeditionChoose>();
        Tap(GetVisiblePart(heroSelection.btn_start));
        Assert.Equal([EPlayerError.Camp_Expedition_CharacterCount], Errors);
        Tap(heroSelection.sizeSetter_characters[0].btn);
        Tap(heroSelection.sizeSetter_characters[1].btn); // ignored: this expedition takes a single hero
        Assert.False(heroSelection.sizeSetter_characters[1].obj_selected.Active);
        Tap(GetVisiblePart(heroSelection.btn_start));
        Assert.Equal("progressing", expeditionSlot.usm.CurrentStateName);

        Clock.Now += TimeSpan.FromHours(2);
        HeadlessHost.RunFor(1.1f);
        Server.LatencyFrames = 10;
        Tap(expeditionSlot.btn_Complete, wait: 0);
        Tap(expeditionSlot.btn_Complete, wait: 1);
        Assert.Equal("waiting", expeditionSlot.usm.CurrentStateName);
        Tap(GetOpenView<Canvas_ItemResult>());
        Clock.Now += ExpeditionSlotCache.WaitTimeForNextExpedition;
        HeadlessHost.RunFor(2.1f);
        Assert.Equal(("ready", expeditionSlot.Cache.ExpeditionCache!.Info.Name_Localized), (expeditionSlot.usm.CurrentStateName, expeditionSlot.text_title.Value));
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(41009, 9, 0)]
    [InlineData(41010, 9, 1)]
    [InlineData(41011, 1, 1)]
    [InlineData(41050, 9, 5)]
    public void The_puzzle_shows_a_piece_for_every_completed_chapter(int stage, int boss, int pieces)
    {
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (stage, boss);
        Tap(Camp.btn_puzzle);
        var puzzle = GetOpenView<Canvas_Puzzle>();
        Assert.Equal(pieces, puzzle.obj_puzzlePieces.Count(static piece => piece.Active));
        Tap(puzzle.btn_close);
        Assert.False(puzzle.IsActive);

        Tap(Camp.btn_puzzle);
        TapOutsidePuzzle();
        Assert.False(puzzle.IsActive);
    }

    [Fact]
    public void The_animation_of_a_new_puzzle_piece_cant_be_skipped_and_closes_by_itself()
    {
        var puzzle = UiManager.Add<Canvas_Puzzle>();
        puzzle.StartCoroutine(puzzle.SetupWithAnim(2));
        Tap(puzzle.btn_close);
        TapOutsidePuzzle();
        Bramwick.BackButton.Back();
        HeadlessHost.RunFor(3);
        Assert.True(puzzle is { IsActive: true, PlayingAnim: true });
        HeadlessHost.RunFor(2);
        Assert.False(puzzle.IsActive || puzzle.PlayingAnim);
    }

    [Fact]
    public void The_completed_puzzle_is_closed_with_a_tap()
    {
        var puzzle = UiManager.Add<Canvas_Puzzle>();
        puzzle.StartCoroutine(puzzle.SetupWithAnim(puzzle.obj_puzzlePieces.Length));
        HeadlessHost.RunFor(7);
        TapOutsidePuzzle(); // ignored: the animation is still playing
        Assert.True(puzzle.PlayingAnim);
        HeadlessHost.RunFor(2);
        TapOutsidePuzzle();
        Assert.False(puzzle.IsActive || puzzle.PlayingAnim);
    }

    private static void TapOutsidePuzzle()
    {
        foreach (var down in new[] { true, false })
            Input.FeedPointer(new System.Numerics.Vector2(360, 60), down);
        HeadlessHost.RunFor(0.3f);
    }
}
