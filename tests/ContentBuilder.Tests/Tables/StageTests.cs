using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class StageTests
{
    private const int FirstStage = 41001;

    public StageTests() => GameContent.Load();

    [Fact]
    public void Five_chapters_have_ten_stages_each_with_the_same_energy_cost()
    {
        using var errors = new ErrorCollector();
        errors.Require(Table.Chapter.Keys.Order().SequenceEqual([1, 2, 3, 4, 5]), "the chapters must be 1 to 5");
        foreach (var kind in Table.Stage.Values.GroupBy(stage => stage.stage_type))
        {
            var keys = kind.Select(stage => stage.key_number).ToList();
            errors.Require(keys.SequenceEqual(Enumerable.Range(keys[0], keys.Count)), $"{kind.Key} stages: the keys have gaps or are not in ascending order");
        }

        foreach (var stage in Table.Stage.Values.Where(stage => stage.stage_type == EStageType.normal))
        {
            var number = stage.key_number - FirstStage;
            errors.Require(stage.chapter_num == number / 10 + 1 && stage.stage_num == number % 10 + 1, $"stage {stage.key_number}: chapter_num and stage_num don't match the key");
            errors.Require((stage.magnet_start == -1) == (number == 0) && (number == 0 || stage is { magnet_speed: > 0, magnet_damage: > 0 }), $"stage {stage.key_number}: invalid magnet_start, magnet_speed or magnet_damage");
        }

        foreach (var chapter in Table.Stage.Values.Where(stage => stage.stage_type == EStageType.normal).GroupBy(stage => stage.chapter_num))
            errors.Require(chapter.Select(stage => stage.stage_num).IsConsecutiveFromOne()
                && chapter.Count() == 10
                && chapter.Select(stage => stage.cost_energy).Distinct().Count() == 1,
                $"chapter {chapter.Key}: needs ten stages with the same energy cost");
    }

    [Fact]
    public void Every_stage_can_be_played_and_won()
    {
        using var errors = new ErrorCollector();
        foreach (var stage in Table.Stage.Values)
        {
            var rowName = $"stage {stage.key_number}";
            errors.Require(stage.xp > 0, $"{rowName}: a win gives no experience");
            errors.Require(stage.stage_type switch
            {
                EStageType.normal => stage.game_type is EGameType.normal or EGameType.normal_noguardian,
                EStageType.boss_raid => stage.game_type == EGameType.boss_raid,
                EStageType.survival => stage.game_type == EGameType.survival && stage.game_value > 0,
                _ => stage.game_type is EGameType.normal_noguardian or EGameType.kill_all && stage.daily_ticket > 0 && stage.reward_icon.Length > 0,
            }, $"{rowName}: the game type doesn't match the stage type, or its duration, tickets or icon are missing");

            errors.Require(stage.stage_type != EStageType.normal || !stage.GetSpecialRules().Exists(rule => rule is ESpecialRule.full_skill or ESpecialRule.Lv11),
                $"{rowName}: the special rules would apply again when a saved battle is resumed");

            errors.Require(HasTypeAndLevel(stage.guard_mid_key1, stage.guard_mid_level1, EMonsterType.Elite)
                && HasTypeAndLevel(stage.guard_mid_key2, stage.guard_mid_level2, EMonsterType.Elite)
                && HasTypeAndLevel(stage.guard_final_key, stage.guard_final_level, EMonsterType.Elite),
                $"{rowName}: a guardian has no level or is not an elite monster");
            errors.Require(HasTypeAndLevel(stage.boss_mid_key1, stage.boss_mid_level1, EMonsterType.Boss)
                && HasTypeAndLevel(stage.boss_mid_key2, stage.boss_mid_level2, EMonsterType.Boss)
                && HasTypeAndLevel(stage.boss_final_key, stage.boss_final_level, EMonsterType.Boss),
                $"{rowName}: a boss has no level or is not of the type Boss");
            errors.Require((stage.guard_mid_key1 > 0, stage.guard_mid_key2 > 0, stage.guard_final_key > 0) == (stage.boss_mid_key1 > 0, stage.boss_mid_key2 > 0, stage.boss_final_key > 0),
                $"{rowName}: each boss needs a guardian, and each guardian a boss");
            errors.Require(stage.game_type > EGameType.normal_noguardian || stage is { boss_mid_key1: > 0, boss_final_key: > 0 }, $"{rowName}: the first mid boss or the final boss is missing");

            if (errors.Require(stage.clear_reward > 0 || stage.stage_type == EStageType.boss_raid, $"{rowName}: no reward") && stage.clear_reward > 0)
            {
                errors.Require(TableHelpers.GetItemTypes(stage.clear_reward).SetEquals([EItemType.Ingame]), $"{rowName}: clear_reward contains items that are not pickups");
                errors.Require(!Table.ItemDrop[stage.clear_reward].Exists(drop => TableHelpers.GetPickupType(drop.reward) is EIngameItemType.xp or EIngameItemType.box or EIngameItemType.hp
                    or EIngameItemType.magnet or EIngameItemType.bomb or EIngameItemType.skillbox1 or EIngameItemType.skillbox2 or EIngameItemType.skillbox3),
                    $"{rowName}: clear_reward contains a pickup that has no effect after the battle");
            }
        }

        static bool HasTypeAndLevel(int key, int level, EMonsterType type) => key == 0 || Table.Monster[key].type == type && level > 0;
    }

    [Fact]
    public void Every_section_has_waves_from_its_first_seconds_on()
    {
        using var errors = new ErrorCollector();
        foreach (var stage in Table.Stage.Values.Where(stage => stage.game_type != EGameType.boss_raid))
        {
            var rowName = $"stage {stage.key_number}";
            if (!errors.Require(Table.Sequence.TryGetValue(stage.sequence, out var sequence), $"{rowName}: no waves"))
                continue;
            var open = stage.game_type is EGameType.kill_all or EGameType.survival;
            HashSet<ESequenceType> expectedSections = [ESequenceType.final];
            if (!open && stage.boss_mid_key1 > 0)
                expectedSections.Add(ESequenceType.mid1);
            if (!open && stage.boss_mid_key2 > 0)
                expectedSections.Add(ESequenceType.mid2);
            errors.Require(expectedSections.SetEquals(sequence!.Select(entry => entry.map_area)), $"{rowName}: the sections with waves must be {string.Join(", ", expectedSections)}");

            foreach (var area in sequence!.GroupBy(entry => entry.map_area))
                errors.Require(area.Min(entry => entry.wave_start) is >= 1 and <= 3, $"{rowName}: the first wave of section {area.Key} must start at 1 to 3 seconds");

            if (stage.game_type != EGameType.kill_all)
                continue;
            foreach (var entry in sequence!)
            {
                var wave = Table.Wave[entry.wave_key];
                var creatures = wave.monster_group_key > 0 ? Table.MonsterGroup[wave.monster_group_key].Select(row => row.monster_key) : [wave.monster_key];
                errors.Require(entry.wave_duration <= 600
                    && wave.follow_player
                    && creatures.All(key => Table.Monster[key].type != EMonsterType.Wall),
                    $"{rowName}: wave {entry.wave_key} would prevent the stage from ending");
            }
        }

        foreach (var wave in Table.Wave.Values)
        {
            errors.Require(wave is { spawn_time: >= 1, monster_amount: > 0, maintain: >= 0, spawn_position: <= ESpawnPosition.pos_spawn3 }, $"wave {wave.key_number}: invalid time, amount or position");
            errors.Require(wave.monster_group_key > 0
                ? wave.monster_key == 0
                : wave is { monster_key: > 0, monster_level: > 0 },
                $"wave {wave.key_number}: needs either a monster group, or a monster and its level");
        }

        foreach (var row in Table.MonsterGroup.Values.SelectMany(group => group))
            errors.Require(row is { monster_gacha: > 0, monster_level: > 0 }, $"monster_group {row.key_number}: no probability or no level");

        var sequences = Table.Stage.Values.Where(stage => stage.game_type != EGameType.boss_raid).Select(stage => stage.sequence).ToHashSet();
        errors.Require(sequences.SetEquals(Table.Sequence.Keys), "a sequence is unused or missing");
        errors.Require(Table.Sequence.Values.SelectMany(sequence => sequence).Select(entry => entry.wave_key).ToHashSet().SetEquals(Table.Wave.Keys), "a wave is unused or missing");
    }

    [Fact]
    public void Both_kinds_of_dungeon_are_open_on_every_weekday()
    {
        using var errors = new ErrorCollector();
        for (var day = 0; day < 7; day++)
            foreach (var kind in (EStageType[])[EStageType.daily_main, EStageType.daily])
                errors.Require(Table.Stage.Values.Any(stage => stage.stage_type == kind && (stage.open_day is "" or null or "all" || stage.open_day.Split(',').Contains(day.ToString()))),
                    $"weekday {day}: no {kind} dungeon is open");
    }

    [Fact]
    public void The_thirty_survival_stages_show_the_rewards_that_they_give()
    {
        using var errors = new ErrorCollector();
        errors.Require(Table.Survival.Values.Select(night => night.step).IsConsecutiveFromOne() && Table.Survival.Count == 30, "survival: needs the steps 1 to 30");
        foreach (var night in Table.Survival.Values)
        {
            var stage = Table.Stage[night.stage];
            errors.Require(stage.stage_num == night.step && stage.stage_type == EStageType.survival, $"survival {night.step}: the stage has another number or type");
            var given = Table.ItemDrop[stage.clear_reward];
            errors.Require(given.TrueForAll(drop => drop is { percent: 10000, drop_type: "seperate_percent" })
                && given.Select(drop => Table.Item[drop.reward].item_amount.ToString()).SequenceEqual(night.reward_amount),
                $"survival {night.step}: the displayed rewards differ from the actual ones");
        }
    }
}
