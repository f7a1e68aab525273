/*
 * Checks the rules of a battle's state: levels, rewards, stage buffs, party health, hero
 * switching, combos and damage totals. Most tests act on the parts of the Game that a fresh
 * BattleStateFixture provides and step time by hand or through HeadlessHost. The combo and damage
 * tests use their own classes directly.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class BattleStateTests : IDisposable
{
    private readonly BattleStateFixture _battle = new();

    private HVT.Game Game => _battle.Game;

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void Level_ups_grant_skill_points_and_keep_the_remaining_experience()
    {
        var requiredExp = Table.Level.Values.Select(row => row.ingame_xp).ToArray();
        // Enough for two levels plus 5: the hero goes from level 1 to 3, keeps 5 and gets one
        // skill point per level.
        Assert.True(Game.Level.AddExp(requiredExp[0] + requiredExp[1] + 5));
        Assert.Equal((3, 5, 2), (Game.Level.Level, Game.Level.Exp, Game.Skill.Point));
        Assert.Equal(requiredExp[2], Game.Level.ExpToLevelUp);
        Assert.False(Game.Level.AddExp(1));
        // The upper level is exclusive, so 1 to 3 adds up the first two rows and 4 to 4 is
        // nothing.
        Assert.Equal((0, requiredExp[0] + requiredExp[1]), (Game.Level.CalcExpToLevelUp(4, 4), Game.Level.CalcExpToLevelUp(1, 3)));
    }

    [Fact]
    public void Pickups_are_converted_to_rewards()
    {
        var stage = Game.Stage;
        // This pickup becomes another item with the amount unchanged, while the next one is worth
        // nothing outside the battle.
        Assert.Equal([new ItemData(100001, 35)], stage.IngameItemToRealItem(250002, 35));
        Assert.Empty(stage.IngameItemToRealItem(250001, 9));
        // Only the total is fixed, as the three may be spread over several items.
        Assert.Equal(3, stage.IngameItemToRealItem(250008, 3).Sum(it => it.amount));
        Assert.All(stage.IngameItemToRealItem(250010, 2), it => Assert.Equal((EItemType.Equip, 1L, 2), (it.type, it.amount, Table.Equip[it.key].equip_rank)));
    }

    [Fact]
    public void A_lost_battle_still_pays_the_collected_gold()
    {
        Game.Stage.AddReward_Gold(20);
        Game.Stage.AddReward_Gold(15);
        Assert.Equal([new ItemData(100001, 35)], Game.Stage.GetRewards());
    }

    [Fact]
    public void Stage_buffs_apply_immediately_and_after_a_restart()
    {
        var all = Table.StageBuff.Values.First(row => row.type == EStageBuffType.mon_all_up);
        Game.ApplyStageBuff(all);
        // Amount holds the rate for health and param1 the rate for damage.
        Assert.Equal((all.amount.ToRate(), all.param1.ToRate()),
            (Game.GlobalStageStatus.GetValue(EGlobalStat.MonsterHpIncrement), Game.GlobalStageStatus.GetValue(EGlobalStat.MonsterDamageIncrement)));

        Game.StageBuff.RollStageBuffSelection(2);
        Game.StageBuff.ConfirmSelections();
        var granted = Game.StageBuff.GetStageBuffs();
        Assert.Equal(2, granted.Distinct().Count());
        // Game is read through the fixture, so the assertions below see the rebuilt state. The
        // granted buffs can only have come from the saved data.
        _battle.RecreateState();
        Assert.Equal(granted, Game.StageBuff.GetStageBuffs());
        Assert.True(Game.StageBuff.stageBuffReceived);
        Assert.NotEmpty(Game.GlobalStageStatus.Keys);
    }

    [Fact]
    public void Stage_buffs_without_effect_in_a_stage_are_not_offered_there()
    {
        Game.CurStage = Table.Stage[42206]; // a stage that starts with all skills learned
        // Asking for more buffs than exist draws everything on offer, so a missing type is
        // excluded and not just unlucky.
        Game.StageBuff.RollStageBuffSelection(int.MaxValue);
        var drawn = Game.StageBuff.GetStageBuffSelections().ConvertAll(static row => row.type);
        Assert.Contains(EStageBuffType.mon_hp_up, drawn);
        Assert.Empty(drawn.Intersect([EStageBuffType.char_xp_down, EStageBuffType.char_skill_buff_up, EStageBuffType.skill_weapon_up]));
    }

    [Fact]
    public void The_party_starts_at_full_health_and_the_inactive_hero_regenerates()
    {
        var (main, partner) = (Game.Character.PcCaches[0], Game.Character.PcCaches[1]);
        Assert.Equal((true, false, main.MaxHp, partner.MaxHp), (main.IsMain, partner.IsMain, main.Hp, partner.Hp));
        partner.Data.hp = 100;
        // Sets the frame time to 0.05 seconds, which makes 20 updates a second. The loop below
        // runs one update more than a regeneration tick needs; a tick of 5 seconds would take 101.
        HeadlessHost.RunFrames(1, 0.05f);
        var share = partner.Status.GetValue(EStat.RegenHp_sub);
        for (var left = Table.Const.player_regen_tick * 20 + 1; left > 0; left--)
            Game.Character.UpdateRegen();
        // The healed share of the maximum health is cut to a whole number, and only one tick may
        // have been paid.
        Assert.Equal(100 + (int)(share * partner.MaxHp), partner.Hp);
    }

    [Fact]
    public void Switching_heroes_has_a_cooldown()
    {
        // The cooldown already runs at the start of the battle, so even the first switch has to
        // wait.
        Assert.Equal(Table.Const.player_tag_cooltime, Game.Character.GetSwitchCooltimeLeft());
        HeadlessHost.RunFor(Table.Const.player_tag_cooltime + 0.1f);
        Assert.True(Game.Character.CheckSwitchCooltimePassed());
        Game.Character.SwitchPlayer(30002);
        Assert.Equal((30002, false), (Game.Character.GetMainCharacter()!.Data.chrKey, Game.Character.CheckSwitchCooltimePassed()));
    }

    [Fact]
    public void A_combo_lasts_as_long_as_hits_follow()
    {
        var counts = new List<int>();
        var combo = new ComboSystem();
        combo.ComboChanged += counts.Add;
        combo.AddCombo();
        // A pause of 2.5 seconds keeps the combo, and the next hit starts the time afresh. After
        // 2.6 seconds without a hit the count falls to 0, which is reported too.
        combo.UpdateTimer(2.5f);
        combo.AddCombo();
        combo.UpdateTimer(2.6f);
        Assert.Equal([1, 2, 0], counts);
    }

    [Fact]
    public void Damage_is_summed_by_skill()
    {
        // The recorder is static and may still hold damage from another test.
        DamageRecorder.Clear();
        DamageRecorder.RecordDamage(1, 5);
        DamageRecorder.RecordDamage(2, 0);
        DamageRecorder.RecordDamage(1, 2.5f);
        Assert.Equal((7.5, 0, 7.5), (DamageRecorder.GetValue(1), DamageRecorder.GetValue(2), DamageRecorder.GetTotalValue()));
    }
}
