/*
 * Checks the tables for what surrounds the stages: calendars, unlocks, missions, boss raids,
 * challenges, expeditions and sounds. The tests share only the static tables loaded by the
 * constructor, and each one collects its errors separately. Many rules concern sequences, such as
 * days, orders, points or dates, so the order of rows in the tables is often part of what is
 * tested. Reward lists are handed to TableHelpers.CheckRewards, partly limited to currencies, and
 * the tests here add the rules that concern the rows themselves.
 */
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Missions, calendars, challenges, expeditions and sounds.</summary>
public class LobbyTests
{
    public LobbyTests() => GameContent.Load();

    [Fact]
    public void Calendars_growth_pass_and_unlocks_have_no_gaps()
    {
        using var errors = new ErrorCollector();
        // SequenceEqual also fails if the days are complete but in another order within the table.
        foreach (var calendar in Table.Attend.Values.GroupBy(day => day.type))
            errors.Require(calendar.Select(day => day.day).SequenceEqual([1, 2, 3, 4, 5, 6, 7]), $"event_attend {calendar.Key}: needs the days 1 to 7");
        foreach (var day in Table.Attend.Values)
            TableHelpers.CheckRewards(errors, $"event_attend {day.key_number}", day.rewards);

        // Keys without gaps and the right count together mean that the rows run from level 1
        // exactly to the maximum level.
        errors.Require(Table.EventGrowth.Keys.IsConsecutiveFromOne() && Table.EventGrowth.Count == Table.Const.max_outgame_user_level, "event_growth: needs one row per player level");
        foreach (var row in Table.EventGrowth.Values)
            TableHelpers.CheckRewards(errors, $"event_growth {row.level}", [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2], onlyCurrencies: true);

        // Sorted first, so the order of rows doesn't matter here. A duplicate fails as well as a
        // gap, because the whole list must equal 1 to 14.
        errors.Require(Table.Unlock.Values.Select(row => (int)row.content).Order().SequenceEqual(Enumerable.Range(1, 14)), "unlock: needs one row for each content from 1 to 14");
        foreach (var row in Table.Unlock.Values)
            errors.Require(row.condition_value is >= 2 and <= 12, $"unlock {row.content}: level {row.condition_value} is not from 2 to 12");

        // Neighboring rows may share a stage, since one stage can have several rewards, but the
        // stage key must not fall.
        errors.Require(Table.StageReward.Values.Select(row => row.order).IsConsecutiveFromOne()
            && Table.StageReward.Values.Zip(Table.StageReward.Values.Skip(1)).All(pair => pair.First.stage_key <= pair.Second.stage_key),
            "stage_reward: order has gaps, or the stages are not ascending");
        foreach (var row in Table.StageReward.Values)
            TableHelpers.CheckRewards(errors, $"stage_reward {row.key_number}", row.reward, onlyCurrencies: true);

        foreach (var buff in Table.StageBuff.Values)
            errors.Require(buff.amount != 0 && buff.daily_gacha > 0, $"stage_buff {buff.key_number}: no effect, or a probability of 0");
        // Only looping bubbles need a cool_time, and it must be longer than the duration: 5
        // against 3 passes, 3 against 3 does not.
        foreach (var bubble in Table.TagBubble.Values)
            errors.Require(bubble.text.Length > 0 && bubble.duration > 0 && (!bubble.loop || bubble.cool_time > bubble.duration), $"tag_bubble {bubble.key_number}: no text, or no pause between two bubbles");
    }

