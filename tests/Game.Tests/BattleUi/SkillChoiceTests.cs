using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class SkillChoiceTests : BattleUiTestBase
{
    public SkillChoiceTests() => HeadlessHost.RunFor(1.1f); // no window opens in the first second of a battle

    private static Canvas_SelectSkill View => UiManager.Get<Canvas_SelectSkill>();

    /// <summary>Waits until the cards are open and accept input.</summary>
    private static bool WaitUntilOpen()
    {
        var opens = HeadlessHost.RunUntil(static () => View.State == EUiState.Appeared, 1);
        HeadlessHost.RunFor(0.4f);
        return opens;
    }

    private static bool WaitUntilClosed() => HeadlessHost.RunUntil(static () => !View.IsActive, 1);

    [Fact]
    public void Each_skill_point_gives_one_choice_and_no_card_can_be_taken_twice()
    {
        Game.Skill.AddPoint(2);
        Assert.True(WaitUntilOpen());
        Assert.Equal(0, Time.Scale);
        Game.Skill.AddPoint(1); // while the first choice is open

        for (var left = 2; left >= 0; left--)
        {
            Assert.True(WaitUntilOpen());
            var card = View.skillSlots[2];
            var before = Game.Skill._skillLearnCount;
            Press(Key.C);
            Press(Key.Z); // ignored: the cards are still closing
            View.OnClick_Slot(card);
            Assert.Equal((left, before + 1), (Game.Skill.Point, Game.Skill._skillLearnCount));
            Assert.NotNull(Game.Skill.GetSkillOrNull(card.Info));
            Assert.True(WaitUntilClosed());
        }
        HeadlessHost.RunFor(1);
        Assert.Equal((false, 1), (View.IsActive, Time.Scale));
    }

    [Theory]
    [InlineData(false, 0.15f)] // the next cards accept input sooner, because the player expects them
    [InlineData(true, 0.3f)]
    public void No_card_can_be_taken_before_all_are_visible(bool pauses, float next)
    {
        Game.Skill.AddPoint(2);
        foreach (var (left, hiddenSeconds) in ((int, float)[])[(2, 0.3f), (1, next)])
        {
            Assert.True(HeadlessHost.RunUntil(static () => View.IsActive, 1));
            for (var early = Time.RealNow + hiddenSeconds; Time.RealNow < early;)
            {
                Press(Key.X);
                Tap(View.skillSlots[1].btn);
            }
            // A touch that is meant for the joystick.
            Input.FeedPointer(View.btnRefresh.Object.Get<UiRect>()!.WorldRect.Center, true);
            HeadlessHost.RunFor(0.2f);
            Input.FeedPointer(Input.PointerPosition, false);
            HeadlessHost.RunFrames(2);
            Assert.Equal(0, Game.Skill.RerollCount);
            Assert.Equal(left, Game.Skill.Point);
            Tap(View.skillSlots[1].btn);
            Assert.Equal(left - 1, Game.Skill.Point);
            if (!pauses)
                continue;
            UiManager.Add<Canvas_Pause>();
            HeadlessHost.RunFor(0.5f);
            UiManager.Get<Canvas_Pause>().OnClick_Continue(); // after a pause, the player's thumb is on the joystick again
        }
    }

    [Fact]
    public void Five_skill_points_take_five_taps()
    {
        Game.Skill.AddPoint(5);
        Assert.True(WaitUntilOpen());
        for (var taps = 1; taps <= 5; taps++)
        {
            Tap(View.skillSlots[1].btn);
            Assert.Equal(5 - taps, Game.Skill.Point);
            HeadlessHost.RunFor(0.58f);
        }
    }

    [Fact]
    public void Pickups_in_flight_are_collected_once_before_the_first_card_is_taken()
    {
        var (crystal, chest) = (Table.Item[110001], Table.Item[110010]);
        for (var i = 0; i < 6; i++)
            ((IngamePickUpObject)Game.CreateIngameObject(i < 5 ? crystal : chest, Hero.Position + new Vector2(1 + i, 0))).OnHit();
        Assert.True(WaitUntilOpen());
        Assert.True(Game.Skill.HasSkillBoxKey);
        Assert.Equal(5 * crystal.item_amount, Game.Level.CalcExpToLevelUp(1, Game.Level.Level) + Game.Level.Exp);
        Assert.Empty(IngamePickUpObject._allPickups);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)] // the hero dies as the first card opens
    public void The_battle_is_paused_from_the_first_card_to_the_last(bool heroDies)
    {
        var (learned, reviveOffered) = (Game.Skill._skillLearnCount, false);
        Game.AddExp(Game.Level.CalcExpToLevelUp(1, 11));
        Game.Skill.AddSkillBox(3);
        if (heroDies)
            Hero.Dead();
        var now = Game.GameTime;
        Assert.Equal("Lv.2", View.textLevel.Value);
        Assert.True(WaitUntilOpen());
        Press(Key.Z);
        UiManager.Add<Canvas_Pause>();
        HeadlessHost.RunFor(2);
        Assert.False(View.IsActive || IsOpen<Canvas_Revive>());
        // The experience bar is shown as full only behind the cards.
        Assert.Equal(0, UiManager.Get<Canvas_Exp>().fade.Object.Get<UiGroup>()!.Alpha);
        Press(Key.Escape);
        for (var left = 400; Game.Skill.Point > 0 || Game.Skill.HasSkillBoxKey || IsOpen<Canvas_SelectSkill>() || IsOpen<Canvas_TreasureBox>(); left--)
        {
            Assert.True(left > 0, "The battle stays paused, or the choices never end.");
            if (!reviveOffered && IsOpen<Canvas_Revive>())
            {
                reviveOffered = true;
                HeadlessHost.RunFor(0.5f);
                Tap(UiManager.Get<Canvas_Revive>().btnRevive);
            }
            Press(Key.Z);
            HeadlessHost.RunFor(0.05f);
            Assert.Equal(now, Game.GameTime);
        }
        HeadlessHost.RunFor(1);
        Assert.Equal((heroDies, false, learned + 13, 1), (reviveOffered, Hero.IsDead, Game.Skill._skillLearnCount, Time.Scale));
    }

    [Theory]
    [InlineData(EGameSpeed.x1)]
    [InlineData(EGameSpeed.x2)]
    public void The_announcement_of_a_boss_waits_until_the_skill_cards_are_closed(EGameSpeed speed)
    {
        IngameManager.Instance.SetGameSpeed(speed);
        Game.Skill.AddPoint(1);
        Game.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, false) { SpawnPosition = Hero.Position + new Vector2(0, 6) }, showWarning: true).Forget();
        HeadlessHost.RunFor(5);
        Assert.False(IsOpen<Canvas_BossWarning>());
        Press(Key.C);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_BossWarning>, 1));

        Game.Skill.AddPoint(1);
        HeadlessHost.RunFor(2.9f);
        Assert.Equal((true, false, false), (IsOpen<Canvas_BossWarning>(), View.IsActive, BossIsHere()));
        Assert.True(WaitUntilOpen());
        Press(Key.C);
        Assert.False(BossIsHere());
        Assert.True(HeadlessHost.RunUntil(BossIsHere, 1));

        bool BossIsHere() => Vector2.Distance(Game.CurBoss!.Position, Hero.Position) < 10;
    }

    [Fact]
    public void A_card_shows_the_level_that_the_skill_would_reach()
    {
        var whip = Game.Skill.AttackSkills[0].Info;
        Game.Skill.LearnSkill(whip);
        Game.Skill.skill_tan.Add(new SkillLearnData(whip, 3));
        Game.Skill.AddPoint(1);
        Assert.True(WaitUntilOpen());

        var card = View.skillSlots.Items.Find(it => it.Info == whip)!;
        Assert.Equal(whip.GetLevelData(3).Desc_Localized, card.card.textDesc.Value);
        Assert.Equal([true, true, false, false, false], card.card.stars.normalStars.Select(static it => it.enable.ActiveSelf));
        Assert.Equal([false, false, true, false, false], card.card.stars.normalStars.Select(static it => it.current.ActiveSelf));
        Assert.False(card.objNew.ActiveSelf);
    }

    [Fact]
    public void Rerolls_cost_gems_from_the_second_on_and_an_ad_gives_one_per_battle()
    {
        Game.Skill.LearnSkill(Game.Skill.AttackSkills[0].Info); // the first choice of a battle can't be rerolled
        Game.Skill.AddPoint(1);
        Assert.True(WaitUntilOpen());
        var gems = Player.Currency.Get(100002);

        Tap(View.btnRefresh);
        Tap(View.btnRefresh); // ignored: the new cards aren't visible yet
        Assert.Equal((1, gems), (Game.Skill.RerollCount, Player.Currency.Get(100002)));
        HeadlessHost.RunFor(0.5f);
        Tap(View.btnRefresh);
        Assert.Equal((2, gems - Table.Const.skill_reroll_cost_2), (Game.Skill.RerollCount, Player.Currency.Get(100002)));
        Assert.Equal(Game.Skill.GetCurrentSelections(), View.skillSlots.Items.Select(static it => it.Info));

        HeadlessHost.RunFor(0.5f);
        Tap(View.btnAd);
        Assert.True(HeadlessHost.RunUntil(() => Game.Skill.AdCount == 1, 20)); // a video ad may play first
        Assert.False(View.btnAd.Object.Active);
    }

    [Fact]
    public void A_boss_raid_build_can_be_rerolled_only_when_all_its_skills_are_visible()
    {
        Battle.Start(new GameInitData { StageKey = 42401, CharacterKeys = [30001, 30002] });
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_BossRaidSelectSkill>, 2));
        var view = UiManager.Get<Canvas_BossRaidSelectSkill>();
        Press(Key.X); // ignored: the skills aren't visible yet
        HeadlessHost.RunFor(0.5f);
        foreach (var expected in (int[])[1, 2])
        {
            Press(Key.Z);
            Press(Key.Z);
            Tap(view.btn_reroll_free);
            Assert.Equal(expected, Game.Skill.GameMode_RerollCount);
            HeadlessHost.RunFor(0.6f);
        }
    }

    [Fact]
    public void Skill_boxes_open_in_order_and_can_be_closed_only_when_all_cards_are_visible()
    {
        Game.Skill.AddSkillBox(1);
        Game.Skill.AddSkillBox(3);
        var (box, result) = (UiManager.Get<Canvas_TreasureBox>(), UiManager.Get<Canvas_TreasureBoxResult>());

        foreach (var expected in (int[])[1, 3])
        {
            Assert.True(HeadlessHost.RunUntil(() => box.State == EUiState.Appeared, 1));
            HeadlessHost.RunFor(0.4f);
            var before = Game.Skill._skillLearnCount;
            Press(Key.Z);
            Press(Key.Z);
            Assert.Equal(before + expected, Game.Skill._skillLearnCount);
            Assert.True(HeadlessHost.RunUntil(() => result.State == EUiState.Appeared, 3));
            Press(Key.Z); // ignored: the cards have only just appeared
            HeadlessHost.RunFor(1);
            Assert.True(result.IsActive);
            var cards = result.slots.Where(static it => it.Object.Active).Select(static it => it.Object.Position.X).ToList();
            Assert.Equal(expected, cards.Count);
            Assert.Equal(cards.Order(), cards); // in the order of the icons that flew out of the chest
            Assert.Equal(Screen.Width / 2, cards.Average(), 1f);
            Press(Key.Z);
            Assert.False(result.IsActive);
        }
        HeadlessHost.RunFor(1);
        Assert.Equal((false, 1), (box.IsActive, Time.Scale));
    }
}
