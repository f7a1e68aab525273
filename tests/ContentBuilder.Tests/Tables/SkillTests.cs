using System.Text.RegularExpressions;
using HVT;
using Newtonsoft.Json.Linq;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class SkillTests
{
    /// <summary>The projectile type that each skill class with projectiles supports.</summary>
    private static readonly Dictionary<string, EProjectileType> ProjectileTypes = new()
    {
        ["Skill_DefenceStatue"] = EProjectileType.proj_spin,
        ["Skill_Shovel"] = EProjectileType.proj_linear_reflect_diagonal,
        ["Skill_Mine"] = EProjectileType.trigger_mine,
        ["Skill_Boomerang"] = EProjectileType.proj_return,
        ["Skill_Tnt"] = EProjectileType.proj_destination,
        ["Skill_Nailgun"] = EProjectileType.proj_linear,
        ["Skill_Pistol"] = EProjectileType.proj_linear,
        ["Skill_Shotgun"] = EProjectileType.proj_linear,
        ["Skill_Sniper"] = EProjectileType.proj_linear,
    };

    public SkillTests() => GameContent.Load();

    [Fact]
    public void Every_skill_can_be_offered_and_has_all_its_levels()
    {
        using var errors = new ErrorCollector();
        foreach (var skill in Table.Skill.Values)
        {
            var rowName = $"skill {skill.key_number}";
            var last = skill.IsUpgradeSkill || skill.skill_type == ESkillCategory.instant ? 1 : Table.Const.max_skill_level;
            foreach (var (number, key) in skill.GetLevels().Where(level => level.Key > 0 || level.Number <= last))
                errors.Require(Table.SkillLevel.GetValueOrDefault(key)?.level == number, $"{rowName}: level{number} is missing or refers to a row of another level");
            // Weights are multiplied and truncated, so small ones become 0.
            errors.Require(skill.gacha_rate >= 10, $"{rowName}: gacha_rate must be at least 10");

            if (skill.skill_type == ESkillCategory.buff)
                errors.Require(Record.Exception(() => skill.GetBuffType(1)) == null && skill.buff_basic > 0, $"{rowName}: unknown buff_type or no bonus");
            if (skill.skill_type == ESkillCategory.instant)
                errors.Require(skill.buff_type is EBuffType.get_gold or EBuffType.recover_hp
                    && skill.acquire_type == ESkillAcquireType.basic,
                    $"{rowName}: an instant skill must give gold or health, and be available to all heroes");
            if (skill.IsUpgradeSkill)
                errors.Require(Table.SkillFormula[skill.appear_formula].skill1_level <= Table.Const.max_skill_level, $"{rowName}: the evolution requires more than the maximum skill level");
        }
    }

    [Fact]
    public void Every_attack_skill_deals_damage_and_ends_in_time()
    {
        using var errors = new ErrorCollector();
        var attacks = Table.Skill.Values.Where(skill => skill.skill_type == ESkillCategory.attack).ToList();
        foreach (var skill in attacks)
        {
            var (rowName, kind) = ($"skill {skill.key_number}", GetClassName(skill));
            var levels = skill.GetLevels().Where(level => level.Key > 0).Select(level => Table.SkillLevel[level.Key]).ToList();
            errors.Require(levels.TrueForAll(level => level.damage > 0 && level.attack_value1 > 0), $"{rowName}: a level has no damage or no attack_value1");
            if (ProjectileTypes.TryGetValue(kind, out var type))
                errors.Require(Table.Projectile.TryGetValue(skill.projectile_key, out var shot)
                    && shot.type == type
                    && shot.alignment == EAlignment.player,
                    $"{rowName}: needs a projectile of type {type} with the alignment player");

            errors.Require(kind switch
            {
                "Skill_FireStatue" or "Skill_Saw" => skill.duration_time > 0,
                "Skill_Drone_Heal" or "Skill_Nailgun" => skill.duration_time > 0 && skill.duration_time < skill.cool_time,
                "Skill_DefenceStatue" => (skill.duration_time > 0 || skill.cool_time == 0) && Table.Projectile[skill.projectile_key].pierce == -1,
                "Skill_Shovel" => skill.cool_time == 0 && Table.Projectile[skill.projectile_key] is { pierce: -1, destroy_bounce: 0 },
                "Skill_Whip" => levels.TrueForAll(level => level.damage2 > 0 && level.attack_value2 > 0),
                _ => true,
            }, $"{rowName}: {kind} has an invalid duration, cooldown, projectile or second attack");
        }
    }

    /// <summary>If a skill's damage changes, its text must change too, in all languages.</summary>
    [Fact]
    public void The_damage_bonus_of_each_skill_level_matches_its_text()
    {
        using var errors = new ErrorCollector();
        var languages = Directory.GetFiles(Path.Combine(GameContent.Folder, "strings"), "*.json").ToDictionary(file => Path.GetFileName(file), file => JObject.Parse(File.ReadAllText(file)));
        foreach (var skill in Table.Skill.Values.Where(skill => skill.skill_type == ESkillCategory.attack))
        {
            var levels = skill.GetLevels().Where(level => level.Key > 0).Select(level => Table.SkillLevel[level.Key]).ToList();
            foreach (var (before, level) in levels.Zip(levels.Skip(1)))
                if (Regex.Match((string?)languages["en.json"][level.desc] ?? "", @"Damage \+(\d+)%") is { Success: true } match)
                {
                    var percent = match.Groups[1].Value;
                    errors.Require(Math.Abs((float)level.damage / before.damage * 100 - 100 - int.Parse(percent)) < 1, $"{level.desc}: {before.damage} to {level.damage} is not {percent}%");
                    foreach (var (file, texts) in languages)
                        errors.Require(((string?)texts[level.desc])?.Contains(percent) != false, $"{file}, {level.desc}: in English it is {percent}%");
                }
        }
    }

    [Fact]
    public void There_are_enough_skills_for_a_full_build_and_every_attack_skill_can_evolve()
    {
        using var errors = new ErrorCollector();
        var baseSkills = Table.Skill.Values.Where(skill => !skill.IsUpgradeSkill).ToList();
        int CountCommonSkills(ESkillCategory type) => baseSkills.Count(skill => skill.acquire_type == ESkillAcquireType.basic && skill.skill_type == type);
        errors.Require(CountCommonSkills(ESkillCategory.attack) >= 5 && CountCommonSkills(ESkillCategory.buff) >= 6 && CountCommonSkills(ESkillCategory.instant) >= 1, "too few skills for a full build");

        var weapons = Table.Equip.Values.Where(piece => piece.equip_type == EEquipType.weapon).Select(piece => piece.equip_group).Distinct().Order();
        errors.Require(baseSkills.Where(skill => skill.acquire_type == ESkillAcquireType.weapon).Select(skill => skill.acquire_key).Order().SequenceEqual(weapons),
            "every weapon family needs exactly one weapon skill");

        var evolving = Table.Skill.Values.Where(skill => skill.IsUpgradeSkill).Select(skill => Table.SkillFormula[skill.appear_formula].skill1).ToHashSet();
        foreach (var skill in baseSkills.Where(skill => skill.skill_type == ESkillCategory.attack))
            errors.Require(evolving.Contains(skill.key_number), $"skill {skill.key_number} has no evolution");
    }

    [Fact]
    public void Every_projectile_has_the_values_that_its_type_needs()
    {
        using var errors = new ErrorCollector();
        foreach (var shot in Table.Projectile.Values)
        {
            var rowName = $"projectile {shot.key_number}";
            var isStationary = shot.type is EProjectileType.dot or EProjectileType.trigger_mine or EProjectileType.trigger_thorn;
            errors.Require(shot.scale > 0 && (isStationary || shot.speed > 0), $"{rowName}: scale or speed is 0");
            errors.Require(shot.type switch
            {
                EProjectileType.dot => shot.attack_interval > 0 && shot.lifetime > 0,
                EProjectileType.trigger_mine or EProjectileType.trigger_thorn => shot.trigger_time > 0,
                EProjectileType.proj_return => shot.lifetime > 0,
                _ => true,
            }, $"{rowName}: {shot.type} needs a lifetime, interval or trigger time");
        }
    }

    private static string GetClassName(SkillInfo skill) => skill.res.Split('/')[^1].Replace("_Plus", "");
}