    [Fact]
    public void Missions_give_enough_points_for_their_last_reward()
    {
        using var errors = new ErrorCollector();
        foreach (var (place, pointsKey, chestType) in (ReadOnlySpan<(EMissionPlace, int, EQuestConditionGenerateType)>)[
            (EMissionPlace.daily, 100014, EQuestConditionGenerateType.mission_point_daily), (EMissionPlace.weekly, 100015, EQuestConditionGenerateType.mission_point_weekly)])
        {
            var missions = Table.Mission.Values.Where(mission => mission.mission_place == place).ToList();
            // Missions with a parent are the chests, those without one are the tasks that give the
            // points.
            var boxes = missions.Where(mission => mission.parent > 0).ToList();
            var tasks = missions.Where(mission => mission.parent == 0).ToList();
            errors.Require(missions.Count <= 31, $"{place} missions: a save can only hold 31");
            // For chests, param1 is the number of points needed, so equal or falling values would
            // break the order of the chests.
            errors.Require(boxes.Count == 5 && boxes.TrueForAll(box => box.mission_type == chestType) && boxes.ConvertAll(box => box.param1).IsStrictlyIncreasing(), $"{place} missions: needs five chests that require more and more points");

            var sum = 0;
            foreach (var task in tasks)
            {
                var first = Table.Item[task.rewards[0]];
                // The range relies on the order of the enum: a new type of task condition must lie
                // between login and watch_ad to pass. Only the first reward is examined for
                // points.
                errors.Require(first.item_key_number == pointsKey
                    && task.mission_type is >= EQuestConditionGenerateType.login and <= EQuestConditionGenerateType.watch_ad,
                    $"mission {task.key_number}: the first reward must be mission points");
                // Purchases still have to give points, but they don't count towards the sum. Tasks
                // with 20, 20 and 30 points, the last one for a purchase, add up to 40, which must
                // be enough for the most expensive chest.
                if (task.mission_type != EQuestConditionGenerateType.buy_iap)
                    sum += first.item_amount;
            }

            errors.Require(sum >= boxes.Max(box => box.param1), $"{place} missions: without purchases, there are too few points for the last chest");
            foreach (var mission in missions)
                TableHelpers.CheckRewards(errors, $"mission {mission.key_number}", mission.rewards, onlyCurrencies: true);
        }

        var guide = Table.Mission.Values.Where(mission => mission.mission_place == EMissionPlace.guide).ToList();
        errors.Require(guide.Select(mission => mission.sequence).IsConsecutiveFromOne(), "guide missions: the sequence has gaps");
        foreach (var mission in guide)
        {
            TableHelpers.CheckRewards(errors, $"mission {mission.key_number}", mission.rewards);
            // The comparison relies on the order of the enum, in which the achievements must start
            // at achieve_main_stage.
            errors.Require(mission.rewards.Length == 1
                && mission.mission_type >= EQuestConditionGenerateType.achieve_main_stage,
                $"mission {mission.key_number}: a guide mission needs exactly one reward, and an achievement as its condition");
        }
    }

    [Fact]
    public void Boss_raid_seasons_have_no_gaps_and_reward_every_league()
    {
        using var errors = new ErrorCollector();
        var seasons = Table.BossSeason.Values.ToList();
        // Compares neighbors in table order. The end must equal the next start exactly, so both
        // gaps and overlaps fail.
        foreach (var (before, after) in seasons.Zip(seasons.Skip(1)))
            errors.Require(before.end_date == after.start_date, $"boss_season {after.key_number}: doesn't start when the previous season ends");
        // The end is compared with the current time, so this can start to fail without any change
        // to the tables, as soon as the last season ends within a year.
        errors.Require(seasons[0].start_date < new DateTime(2026, 1, 1) && seasons[^1].end_date > DateTime.UtcNow.AddYears(1), "boss_season: the seasons must start before 2026 and cover the next twelve months");
        errors.Require(seasons.DistinctBy(season => season.season_id).Count() == seasons.Count, "boss_season: duplicate season_id");
        foreach (var season in seasons)
        {
            // The league that a season starts with by default must exist in that season's own
            // league group.
            errors.Require(season.start_date < season.end_date
                && season.group_up > season.group_down
                && Table.BossRankGroup[season.group_id].Exists(league => league.grade_id == season.group_default),
                $"boss_season {season.key_number}: invalid dates or leagues");
            foreach (var key in (int[])[season.boss_key, season.boss_key_lv6])
            {
                var boss = Table.Monster[key];
                // A boss whose skill group has no row counts as not summoning anything, since
                // TryGetValue ends the condition there.
                var summonsMonsters = Table.MonsterSkillGroup.TryGetValue(boss.skill_group, out var skills)
                    && skills.GetSlots().Any(slot => Table.MonsterSkill[slot.Key].monster_skill_type
                        is EMonsterSkillType.summon_monsters or EMonsterSkillType.summon_monster_once or EMonsterSkillType.summon_traps);
                errors.Require(boss.type == EMonsterType.Boss && !summonsMonsters, $"boss_season {season.key_number}: {key} must be a boss that doesn't summon monsters");
            }
        }

        foreach (var leagues in Table.BossRankGroup.Values)
            errors.Require(leagues.Select(league => league.order).IsConsecutiveFromOne(), $"boss_rank_group {leagues[0].id}: order has gaps");
        // Gathers the leagues of all groups. Each reward table must cover exactly this set, so a
        // new league needs rows in every one of them.
        var grades = Table.BossRankGroup.Values.SelectMany(leagues => leagues).Select(league => league.grade_id).ToHashSet();
        foreach (var rewards in Table.BossRankReward.Values)
        {
            errors.Require(grades.SetEquals(rewards.Select(row => row.grade_id)) && rewards.TrueForAll(row => row.item.Length > 0), $"boss_rank_reward {rewards[0].key_number}: a league has no rewards");
            foreach (var league in rewards.GroupBy(row => row.grade_id))
            {
                var places = league.Select(row => row.rank_from).ToList();
                // The last row catches all remaining places with a rank_from of 0, so it is left
                // out of the comparison. 1, 2, 4, 0 passes, while a single row with 0 fails
                // because the first value must be above 0.
                errors.Require(places[..^1].IsStrictlyIncreasing() && places[0] > 0 && places[^1] == 0, $"boss_rank_reward {rewards[0].key_number} {league.Key}: rank_from must increase, and be 0 in the last row");
            }
        }

        foreach (var steps in Table.BossPlayReward.Values)
        {
            // Strictly increasing means that two steps with the same play_time fail as well.
            errors.Require(steps.Count >= 3 && steps.ConvertAll(step => step.play_time).IsStrictlyIncreasing(), $"boss_play_reward {steps[0].key_number}: needs at least three rows with increasing play_time");
            foreach (var step in steps)
                TableHelpers.CheckRewards(errors, $"boss_play_reward {step.key_number}", step.reward_key);
        }
    }

