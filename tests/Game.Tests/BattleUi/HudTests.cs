using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class HudTests : Screened
{
    private static Canvas_IngameMain Hud => UiManager.Get<Canvas_IngameMain>();

    [Fact]
    public void Counters_run_to_what_was_gathered()
    {
        Run.AddReward_Gold(1500);
        HeadlessHost.Frames(3);
        Assert.NotEqual("1,500", Hud.textGold.Value);
        HeadlessHost.Run(0.5f);
        Assert.Equal("1,500", Hud.textGold.Value);
    }

    [Fact]
    public void Where_Insight_is_gathered_gold_does_not_show()
    {
        Field.Start(new GameInitData { StageKey = 42301, CharacterKeys = [30001, 30002] });
        Run.AddReward_ResearchPoint(7);
        Run.AddReward_Gold(1500);
        HeadlessHost.Run(0.5f);
        Assert.Equal("7", Hud.textGold.Value);
    }

    [Fact]
    public void What_the_lamplighter_says_while_a_window_hides_him_is_read_afterwards()
    {
        IngameManager.Instance.Screens!.Say("ingame_guide_way", 4);
        HeadlessHost.Run(1);
        var bubble = Hud.Object.GetInChildren<UiGuide_Chr>()!.text;
        UiManager.Add<Canvas_Pause>();
        HeadlessHost.Run(10);
        Assert.Equal(0, Hud.Object.Get<UiGroup>()!.Alpha);
        UiManager.Pop<Canvas_Pause>();
        HeadlessHost.Run(2);
        Assert.Equal((1, 1), (Hud.Object.Get<UiGroup>()!.Alpha, bubble.Object.WorldScale.X));
        HeadlessHost.Run(2);
        Assert.Equal(0, bubble.Object.WorldScale.X);
    }

    [Fact]
    public void A_combo_grows_in_looks_and_blinks_no_faster_than_the_eye()
    {
        var looks = new Dictionary<int, string> { [1] = "none" };
        looks[Table.Const.combo_normal - 1] = "none";
        looks[Table.Const.combo_normal] = "normal";
        looks[Table.Const.combo_fire] = "fire";
        looks[Table.Const.combo_spark] = "spark";
        foreach (var (count, look) in looks)
        {
            HeadlessHost.Run(0.2f);
            Hud.combo.Combo_ComboChanged(count);
            Assert.Equal((look, count.ToString()), (Hud.combo.usm.CurrentStateName, Hud.combo.text[0].text));
        }
        HeadlessHost.Run(0.05f);
        Hud.combo.Combo_ComboChanged(1);
        Assert.Equal("spark", Hud.combo.usm.CurrentStateName);
    }

    [Fact]
    public void The_hero_walks_from_station_to_station()
    {
        var way = Hud.progressSlider;
        way.SetMidBossCount(1);
        Assert.Equal([true, false], way.midBossIcons.Select(static it => it.Active));
        var (start, mid, end) = (way.startPos.Position.X, way.midBossIcons[0].Position.X, way.finalBossIcon.Position.X);

        foreach (var (boss, rate, place) in new[] { (1, 0f, start), (1, 1f, mid), (9, 0f, mid), (9, 0.5f, (mid + end) / 2), (9, 2f, end) })
        {
            way.SetProgress(boss, rate);
            Assert.Equal(place, way.arrow.Position.X, 0.5f);
        }
        Assert.Equal(way._sliderMax, way.slider.FillAmount, 0.001f);
        way.SetMidBossCount(0);
        way.SetProgress(9, 0);
        Assert.Equal((start, way._sliderMin), (way.arrow.Position.X, way.slider.FillAmount));
    }

    [Fact]
    public void Experience_gives_way_to_the_health_of_a_boss()
    {
        var exp = UiManager.Get<Canvas_Exp>();
        Run.AddExp(Run.Level.ExpToLevelUp / 2 + 1);
        HeadlessHost.Run(1);
        Assert.Equal(Run.Level.ExpRate, exp.sliderExp.Value, 0.01f);

        Run.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, false) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: true).Forget();
        HeadlessHost.Run(0.5f);
        var bar = UiManager.Get<Canvas_BossHp>();
        Assert.Equal((false, true, true), (exp.IsActive, bar.IsActive, IsOpen<Canvas_BossWarning>()));
        Assert.Equal(Table.Monster[53112].Localized_Name, UiManager.Get<Canvas_BossWarning>().textName.Value);
        Run.CurBoss!.TakeDamage(Run.CurBoss.MaxHp / 2);
        Assert.Equal(Run.CurBoss.HpRate, bar.slider.Value, 0.01f);
    }

    [Theory]
    [InlineData(EGameSpeed.x1)]
    [InlineData(EGameSpeed.x2)]
    public void A_crowd_falls_two_seconds_after_its_boss_was_announced(EGameSpeed speed)
    {
        IngameManager.Instance.SetGameSpeed(speed);
        var one = Run.SpawnMonster(51101, 1);
        one.SetPosition(Hero.Position + new System.Numerics.Vector2(0, 20));
        var announced = Time.Now;
        Run.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, false) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: true).Forget();
        Assert.True(HeadlessHost.RunUntil(() => one.IsDead, 5));
        Assert.Equal(2, Time.Now - announced, 0.1f);
    }

    [Fact]
    public void The_friend_calls_only_while_he_can_take_over()
    {
        Field.Start(new GameInitData { StageKey = 41004, CharacterKeys = [30001, 30002] });
        var bubble = Hud.obj_tag.Get<Canvas_TagBubble>()!;
        foreach (var ending in (Action[])[static () => UiEvents.Raise(UiEvent.Ingame_PlayerSwitch), Hero.Dead])
        {
            HeadlessHost.Run(0.5f);
            bubble.ShowChatbubble("Swap! Now!", 3);
            HeadlessHost.Run(0.5f);
            Assert.True(bubble.text_chatBubble.Object.Active);
            ending();
            HeadlessHost.Run(0.3f);
            Assert.False(bubble.text_chatBubble.Object.Active);
        }
    }

    [Fact]
    public void The_friend_has_a_word_for_the_guardian_and_another_for_the_boss()
    {
        foreach (var isGuardian in (bool[])[true, false])
        {
            Assert.False(Remarks());
            Run.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, isGuardian) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: false).Forget();
            Assert.True(HeadlessHost.RunUntil(Remarks, 5));
            Run.LivingBoss!.Dead();
        }
        Assert.False(Remarks());

        static bool Remarks() => Canvas_TagBubble.IsConditionSatisfied(ETagBubbleCondition.boss, 0);
    }

    [Fact]
    public void The_friend_explains_herself_however_early_she_is_touched()
    {
        Field.Start(new GameInitData { StageKey = 41003, CharacterKeys = [30001, 30002] });
        var bubble = Hud.obj_tag.Get<Canvas_TagBubble>()!;
        Hud.OnClick_Tag();
        HeadlessHost.Run(2);
        Assert.Equal(LocalizationManager.GetLocalizedString("ingame_guide_tagmatch_unlocked"), bubble.text_chatBubble.Value);
        IngameManager.Instance.SetGameSpeed(EGameSpeed.x2);
        HeadlessHost.Run(3);
        Assert.Equal(1, bubble.text_chatBubble.Object.WorldScale.X);
        HeadlessHost.Run(1);
        Assert.NotEqual(1, bubble.text_chatBubble.Object.WorldScale.X);
    }

    [Fact]
    public void The_clock_of_a_night_goes_to_its_end()
    {
        Field.Start(new GameInitData { StageKey = 42501, CharacterKeys = [30001, 30002] });
        Run.EndTime = 3;
        HeadlessHost.Frames(40, 0.09f);
        HeadlessHost.Run(1);
        Assert.Equal((true, "00:03", "100.0%"), (Run.IsGameEnd, Hud.text_timer.Value, Hud.text_progress.Value));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whoever_has_done_a_quarter_of_the_damage_gets_a_quarter_of_the_bar(bool evolves)
    {
        var skill = Run.Skill.AttackSkills[0].Info;
        DamageRecorder.Clear();
        DamageRecorder.RecordDamage(skill.key_number, 150);
        if (evolves)
        {
            skill = Table.Skill.Values.First(info => info.IsUpgradeSkill && Table.SkillFormula[info.appear_formula].skill1 == skill.key_number);
            Run.Skill.RemoveFormulaSkill(skill);
            Run.Skill.LearnSkill(skill);
        }
        DamageRecorder.RecordDamage(skill.key_number, 100);
        DamageRecorder.RecordDamage(60001, 750);
        UiManager.Add<Canvas_Statistic>();
        HeadlessHost.Run(1);
        var line = UiManager.Get<Canvas_Statistic>().attackSlots[0];
        Assert.Equal(("250", "25.00%", 0.25f), (line.textDamage.Value, line.textRate.Value, line.slider.Value));
    }
}
