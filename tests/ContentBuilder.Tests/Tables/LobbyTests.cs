using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Missions, calendars, challenges, expeditions and sounds.</summary>
public class LobbyTests
{
    public LobbyTests() => GameContent.Load();

    [Fact]
    public void Calendars_growth_and_locks_have_no_gaps()
    {
        using var faults = new Faults();
        foreach (var calendar in Table.Attend.Values.GroupBy(day => day.type))
            faults.Need(calendar.Select(day => day.day).SequenceEqual([1, 2, 3, 4, 5, 6, 7]), $"event_attend {calendar.Key}: days 1 to 7");
        foreach (var day in Table.Attend.Values)
            Rows.Payable(faults, $"event_attend {day.key_number}", day.rewards);

        faults.Need(Table.EventGrowth.Keys.CountUp() && Table.EventGrowth.Count == Table.Const.max_outgame_user_level, "event_growth: one row a level");
        foreach (var row in Table.EventGrowth.Values)
            Rows.Payable(faults, $"event_growth {row.level}", [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2], onlyGoods: true);

        faults.Need(Table.Unlock.Values.Select(row => (int)row.content).Order().SequenceEqual(Enumerable.Range(1, 14)), "unlock: contents 1 to 14");
        foreach (var row in Table.Unlock.Values)
            faults.Need(row.condition_value is >= 2 and <= 12, $"unlock {row.content}: level");

        faults.Need(Table.StageReward.Values.Select(row => row.order).CountUp()
            && Table.StageReward.Values.Zip(Table.StageReward.Values.Skip(1)).All(pair => pair.First.stage_key <= pair.Second.stage_key),
            "stage_reward: order");
        foreach (var row in Table.StageReward.Values)
            Rows.Payable(faults, $"stage_reward {row.key_number}", row.reward, onlyGoods: true);

        foreach (var buff in Table.StageBuff.Values)
            faults.Need(buff.amount != 0 && buff.daily_gacha > 0, $"stage_buff {buff.key_number}: no effect, or never drawn");
        foreach (var bubble in Table.TagBubble.Values)
            faults.Need(bubble.text.Length > 0 && bubble.duration > 0 && (!bubble.loop || bubble.cool_time > bubble.duration), $"tag_bubble {bubble.key_number}: nothing to say, or never silent");
    }

    [Fact]
    public void The_boards_give_enough_marks_for_their_last_box()
    {
        using var faults = new Faults();
        foreach (var (place, marks, open) in (ReadOnlySpan<(EMissionPlace, int, EQuestConditionGenerateType)>)[
            (EMissionPlace.daily, 100014, EQuestConditionGenerateType.mission_point_daily), (EMissionPlace.weekly, 100015, EQuestConditionGenerateType.mission_point_weekly)])
        {
            var board = Table.Mission.Values.Where(mission => mission.mission_place == place).ToList();
            var boxes = board.Where(mission => mission.parent > 0).ToList();
            var tasks = board.Where(mission => mission.parent == 0).ToList();
            faults.Need(board.Count <= 31, $"{place} missions: a save holds 31 of a board");
            faults.Need(boxes.Count == 5 && boxes.TrueForAll(box => box.mission_type == open) && boxes.ConvertAll(box => box.param1).Rise(), $"{place} missions: five boxes that rise");

            var sum = 0;
            foreach (var task in tasks)
            {
                var first = Table.Item[task.rewards[0]];
                faults.Need(first.item_key_number == marks
                    && task.mission_type is >= EQuestConditionGenerateType.login and <= EQuestConditionGenerateType.watch_ad,
                    $"mission {task.key_number}: first reward must be its marks");
                if (task.mission_type != EQuestConditionGenerateType.buy_iap)
                    sum += first.item_amount;
            }

            faults.Need(sum >= boxes.Max(box => box.param1), $"{place} missions: too few marks for the last box without paying");
            foreach (var mission in board)
                Rows.Payable(faults, $"mission {mission.key_number}", mission.rewards, onlyGoods: true);
        }

        var guide = Table.Mission.Values.Where(mission => mission.mission_place == EMissionPlace.guide).ToList();
        faults.Need(guide.Select(mission => mission.sequence).CountUp(), "guide missions: gaps");
        foreach (var mission in guide)
        {
            Rows.Payable(faults, $"mission {mission.key_number}", mission.rewards);
            faults.Need(mission.rewards.Length == 1
                && mission.mission_type >= EQuestConditionGenerateType.achieve_main_stage,
                $"mission {mission.key_number}: guide missions have one reward and an achievement");
        }
    }

