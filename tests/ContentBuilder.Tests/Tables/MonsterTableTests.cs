using HVT;
using static HVT.EMonsterSkillType;
using static HVT.EProjectileType;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class MonsterTableTests
{
    /// <summary>The projectile types that each type of monster skill supports.</summary>
    private static readonly Dictionary<EMonsterSkillType, EProjectileType[]> ProjectileTypes = new()
    {
        [multi_shot_bounce] = [proj_linear_reflect, proj_linear],
        [throw_normal_guided_slow] = [proj_guided, proj_linear],
        [multi_shot] = [proj_linear],
        [multi_missile] = [proj_destination],
        [multi_guided_missile] = [proj_guided],
        [spin_object] = [proj_spin],
        [attack_normal_throw_return] = [proj_return],
        [attack_splash_drop] = [dot],
        [attack_mine_splash] = [trigger_mine],
        [summon_thorn] = [trigger_thorn],
        [move_poison_area] = [dot],
        [poison_area] = [dot],
        [flame] = [dot],
    };

    public MonsterTableTests() => GameContent.Load();

    [Fact]
    public void Every_monster_has_health_speed_and_damage()
    {
        using var errors = new ErrorCollector();
        foreach (var creature in Table.Monster.Values)
        {
            var rowName = $"monster {creature.key_number}";
            var isImmobile = creature.type > EMonsterType.Boss;
            errors.Require(creature is { hp: > 0, level_hp: > 0, attack_speed: > 0 } && (isImmobile || creature is { dmg: > 0, move_speed: > 0 }), $"{rowName}: health, speed or damage is 0");
            errors.Require(creature.drop_key == 0 || TableHelpers.GetItemTypes(creature.drop_key).SetEquals([EItemType.Ingame]), $"{rowName}: drops items that are not pickups");
            errors.Require(creature.attack_type != EAttackType.range || creature.attack_range > 0, $"{rowName}: a ranged attack needs attack_range");
        }

        foreach (var group in Table.MonsterSkillGroup.Values)
            foreach (var (from, to, key, level) in group.GetSlots())
                errors.Require(from > to && level > 0, $"monster_skill_group {group.key_number}: skill {key} has an empty health range or no level");
    }

    [Fact]
    public void Every_monster_skill_has_the_values_that_its_type_needs()
    {
        using var errors = new ErrorCollector();
        foreach (var skill in Table.MonsterSkill.Values)
        {
            var rowName = $"monster_skill {skill.key_number} ({skill.name})";
            var kind = skill.monster_skill_type;
            if (ProjectileTypes.TryGetValue(kind, out var types) && errors.Require(Table.Projectile.TryGetValue(skill.res_projectile, out var shot), $"{rowName}: needs a projectile"))
            {
                errors.Require(types.Contains(shot!.type) && shot.alignment == EAlignment.monster, $"{rowName}: the projectile has the wrong type or alignment");
                errors.Require(kind is not (attack_splash_drop or move_poison_area or poison_area) || shot.global, $"{rowName}: the projectile must be global: the damage area stays where it is");
                errors.Require(kind != flame || !shot.global, $"{rowName}: the projectile must not be global: the flame moves with the monster");
                errors.Require(kind != multi_missile || shot.eff_path.Length > 0, $"{rowName}: the missile needs an explosion (eff_path)");
            }

            errors.Require(skill.trigger is ""
                || skill.trigger == "touch" && kind == explosion_area
                || skill.trigger == "dead" && kind is attack_splash_drop or attack_mine_splash or summon_thorn or poison_area or explosion_area,
                $"{rowName}: doesn't support the trigger '{skill.trigger}'");
            errors.Require(kind switch
            {
                sky_attack or jump_attack_splash_damage => skill.param2 >= 1000 && skill.res_dmg_eff.Length > 0 && skill.res_1.Length > 0,
                multi_shot_bounce or multi_shot or multi_guided_missile => skill.attack_speed > 0 && skill.param1 > 0 && skill.duration_time >= skill.attack_speed,
                rush_multi => skill is { range: > 0, duration_time: > 0, param1: > 0, attack_sound: > 0 } && skill.res_1.Length > 0,
                rush_multi_direct => skill is { range: > 0, duration_time: > 0, param1: > 0, attack_sound: > 0 },
                multi_missile or explosion_area => skill.res_dmg_eff.Length > 0,
                attack_splash_drop => skill.param1 >= 2,
                move_poison_area => skill.cool_time == 0, // each use would start another endless trail
                summon_monster_once => skill.param4 > 0,
                _ => true,
            }, $"{rowName}: {kind} lacks a value or an effect");
        }

        var used = Table.MonsterSkillGroup.Values.SelectMany(group => group.GetSlots()).Select(slot => slot.Key).Concat(Table.Monster.Values.Select(creature => creature.range_skill)).ToHashSet();
        foreach (var key in Table.MonsterSkill.Keys)
            errors.Require(used.Contains(key), $"monster_skill {key} is unused");
        var named = Table.Monster.Values.Select(creature => creature.skill_group).ToHashSet();
        foreach (var key in Table.MonsterSkillGroup.Keys)
            errors.Require(named.Contains(key), $"monster_skill_group {key} is unused");
    }
}
