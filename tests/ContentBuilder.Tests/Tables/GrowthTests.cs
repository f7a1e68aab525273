/*
 * Checks the tables behind the player's progress: constants, levels, heroes, talents, gear and
 * traits. Every test reads the static tables that the constructor has loaded and collects its
 * findings in an ErrorCollector of its own, so the tests don't depend on each other's order. Some
 * rules span tables: the number of level rows caps the levels of constants and gear, and
 * max_skill_level caps the weapon skill that gear traits can give. The order of rows matters in
 * several tables, because the tests compare neighboring rows or count along.
 */
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Constants, levels, heroes, talents and gear.</summary>
public class GrowthTests
{
    public GrowthTests() => GameContent.Load();

    [Fact]
    public void Constants_have_plausible_values()
    {
        using var errors = new ErrorCollector();
        var c = Table.Const;
        // Reflection covers public int fields that are added later, too. Fields with reroll_cost
        // in their name may be 0, and fields of other types are not covered.
        foreach (var field in typeof(ConstInfo).GetFields().Where(field => field.FieldType == typeof(int) && !field.Name.Contains("reroll_cost")))
            errors.Require((int)field.GetValue(c)! > 0, $"{field.Name} must be above 0");

        errors.Require(c.game_speed_x1 == 100, "game_speed_x1 must be 100");
        errors.Require(c.max_skill_level <= 5, "max_skill_level must be at most 5");
        // The row count can stand for the highest level because the level test requires rows that
        // are numbered from 1 without gaps.
        errors.Require(Math.Max(c.max_ingame_character_level, c.max_outgame_user_level) <= Table.Level.Count, "a maximum level exceeds the level table");
        errors.Require(c.stage_box_range_min < c.stage_box_range_max
            && c.combo_normal < c.combo_fire
            && c.combo_fire < c.combo_spark
            && c.patrol_min_second < c.patrol_max_second,
            "a minimum is not below its maximum");
        errors.Require(Table.Equip[c.initial_weapon].equip_type == EEquipType.weapon, "initial_weapon is not a weapon");
    }

    [Fact]
    public void Every_level_has_its_own_row_with_costs_and_yields()
    {
        using var errors = new ErrorCollector();
        var number = 0;
        foreach (var row in Table.Level.Values)
        {
            // Counts along with the table order, so a missing, repeated or swapped row fails, and
            // the message names the expected level.
            number++;
            errors.Require(row.ingame_level == number && row.outgame_level == number && row.equip_level == number && row.character_level == number, $"level {number}: the level columns differ");
            errors.Require(((int[])[
                    row.ingame_xp, row.outgame_xp, row.equip_scroll, row.equip_gold, row.character_gold, row.character_point,
                    row.patrol_gold, row.patrol_scroll, row.patrol_xp]).All(cost => cost > 0),
                $"level {number}: a cost or reward is 0");
        }
    }

    [Fact]
    public void Every_hero_can_be_unlocked_and_upgraded_and_has_his_own_skills()
    {
        using var errors = new ErrorCollector();
        // Take(2) goes by the order of the table, so the unlocked heroes must come first.
        errors.Require(Table.Character.Count == 6 && Table.Character.Values.Take(2).All(hero => hero.unlock), "there must be six heroes, the first two unlocked from the start");
        errors.Require(Table.Character[Table.CharacterProfile.Values.First().get_key].unlock, "the first profile picture must belong to a hero who is unlocked from the start");
        foreach (var hero in Table.Character.Values)
        {
            var rowName = $"character {hero.key_number}";
            errors.Require(hero.rank_cost.Length >= 5 && hero.rank_cost.All(cost => cost > 0), $"{rowName}: rank_cost needs five prices");
            // A missing currency gives null here, which is unequal to the expected type and so
            // becomes an error instead of an exception.
            errors.Require(Table.Currency.GetValueOrDefault(hero.piece_currency)?.sub_type == ECurrencySubType.character, $"{rowName}: piece_currency is not a hero token");
            errors.Require(Table.CharacterProfile.Values.Any(profile => profile.get_key == hero.key_number), $"{rowName}: no profile picture");

            var steps = Table.CharacterUpgrade.Values.Where(step => step.character_key == hero.key_number).ToList();
            foreach (var rank in (int[])[1, 3, 5])
                errors.Require(steps.Exists(step => step.rank == rank && step.ability == EUpgradeAbility.skill_unlock), $"{rowName}: rank {rank} unlocks no skill");
            // Rank steps have level 0 and level steps have rank 0, so this triple identifies a
            // step within one hero.
            errors.Require(steps.Select(step => (step.category, step.level, step.rank)).Distinct().Count() == steps.Count, $"{rowName}: two upgrades have the same level or rank");
        }

        foreach (var step in Table.CharacterUpgrade.Values)
        {
            var rowName = $"character_upgrade {step.key_number}";
            errors.Require(step.category == "rank" ? step is { level: 0, rank: > 0 } : step is { category: "level", level: > 0, rank: 0 }, $"{rowName}: level and rank don't match the category");
            // Comparing the two conditions with == requires both or neither: type "unlock_skill"
            // without the matching ability fails, and so does the reverse.
            errors.Require((step.ability == EUpgradeAbility.skill_unlock) == (step.type == "unlock_skill") && step.amount > 0, $"{rowName}: type and ability don't match, or the amount is 0");
            // For skill unlocks, amount holds the key of a skill instead of a quantity.
            if (step.ability == EUpgradeAbility.skill_unlock)
                errors.Require(Table.Skill[step.amount].acquire_type == ESkillAcquireType.character, $"{rowName}: {step.amount} is not a hero skill");
        }
    }