    [Fact]
    public void Challenges_and_expeditions_have_costs_and_rewards()
    {
        using var errors = new ErrorCollector();
        // Ties each ticket currency to the screen it opens: one row must have both values, not two
        // rows with one each.
        foreach (var (entry, function) in (ReadOnlySpan<(int, string)>)[(100031, "openui_challenge_bossRaid"), (100032, "openui_challenge_survival")])
            errors.Require(Table.Challenge.Values.Any(row => row.entry_key == entry && row.function == function), $"challenge: no row opens {function}");
        // With a start_date of 0, the end is not checked.
        foreach (var row in Table.Challenge.Values)
            errors.Require(row.start_date == 0 || row.end_date > row.start_date, $"challenge {row.key_number}: end_date must be after start_date");

        errors.Require(Table.Camp_Expedition.Values.Select(row => row.group).ToHashSet().SetEquals([1, 2, 3]), "camp_expedition: needs the groups 1 to 3");
        foreach (var row in Table.Camp_Expedition.Values)
        {
            // The time must be a multiple of 3600: 7200 passes, 5400 fails.
            errors.Require(row.max_chr_count is 1 or 2 && row.time > 0 && row.time % 3600 == 0, $"camp_expedition {row.key_number}: invalid number of heroes or duration");
            // The arrays reward and reward_amount belong together by index, so their lengths must
            // be equal. Each amount is a range from x to y with x below y, so a fixed amount with
            // equal ends fails.
            errors.Require(row.reward.Length > 0
                && row.reward.Length == row.reward_amount.Length
                && row.reward_amount.All(amount => 0 < amount.x && amount.x < amount.y),
                $"camp_expedition {row.key_number}: invalid rewards");
        }
    }

    [Fact]
    public void Sounds_have_a_volume_and_only_music_plays_without_a_limit()
    {
        using var errors = new ErrorCollector();
        foreach (var sound in Table.Sound.Values)
            errors.Require(sound.volume > 0 && sound.res.Length > 0, $"sound {sound.key_number} is silent");
        // A maximum of 0 means no limit. The comparison works both ways: bgm must have 0, and
        // every other category except none must not.
        foreach (var category in Table.SoundCategory.Values.Where(category => category.name != ESoundCategory.none))
            errors.Require((category.max == 0) == (category.name == ESoundCategory.bgm), $"sound_category {category.name}: music must have no limit, all others need one");
        // Music is recognized by its category, so a map can't use a sound that falls under a
        // limit.
        foreach (var map in Table.Map.Values)
            errors.Require(Table.Sound[map.bgm_key].category == ESoundCategory.bgm, $"map {map.key_number}: bgm_key is not music");
    }
}
