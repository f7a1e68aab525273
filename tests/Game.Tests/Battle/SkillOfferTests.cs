/*
 * Tests which skill cards a player is offered and what taking them does. Skill points open offers,
 * AcceptSelection spends a point on a card, and skill boxes and full builds hand out skills
 * without one. The tests drive IngameSkill directly through BattleStateFixture and often prepare a
 * build with Learn, which bypasses offers and points. Order matters: AddPoint rolls an offer from
 * the skills known at that time, so a build has to be ready before it.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class SkillOfferTests : IDisposable
{
    // Thunder is the first hero's own variant of a common skill.
    private const int Whip = 61001, Gloves = 62003, Wildfire = 64001, Thunder = 60101;

    private readonly BattleStateFixture _battle = new();

    private IngameSkill Skill => _battle.Skill;

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void A_battle_starts_with_the_weapon_and_without_an_offer()
    {
        Assert.Equal([(Whip, 1)], Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)));
        Assert.Equal((0, 0), (Skill.Point, Skill.GetCurrentSelections().Count));
    }

    [Fact]
    public void The_first_offers_contain_attack_skills_only()
    {
        // Taking a card in each round uses up the offers that are limited to attack skills.
        for (var taken = 0; taken < Table.Const.skill_only_weapon_count; taken++)
        {
            Skill.AddPoint(1);
            Assert.All(Skill.GetCurrentSelections(), info => Assert.Equal(ESkillCategory.attack, info.skill_type));
            Skill.AcceptSelection(Skill.GetCurrentSelections()[0]);
        }
        var kinds = new HashSet<ESkillCategory>();
        // One roll may lack a buff by chance, so the kinds of 30 rolls are pooled.
        for (var rolls = 0; rolls < 30; rolls++)
        {
            Skill.RollSelection();
            kinds.UnionWith(Skill.GetCurrentSelections().Select(info => info.skill_type));
        }
        Assert.Contains(ESkillCategory.buff, kinds);
    }

    [Fact]
    public void Two_skill_points_give_two_offers_in_a_row()
    {
        Skill.AddPoint(2);
        var first = Skill.GetCurrentSelections();
        Assert.Equal(3, first.Distinct().Count());
        Skill.AddPoint(1);
        // Another point must not reroll the cards already on the table, or a level-up would change
        // an open choice.
        Assert.Equal(first, Skill.GetCurrentSelections());
        Skill.AcceptSelection(first[0]);
        // Of 2 + 1 points one is spent, and the next offer of 3 cards is there at once.
        Assert.Equal((2, 3), (Skill.Point, Skill.GetCurrentSelections().Count));
    }

    [Fact]
    public void A_card_cant_be_taken_without_a_skill_point()
    {
        Skill.AddPoint(1);
        var card = Skill.GetCurrentSelections()[0];
        Skill.AcceptSelection(card);
        Skill.AcceptSelection(card);
        // The second attempt neither takes the points to -1 nor learns the card again.
        Assert.Equal((0, 1), (Skill.Point, Skill._skillLearnCount));
    }

    [Fact]
    public void Offered_cards_that_no_longer_exist_are_replaced_after_loading()
    {
        Skill.AddPoint(1);
        // Rewrites the saved cards to a key without a skill, as if the tables had changed since
        // the save. The unspent point is still there, so a full offer has to be rolled again.
        IngamePlayer.DbContext!.skill.skillSelections.ForEach(static card => card.skillKey = 7);
        RunValidator.RemoveInvalidData(IngamePlayer.DbContext);
        _battle.RecreateState();
        Assert.Equal(3, Skill.GetCurrentSelections().Count);
    }

    [Fact]
    public void With_six_attack_skills_only_their_upgrades_are_offered()
    {
        // Together with the weapon from the start this makes six attack skills, each at level 1,
        // so their cards are for level 2.
        foreach (var key in (int[])[Thunder, 60002, 60003, 60004, 60005])
            _battle.Learn(key);
        var attacks = Skill.CalcPossibleSelections().Where(card => card.skillInfo.skill_type == ESkillCategory.attack).ToList();
        Assert.Equal(6, attacks.Count);
        Assert.All(attacks, card => Assert.Equal(2, card.level));
        // Four more levels bring it to 5, its maximum, and its card disappears.
        _battle.Learn(Thunder, 4);
        Assert.DoesNotContain(Skill.CalcPossibleSelections(), card => card.skillInfo.key_number == Thunder);
    }

    [Fact]
    public void An_evolved_skill_replaces_its_first_ingredient()
    {
        // The weapon starts at level 1, so this takes it to its maximum of 5. That alone isn't
        // enough for the evolution, which also needs the gloves.
        _battle.Learn(Whip, 4);
        Assert.False(Skill.CanEnchantSkill(Wildfire));
        _battle.Learn(Gloves);
        Skill.AddPoint(1);
        Assert.Contains(BattleStateFixture.GetSkillInfo(Wildfire), Skill.GetCurrentSelections());

        var removed = new List<int>();
        Skill.OnRemoveSkill += it => removed.Add(it.Info.key_number);
        Skill.AcceptSelection(BattleStateFixture.GetSkillInfo(Wildfire));
        // Only the weapon is used up; the gloves stay in the build. Afterwards neither the weapon
        // nor its evolution may be offered again.
        Assert.Equal([Whip], removed);
        Assert.Equal([Gloves, Wildfire], Skill.AllSkills.Select(it => it.Info.key_number));
        Assert.DoesNotContain(Skill.CalcPossibleSelections(), card => card.skillInfo.key_number is Whip or Wildfire);
    }

    [Fact]
    public void When_all_skills_are_learned_instant_rewards_are_offered()
    {
        LearnEverything();
        Skill.AddPoint(1);
        Assert.Equal([63001, 63002], Skill.GetCurrentSelections().Select(info => info.key_number));
        Skill.AcceptSelection(BattleStateFixture.GetSkillInfo(63002));
        // An instant reward takes effect without becoming a learned skill, so it can be offered
        // again.
        Assert.DoesNotContain(Skill.AllSkills, it => it.Info.key_number == 63002);

        Skill.AddSkillBox(3);
        // A box still yields its 3 entries when there is nothing left to learn.
        Assert.Equal(3, Skill.OpenSkillBox().Count);
    }

    [Fact]
    public void A_skill_box_replaces_offered_cards_that_can_no_longer_be_learned()
    {
        _battle.Learn(Whip, 4);
        _battle.Learn(Gloves);
        Skill.AddPoint(1);
        Skill.AddSkillBox(1);
        // Confirms that the card lies in the open offer before the box takes it away.
        Assert.Contains(BattleStateFixture.GetSkillInfo(Wildfire), Skill.GetCurrentSelections());
        Assert.Equal(Wildfire, Skill.OpenSkillBox().Single().skillInfo.key_number);
        // The box costs no skill point, and the offer is filled up to 3 cards again instead of
        // keeping a gap.
        Assert.Equal((1, 3), (Skill.Point, Skill.GetCurrentSelections().Count));
        Assert.DoesNotContain(BattleStateFixture.GetSkillInfo(Wildfire), Skill.GetCurrentSelections());
    }

    [Fact]
    public void A_skill_box_prefers_known_skills()
    {
        Skill.AddSkillBox(5);
        // Each draw builds on the one before, so the known weapon climbs from 2 to 5. Being full
        // then, it can't be the fifth draw, which is left out of the comparison.
        Assert.Equal([(Whip, 2), (Whip, 3), (Whip, 4), (Whip, 5)], Skill.OpenSkillBox().Take(4).Select(it => (it.skillInfo.key_number, it.level)));
        Assert.False(Skill.HasSkillBoxKey);
    }

    [Fact]
    public void Rerolls_cost_gems_and_a_failed_one_changes_nothing()
    {
        Skill.AddPoint(1);
        Assert.True(HeadlessHost.RunUntilCompleted(Skill.RerollSelection())); // the first is free
        var offer = Skill.GetCurrentSelections();
        // Empties the balance, so that the second reroll, the first to cost something, can't be
        // paid.
        Player.Currency.TryConsume(100002, Player.Currency.Get(100002));
        Assert.False(HeadlessHost.RunUntilCompleted(Skill.RerollSelection()));
        Assert.Equal(1, Skill.RerollCount);
        Assert.Equal(offer, Skill.GetCurrentSelections());
        var prices = Table.Const;
        // The argument is the number of rerolls already made: 0 is free, 1 asks for the price of
        // the second and 9 for that of the tenth. From there on the price stays the same.
        Assert.Equal((0, prices.skill_reroll_cost_2, prices.skill_reroll_cost_10, prices.skill_reroll_cost_10), (IngameSkill.GetRerollCost(0), IngameSkill.GetRerollCost(1), IngameSkill.GetRerollCost(9), IngameSkill.GetRerollCost(100)));
    }

    [Fact]
    public void A_forced_card_comes_first()
    {
        Skill.skill_tan.Add(new SkillLearnData(BattleStateFixture.GetSkillInfo(Gloves), 1));
        // The entry has to be added before the point, since the point is what rolls the offer.
        Skill.AddPoint(1);
        var offer = Skill.GetCurrentSelections();
        // Three different cards also mean that the forced one isn't drawn a second time.
        Assert.Equal((Gloves, 3), (offer[0].key_number, offer.Distinct().Count()));
    }

    [Fact]
    public void A_forced_card_that_can_no_longer_be_learned_is_not_offered()
    {
        var weapon = Skill.AttackSkills[0].Info;
        Skill.skill_tan.Add(new SkillLearnData(weapon, 2));
        // Raises the weapon to its maximum after it was forced, so the entry is out of date when
        // the offer is rolled. Its place goes to another card.
        while (!Skill.GetSkillOrNull(weapon)!.IsMaxLevel)
            Skill.LearnSkill(weapon);
        Skill.AddPoint(1);
        Assert.DoesNotContain(weapon, Skill.GetCurrentSelections());
        Assert.Equal(3, Skill.GetCurrentSelections().Count);
    }

    [Fact]
    public void A_full_build_replaces_all_skills_once()
    {
        _battle.Learn(Thunder);
        Skill.GameMode_RollSelection();
        var build = Skill.GameMode_GetCurrentSelections();
        Assert.Equal(12, build.Count);
        Skill.GameMode_AcceptSelection();
        Skill.GameMode_AcceptSelection(); // a second tap does nothing
        // Order and levels match the build exactly, so the skills learned before are gone unless
        // the build holds them itself.
        Assert.Equal(build.Select(it => (it.skillInfo.key_number, it.level)), Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)));
    }

    private void LearnEverything()
    {
        // The possible cards are worked out anew after each step, because learning raises levels
        // and can make evolutions available. Skills at their maximum drop out, which is what ends
        // the loop.
        for (var cards = Skill.CalcPossibleSelections(); cards.Count > 0; cards = Skill.CalcPossibleSelections())
        {
            var card = cards[0];
            Skill.LearnSkill(card.skillInfo);
            // LearnSkill only adds the skill; the ingredients of an evolution are removed by this
            // call, which therefore comes after it.
            Skill.RemoveFormulaSkill(card.skillInfo);
        }
    }
}
