using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class HudTests : BattleUiTestBase
{
    private static Canvas_IngameMain Hud => UiManager.Get<Canvas_IngameMain>();

    [Fact]
    public void Counters_count_up_to_the_collected_amount()
    {
        Game.AddReward_Gold(1500);
        HeadlessHost.RunFrames(3);
        Assert.NotEqual("1,500", Hud.textGold.Value);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal("1,500", Hud.textGold.Value);
    }

    [Fact]
    public void A_research_stage_shows_research_points_instead_of_gold()
    {
        Battle.Start(new GameInitData { StageKey = 42301, CharacterKeys = [30001, 30002] });
        Game.AddReward_ResearchPoint(7);
        Game.AddReward_Gold(1500);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal("7", Hud.textGold.Value);
    }

    [Fact]
    public void A_boss_raid_shows_no_gold_because_it_pays_none()
    {
        Assert.True(Hud.textGold.Object.Active);
        Battle.Start(new GameInitData { StageKey = 42401, CharacterKeys = [30001, 30002] });
        Assert.False(Hud.textGold.Object.Active);
    }

    [Fact]
    public void A_guide_message_hidden_by_a_window_stays_until_it_could_be_read()
    {
        IngameManager.Instance.Ui!.ShowGuideMessage("ingame_guide_way", 4);
        HeadlessHost.RunFor(1);
        var bubble = Hud.Object.GetInChildren<UiGuide_Chr>()!.text;
        UiManager.Add<Canvas_Pause>();
        HeadlessHost.RunFor(10);
        Assert.Equal(0, Hud.Object.Get<UiGroup>()!.Alpha);
        UiManager.Pop<Canvas_Pause>();
        HeadlessHost.RunFor(2);
        Assert.Equal((1, 1), (Hud.Object.Get<UiGroup>()!.Alpha, bubble.Object.WorldScale.X));
        HeadlessHost.RunFor(2);
        Assert.Equal(0, bubble.Object.WorldScale.X);
    }

    [Fact]
    public void The_combo_display_changes_with_the_count_but_doesnt_flicker()
    {
        var expectedStates = new Dictionary<int, string> { [1] = "none" };
        expectedStates[Table.Const.combo_normal - 1] = "none";
        expectedStates[Table.Const.combo_normal] = "normal";
        expectedStates[Table.Const.combo_fire] = "fire";
        expectedStates[Table.Const.combo_spark] = "spark";
        foreach (var (count, state) in expectedStates)
        {
            HeadlessHost.RunFor(0.2f);
            Hud.combo.Combo_ComboChanged(count);
            Assert.Equal((state, count.ToString()), (Hud.combo.usm.CurrentStateName, Hud.combo.text[0].text));
        }
        HeadlessHost.RunFor(0.05f);
        Hud.combo.Combo_ComboChanged(1);
        Assert.Equal("spark", Hud.combo.usm.CurrentStateName);
    }

    [Fact]
    public void The_progress_bar_moves_from_boss_to_boss()
    {
        var progressBar = Hud.progressSlider;
        progressBar.SetMidBossCount(1);
        Assert.Equal([true, false], progressBar.midBossIcons.Select(static it => it.Active));
        var (start, mid, end) = (progressBar.startPos.Position.X, progressBar.midBossIcons[0].Position.X, progressBar.finalBossIcon.Position.X);

        foreach (var (boss, rate, place) in new[] { (1, 0f, start), (1, 1f, mid), (9, 0f, mid), (9, 0.5f, (mid + end) / 2), (9, 2f, end) })
        {
            progressBar.SetProgress(boss, rate);
            Assert.Equal(place, progressBar.arrow.Position.X, 0.5f);
        }
        Assert.Equal(progressBar._sliderMax, progressBar.slider.FillAmount, 0.001f);
        progressBar.SetMidBossCount(0);
        progressBar.SetProgress(9, 0);
        Assert.Equal((start, progressBar._sliderMin), (progressBar.arrow.Position.X, progressBar.slider.FillAmount));
    }

    [Fact]
    public void The_health_bar_of_a_boss_replaces_the_experience_bar()
    {
        var exp = UiManager.Get<Canvas_Exp>();
        Game.AddExp(Game.Level.ExpToLevelUp / 2 + 1);
        HeadlessHost.RunFor(1);
        Assert.Equal(Game.Level.ExpRate, exp.sliderExp.Value, 0.01f);

        Game.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, false) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: true).Forget();
        HeadlessHost.RunFor(0.5f);
        var bar = UiManager.Get<Canvas_BossHp>();
        Assert.Equal((false, true, true), (exp.IsActive, bar.IsActive, IsOpen<Canvas_BossWarning>()));
        Assert.Equal(Table.Monster[53112].Localized_Name, UiManager.Get<Canvas_BossWarning>().textName.Value);
        Game.CurBoss!.TakeDamage(Game.CurBoss.MaxHp / 2);
        Assert.Equal(Game.CurBoss.HpRate, bar.slider.Value, 0.01f);
    }

    [Theory]
    [InlineData(EGameSpeed.x1)]
    [InlineData(EGameSpeed.x2)]
    public void All_other_monsters_die_two_seconds_after_a_boss_is_announced(EGameSpeed speed)
    {
        IngameManager.Instance.SetGameSpeed(speed);
        var monster = Game.SpawnMonster(51101, 1);
        monster.SetPosition(Hero.Position + new System.Numerics.Vector2(0, 20));
        var announced = Time.Now;
        Game.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, false) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: true).Forget();
        Assert.True(HeadlessHost.RunUntil(() => monster.IsDead, 5));
        Assert.Equal(2, Time.Now - announced, 0.1f);
    }

    [Fact]
    public void The_partners_speech_bubble_closes_when_he_can_no_longer_take_over()
    {
        Battle.Start(new GameInitData { StageKey = 41004, CharacterKeys = [30001, 30002] });
        var bubble = Hud.obj_tag.Get<Canvas_TagBubble>()!;
        foreach (var ending in (Action[])[static () => UiEvents.Raise(UiEvent.Ingame_PlayerSwitch), Hero.Dead])
        {
            HeadlessHost.RunFor(0.5f);
            bubble.ShowChatbubble("Swap! Now!", 3);
            HeadlessHost.RunFor(0.5f);
            Assert.True(bubble.text_chatBubble.Object.Active);
            ending();
            HeadlessHost.RunFor(0.3f);
            Assert.False(bubble.text_chatBubble.Object.Active);
        }
    }

    [Fact]
    public void The_partner_comments_on_the_guardian_and_on_the_boss()
    {
        foreach (var isGuardian in (bool[])[true, false])
        {
            Assert.False(IsBossConditionSatisfied());
            Game.GenBoss(new BossMonsterGenData(53112, 1, EBossType.MidBoss1, isGuardian) { SpawnPosition = Hero.Position + new System.Numerics.Vector2(0, 6) }, showWarning: false).Forget();
            Assert.True(HeadlessHost.RunUntil(IsBossConditionSatisfied, 5));
            Game.LivingBoss!.Dead();
        }
        Assert.False(IsBossConditionSatisfied());

        static bool IsBossConditionSatisfied() => Canvas_TagBubble.IsConditionSatisfied(ETagBubbleCondition.boss, 0);
    }

    [Fact]
    public void Tapping_the_partner_too_early_explains_when_switching_is_possible()
    {
        Battle.Start(new GameInitData { StageKey = 41003, CharacterKeys = [30001, 30002] });
        var bubble = Hud.obj_tag.Get<Canvas_TagBubble>()!;
        Hud.OnClick_Tag();
        HeadlessHost.RunFor(2);
        Assert.Equal(LocalizationManager.GetLocalizedString("ingame_guide_tagmatch_unlocked"), bubble.text_chatBubble.Value);
        IngameManager.Instance.SetGameSpeed(EGameSpeed.x2);
        HeadlessHost.RunFor(3);
        Assert.Equal(1, bubble.text_chatBubble.Object.WorldScale.X);
        HeadlessHost.RunFor(1);
        Assert.NotEqual(1, bubble.text_chatBubble.Object.WorldScale.X);
    }

    [Fact]
    public void The_timer_of_a_survival_battle_runs_to_its_end()
    {
        Battle.Start(new GameInitData { StageKey = 42501, CharacterKeys = [30001, 30002] });
        Game.EndTime = 3;
        HeadlessHost.RunFrames(40, 0.09f);
        HeadlessHost.RunFor(1);
        Assert.Equal((true, "00:03", "100.0%"), (Game.IsGameEnd, Hud.text_timer.Value, Hud.text_progress.Value));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_damage_statistics_show_each_skills_fraction_of_the_total(bool evolves)
    {
        var skill = Game.Skill.AttackSkills[0].Info;
        DamageRecorder.Clear();
        DamageRecorder.RecordDamage(skill.key_number, 150);
        if (evolves)
        {
            skill = Table.Skill.Values.First(info => info.IsUpgradeSkill && Table.SkillFormula[info.appear_formula].skill1 == skill.key_number);
            Game.Skill.RemoveFormulaSkill(skill);
            Game.Skill.LearnSkill(skill);
        }
        DamageRecorder.RecordDamage(skill.key_number, 100);
        DamageRecorder.RecordDamage(60001, 750);
        UiManager.Add<Canvas_Statistic>();
        HeadlessHost.RunFor(1);
        var slot = UiManager.Get<Canvas_Statistic>().attackSlots[0];
        Assert.Equal(("250", "25.00%", 0.25f), (slot.textDamage.Value, slot.textRate.Value, slot.slider.Value));
    }
}
