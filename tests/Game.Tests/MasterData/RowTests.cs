namespace Emberwatch.Game.Tests.MasterData;

public class RowTests
{
    [Fact]
    public void Stages_parse_their_special_rules_and_bosses()
    {
        var stage = new StageInfo { special_rule = "no_xp,,nothing,no_revive", boss_mid_key2 = 5 };
        Assert.Equal([ESpecialRule.no_xp, ESpecialRule.no_revive], stage.GetSpecialRules());
        Assert.Equal(1, stage.GetMidBossCount());
        Assert.Equal([EBossType.MidBoss1, EBossType.FinalBoss, (EBossType)(-1)], new[] { "mid1", "final", "Final" }.Select(static it => new StageRewardInfo { boss_type = it }.BossType));
    }

    [Fact]
    public void Monster_skills_grow_with_their_level()
    {
        var skill = new MonsterSkillInfo { dmg_percent = 15000, level_dmg = 500, range = 300, level_range = 20, animation_name_override = "a,,c" };
        Assert.Equal((1.6f, 300), (MathF.Round(skill.GetDamageRate(3), 5), skill.GetRange(1)));
        Assert.Equal(("a", ""), (skill.ChangeAnimationNameIfOverride("cast", 0), skill.ChangeAnimationNameIfOverride("cast", 1)));
    }

    [Fact]
    public void Hero_skills_give_stats_or_have_an_instant_effect()
    {
        var buff = new SkillInfo { buff_type = EBuffType.max_hp, buff_basic = 1000, buff_upgrade = 500 }.GetBuffType(3);
        Assert.Equal((EStat.MaxHp, EModifierType.PercendAdd, 0.2f), (buff.stat, buff.modifierType, MathF.Round(buff.value, 5)));
        Assert.Throws<InvalidOperationException>(static () => new SkillInfo { buff_type = EBuffType.recover_hp }.GetBuffType(1));
        Assert.Equal([EInstantBuff.GetGold, EInstantBuff.RecoverHp, (EInstantBuff)(-1)],
            new[] { EBuffType.get_gold, EBuffType.recover_hp, EBuffType.max_hp }.Select(static it => new SkillInfo { buff_type = it }.GetInstantBuff()));
        var formula = new SkillFormulaInfo { skill1 = 1234 };
        Assert.Equal((true, false, 0), (formula.HasSkill(1234), formula.HasSkill(0), formula.GetOtherSkill(1234)));
    }

    [Fact]
    public void Equipment_grows_by_level_and_reinforcement()
    {
        var glove = new EquipInfo { dmg = 10, level_amount = 2, reinforce_amount = 5 };
        Assert.Equal([(EStat.Damage, 19f)], glove.GetNonZeroStats(3, 1).Select(static it => (it.stat, it.value)));
        Assert.Equal((19f, 0f), (glove.GetValue(EStat.Damage, 3, 1), glove.GetValue(EStat.MoveSpeed, 3, 1)));
        var traits = new EquipTraitInfo { trait3 = 87001, trait3_level = 4 }.GetTraitDatas();
        Assert.Equal([(87001, 4, 3)], traits.Select(static it => (it.traitKey, it.traitLevel, it.applyRank)));
    }
}