    [Fact]
    public void Talents_can_be_learned_one_after_the_other()
    {
        using var errors = new ErrorCollector();
        var talents = Table.Talent.Values.ToList();
        // SkipWhile drops the leading basic talents, and the rest must be epic. Basic, epic, basic
        // fails at the third row.
        errors.Require(talents.SkipWhile(talent => talent.talent_type == ETalentType.Basic).All(talent => talent.talent_type == ETalentType.Epic), "basic talents must come before epic ones");
        foreach (var kind in talents.GroupBy(talent => talent.talent_type))
        {
            errors.Require(kind.Select(talent => talent.order).IsConsecutiveFromOne(), $"{kind.Key} talents: order has gaps");
            // Groups keep the table order, so this compares neighboring rows of one type. Equal
            // levels are allowed because several talents share a level.
            errors.Require(kind.Zip(kind.Skip(1)).All(pair => pair.First.talent_level <= pair.Second.talent_level), $"{kind.Key} talents: the levels are not in ascending order");
        }

        // Levels are counted across both types, so a level that has only an epic talent fails for
        // lack of basic ones.
        foreach (var level in talents.GroupBy(talent => talent.talent_level))
            errors.Require(level.Count(talent => talent.talent_type == ETalentType.Basic) >= 4
                && level.Count(talent => talent.talent_type == ETalentType.Epic) <= 1,
                $"talent level {level.Key}: needs at least four basic talents and at most one epic one");

        foreach (var talent in talents)
        {
            errors.Require(talent.currency_amount > 0 && (talent.talent_type == ETalentType.Epic || talent.currency_key == 100001), $"talent {talent.key_number}: no cost, or a basic talent that doesn't cost gold");
            // A talent works either through a trait or through an ability amount. The trait key
            // must be set exactly when the ability type is trait.
            errors.Require((talent.ability_type == EAbilityType.trait) == (talent.trait > 0) && (talent.trait > 0 || talent.ability_amount > 0), $"talent {talent.key_number}: no effect");
        }
    }

    [Fact]
    public void Every_gear_family_has_five_ranks_with_rising_levels()
    {
        using var errors = new ErrorCollector();
        // Reinforcing raises the level limit: level_max 20 with 3 reinforcements of 10 levels each
        // gives 50.
        static int GetMaxLevel(EquipInfo piece) => piece.level_max + piece.reinforce_max * piece.reinforce_level_amount;
        foreach (var family in Table.Equip.Values.GroupBy(piece => piece.equip_group))
        {
            var pieces = family.OrderBy(piece => piece.equip_rank).ToList();
            // The comparison of neighbors below relies on one piece per rank, so an incomplete
            // family is reported once and then skipped.
            if (!errors.Require(pieces.Select(piece => piece.equip_rank).SequenceEqual([1, 2, 3, 4, 5]), $"equipment family {family.Key}: needs exactly one item of each rank"))
                continue;
            // The higher rank must reach the limit of the fully reinforced lower rank without any
            // reinforcement of its own. If the lower piece ends at 50, the next level_max must be
            // at least 50.
            foreach (var (low, high) in pieces.Zip(pieces.Skip(1)))
                errors.Require(high.level_max >= GetMaxLevel(low), $"equipment family {family.Key}: rank {high.equip_rank} has a lower maximum level than the rank below");
            errors.Require(pieces.Max(GetMaxLevel) <= Table.Level.Count, $"equipment family {family.Key}: the maximum level exceeds the level table");
        }

        foreach (var piece in Table.Equip.Values)
        {
            // The comparisons bind tighter than !=, so this is an exclusive or: a piece with both
            // health and damage fails, and so does one with neither.
            errors.Require(piece.hp > 0 != piece.dmg > 0 && piece.level_amount > 0 && piece.level_max > 0, $"equip {piece.key_number}: must have levels, and give either health or damage");
            errors.Require(piece.equip_rank > 3 || piece.reinforce_max == 0, $"equip {piece.key_number}: ranks 1 to 3 cannot be reinforced");
        }

        foreach (var row in Table.EquipTrait.Values)
        {
            foreach (var (key, level) in row.GetSlots())
            {
                // Skips the slot after reporting it, because its key could not be looked up in the
                // trait table.
                if (!errors.Require(key > 0 && level > 0, $"equip_trait {row.key_number}: an empty slot"))
                    continue;
                var trait = Table.Trait[key];
                // Slot level 1 gives the base amount alone. With amount 1, 1 more per level and
                // level 3, the result is 1 + 2 * 1 = 3, which must stay below max_skill_level, not
                // just reach it.
                errors.Require(trait.trait_type != "weapon_skill_free"
                    || trait.trait_amount + (level - 1) * trait.trait_amount_level < Table.Const.max_skill_level,
                    $"equip_trait {row.key_number}: the weapon skill exceeds the maximum skill level");
            }
        }
    }

    [Fact]
    public void Every_trait_changes_a_stat_or_a_rule()
    {
        using var errors = new ErrorCollector();
        // An unknown trait_type shows up as an exception from GetStatModifyData. Record.Exception
        // turns it into a value, so the loop goes on to the next trait.
        foreach (var trait in Table.Trait.Values)
            errors.Require(trait.trait_amount > 0 && Record.Exception(() => trait.GetStatModifyData(1)) == null, $"trait {trait.key_number}: unknown trait_type '{trait.trait_type}' or no amount");
    }
}