    [Fact]
    public void Hunts_follow_each_other_and_pay_every_league()
    {
        using var faults = new Faults();
        var seasons = Table.BossSeason.Values.ToList();
        foreach (var (before, after) in seasons.Zip(seasons.Skip(1)))
            faults.Need(before.end_date == after.start_date, $"boss_season {after.key_number}: a gap before it");
        faults.Need(seasons[0].start_date < new DateTime(2026, 1, 1) && seasons[^1].end_date > DateTime.UtcNow.AddYears(1), "boss_season: the seasons do not cover the present and the next year");
        faults.Need(seasons.DistinctBy(season => season.season_id).Count() == seasons.Count, "boss_season: a season id stands twice");
        foreach (var season in seasons)
        {
            faults.Need(season.start_date < season.end_date
                && season.group_up > season.group_down
                && Table.BossRankGroup[season.group_id].Exists(league => league.grade_id == season.group_default),
                $"boss_season {season.key_number}: dates or leagues");
            foreach (var key in (int[])[season.boss_key, season.boss_key_lv6])
            {
                var boss = Table.Monster[key];
                var calls = Table.MonsterSkillGroup.TryGetValue(boss.skill_group, out var skills)
                    && skills.Slots().Any(slot => Table.MonsterSkill[slot.Key].monster_skill_type
                        is EMonsterSkillType.summon_monsters or EMonsterSkillType.summon_monster_once or EMonsterSkillType.summon_traps);
                faults.Need(boss.type == EMonsterType.Boss && !calls, $"boss_season {season.key_number}: {key} must be a boss that calls no others");
            }
        }

        foreach (var leagues in Table.BossRankGroup.Values)
            faults.Need(leagues.Select(league => league.order).CountUp(), $"boss_rank_group {leagues[0].id}: order");
        var grades = Table.BossRankGroup.Values.SelectMany(leagues => leagues).Select(league => league.grade_id).ToHashSet();
        foreach (var rewards in Table.BossRankReward.Values)
        {
            faults.Need(grades.SetEquals(rewards.Select(row => row.grade_id)) && rewards.TrueForAll(row => row.item.Length > 0), $"boss_rank_reward {rewards[0].key_number}: a league has no rewards");
            foreach (var league in rewards.GroupBy(row => row.grade_id))
            {
                var places = league.Select(row => row.rank_from).ToList();
                faults.Need(places[..^1].Rise() && places[0] > 0 && places[^1] == 0, $"boss_rank_reward {rewards[0].key_number} {league.Key}: places rise, the last one is 0 for all others");
            }
        }

        foreach (var steps in Table.BossPlayReward.Values)
        {
            faults.Need(steps.Count >= 3 && steps.ConvertAll(step => step.play_time).Rise(), $"boss_play_reward {steps[0].key_number}: steps");
            foreach (var step in steps)
                Rows.Payable(faults, $"boss_play_reward {step.key_number}", step.reward_key);
        }
    }

    [Fact]
    public void Trials_and_expeditions_say_what_they_cost_and_bring()
    {
        using var faults = new Faults();
        foreach (var (entry, function) in (ReadOnlySpan<(int, string)>)[(100031, "openui_challenge_bossRaid"), (100032, "openui_challenge_survival")])
            faults.Need(Table.Challenge.Values.Any(row => row.entry_key == entry && row.function == function), $"challenge: none opens {function}");
        foreach (var row in Table.Challenge.Values)
            faults.Need(row.start_date == 0 || row.end_date > row.start_date, $"challenge {row.key_number}: dates");

        faults.Need(Table.Camp_Expedition.Values.Select(row => row.group).ToHashSet().SetEquals([1, 2, 3]), "camp_expedition: groups 1 to 3");
        foreach (var row in Table.Camp_Expedition.Values)
        {
            faults.Need(row.max_chr_count is 1 or 2 && row.time > 0 && row.time % 3600 == 0, $"camp_expedition {row.key_number}: heroes or time");
            faults.Need(row.reward.Length > 0
                && row.reward.Length == row.reward_amount.Length
                && row.reward_amount.All(amount => 0 < amount.x && amount.x < amount.y),
                $"camp_expedition {row.key_number}: rewards");
        }
    }

    [Fact]
    public void Sounds_are_heard_and_only_music_plays_without_a_limit()
    {
        using var faults = new Faults();
        foreach (var sound in Table.Sound.Values)
            faults.Need(sound.volume > 0 && sound.res.Length > 0, $"sound {sound.key_number} is silent");
        foreach (var category in Table.SoundCategory.Values.Where(category => category.name != ESoundCategory.none))
            faults.Need((category.max == 0) == (category.name == ESoundCategory.bgm), $"sound_category {category.name}: limit");
        foreach (var map in Table.Map.Values)
            faults.Need(Table.Sound[map.bgm_key].category == ESoundCategory.bgm, $"map {map.key_number}: its music is no music");
    }
}
