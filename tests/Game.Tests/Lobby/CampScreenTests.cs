using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Talents, relics, expeditions and the puzzle of the camp.</summary>
public sealed class CampScreenTests : InLobby
{
    private const int Relic = 100101;

    public CampScreenTests() => GoTo(Canvas_Bottom.EBottomTab.MyRoom);

    private static Canvas_Camp Camp => Open<Canvas_Camp>();

    [Fact]
    public void A_talent_is_learned_from_the_words_over_it_and_paid_once()
    {
        Player.Currency.Set(Gold, 500);
        Tap(Camp.btn_growth);
        var screen = Open<Canvas_Camp_Growth>();
        var level = (Camp_Growth_Level)screen.scroller.CellOf(screen.GetNumberOfCells(screen.scroller) - 1)!;
        Tap(level.slot_normal4.btn);
        Server.Delay = 10;
        var learn = screen.desc_learn.btn_cost!;
        Tap(learn, wait: 0);
        Tap(learn, wait: 1);
        Assert.Equal((1, 500 - Table.Talent.Values.First().currency_amount), (Player.Camp_Growth.GetLastLearnOrder(ETalentType.Basic), Held(Gold)));
        Assert.Equal((1, 0.25f), (level.slot_normal4.slider_guage!.Value, level.slider_guage.Value));

        Tap(level.slot_normal4.btn);
        Assert.True(screen.desc_learned.Object.Active);
        Player.Camp_Growth.SendRequest_SetTalentForce(ETalentType.Basic, int.MaxValue).Forget();
        UiManager.Pop<Canvas_Camp_Growth>();
        HeadlessHost.Run(0.5f);
        Tap(Camp.btn_growth, wait: 1.5f); // all talents are learned
        Assert.Equal(1, level.slider_guage.Value);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_relic_goes_on_the_bench_opens_in_time_and_pays_once()
    {
        Give(Relic, 2);
        Tap(Camp.btn_research);
        var screen = Open<Canvas_Camp_Research>();
        var bench = screen.relicSlots[0];
        Tap(bench.btn_selectRelic);
        Tap(Open<Canvas_Camp_ResearchChoose>().relicItems[0].btn);
        Assert.Equal(("researching", "1/30"), (bench.usm.CurrentStateName, screen.text_invSize.Value));

        Clock.Now += TimeSpan.FromHours(1);
        HeadlessHost.Run(1.1f);
        Assert.Equal("completed", bench.usm.CurrentStateName);
        var gold = Held(Gold);
        Server.Delay = 10;
        Tap(bench.btn_complete, wait: 0);
        Tap(bench.btn_complete, wait: 1);
        var found = Open<Canvas_ItemResult>().slotController.rewardSlots_currency.Items.Where(static slot => slot.Item.key == Gold).Sum(static slot => slot.Item.amount);
        Assert.Equal((gold + found, "empty"), (Held(Gold), bench.usm.CurrentStateName));
        Assert.Single(Player.Camp_Research.AllRelics);
    }

    [Fact]
    public void Gifts_for_the_study_end_for_the_day_and_begin_anew_at_midnight()
    {
        var gift = Player.Camp_Research.GetGoldDonationCache();
        var price = gift.GetCost()!.Value.amount;
        Player.Currency.Set(Gold, 4 * price);
        Tap(Camp.btn_research);
        var screen = Open<Canvas_Camp_Research>();
        var insight = Held(CurrencyKey.ResearchPoint);
        for (var i = 0; i < 4; i++)
        {
            Tap(screen.donation_gold.btn_donate, wait: 0.1f * i);
            Tap(screen.donation_gold.btn_donate, wait: 0.7f); // a double click pays once
        }
        Assert.Equal((price, insight + 3 * gift.GetRewards().initItems[0].amount, "0x left"), (Held(Gold), Held(CurrencyKey.ResearchPoint), screen.donation_gold.text_remain.Value));
        Assert.Equal([EPlayerError._AlreadyBought], Errors);
        Clock.Now += TimeSpan.FromHours(12);
        HeadlessHost.Run(1.1f);
        Assert.Equal("3x left", screen.donation_gold.text_remain.Value);
        Tap(screen.donation_gold.btn_donate, wait: 0.1f);
        Tap(screen.Object.Get<CloseUiViewButton>()!.button);
        Assert.Equal((0, false), (Held(Gold), screen.IsActive));
    }

    [Fact]
    public void A_second_bench_is_bought_once_and_only_for_insight()
    {
        Tap(Camp.btn_research);
        var bench = Open<Canvas_Camp_Research>().relicSlots[1];
        Tap(bench.btn_unlock);
        var question = UiManager.Get<Popup_Common>();
        Tap(question.buttonOk);
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
        var price = bench.Cache.ProductCache.GetCost()!.Value.amount;
        Give(CurrencyKey.ResearchPoint, 2 * price);
        Server.Delay = 10;
        Tap(question.buttonOk, wait: 0);
        Tap(question.buttonOk, wait: 1);
        Assert.Equal((price, "empty", false), (Held(CurrencyKey.ResearchPoint), bench.usm.CurrentStateName, question.Object.Active));
    }

    [Fact]
    public void Heroes_are_sent_come_back_and_the_next_trail_is_drawn_before_the_players_eyes()
    {
        Tap(Camp.btn_expedition);
        var trail = Open<Canvas_Camp_Expedition>().slot1;
        Tap(trail.btn_select);
        var choice = Open<Canvas_Camp_ExpeditionChoose>();
        Tap(FaceOf(choice.btn_start));
        Assert.Equal([EPlayerError.Camp_Expedition_CharacterCount], Errors);
        Tap(choice.sizeSetter_characters[0].btn);
        Tap(choice.sizeSetter_characters[1].btn); // ignored: this expedition takes a single hero
        Assert.False(choice.sizeSetter_characters[1].obj_selected.Active);
        Tap(FaceOf(choice.btn_start));
        Assert.Equal("progressing", trail.usm.CurrentStateName);

        Clock.Now += TimeSpan.FromHours(2);
        HeadlessHost.Run(1.1f);
        Server.Delay = 10;
        Tap(trail.btn_Complete, wait: 0);
        Tap(trail.btn_Complete, wait: 1);
        Assert.Equal("waiting", trail.usm.CurrentStateName);
        Tap(Open<Canvas_ItemResult>());
        Clock.Now += ExpeditionSlotCache.WaitTimeForNextExpedition;
        HeadlessHost.Run(2.1f);
        Assert.Equal(("ready", trail.Cache.ExpeditionCache!.Info.Name_Localized), (trail.usm.CurrentStateName, trail.text_title.Value));
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(41009, 9, 0)]
    [InlineData(41010, 9, 1)]
    [InlineData(41011, 1, 1)]
    [InlineData(41050, 9, 5)]
    public void The_picture_has_a_piece_for_every_finished_chapter(int stage, int boss, int pieces)
    {
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (stage, boss);
        Tap(Camp.btn_puzzle);
        var picture = Open<Canvas_Puzzle>();
        Assert.Equal(pieces, picture.obj_puzzlePieces.Count(static piece => piece.Active));
        Tap(picture.btn_close);
        Assert.False(picture.IsActive);

        Tap(Camp.btn_puzzle);
        TapBesidePicture();
        Assert.False(picture.IsActive);
    }

    [Fact]
    public void A_new_piece_cannot_be_closed_and_leaves_by_itself()
    {
        var picture = UiManager.Add<Canvas_Puzzle>();
        picture.StartRoutine(picture.SetupWithAnim(2));
        Tap(picture.btn_close);
        TapBesidePicture();
        Bramwick.BackButton.Back();
        HeadlessHost.Run(3);
        Assert.True(picture is { IsActive: true, PlayingAnim: true });
        HeadlessHost.Run(2);
        Assert.False(picture.IsActive || picture.PlayingAnim);
    }

    [Fact]
    public void Whoever_has_seen_enough_of_the_last_picture_taps()
    {
        var picture = UiManager.Add<Canvas_Puzzle>();
        picture.StartRoutine(picture.SetupWithAnim(picture.obj_puzzlePieces.Length));
        HeadlessHost.Run(7);
        TapBesidePicture(); // ignored: the animation is still playing
        Assert.True(picture.PlayingAnim);
        HeadlessHost.Run(2);
        TapBesidePicture();
        Assert.False(picture.IsActive || picture.PlayingAnim);
    }

    private static void TapBesidePicture()
    {
        foreach (var down in new[] { true, false })
            Input.FeedPointer(new System.Numerics.Vector2(360, 60), down);
        HeadlessHost.Run(0.3f);
    }
}
