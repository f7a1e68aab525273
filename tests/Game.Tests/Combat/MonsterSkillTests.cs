using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class MonsterSkillTests : IDisposable
{
    private readonly Arena _arena = new();

    private PC Hero => _arena.Hero;

    public void Dispose() => _arena.Dispose();

    [Theory]
    [InlineData(1, 90, new float[] { 0 })]
    [InlineData(3, 90, new float[] { -45, 0, 45 })]
    [InlineData(4, 360, new float[] { 180, -90, 0, 90 })] // the last shot doesn't overlap the first
    [InlineData(2, 0, new float[] { 0, 0 })]
    public void Shots_are_spread_evenly_over_their_angle(int count, float angle, float[] degrees)
    {
        var directions = Enumerable.Range(0, count).Select(i => MonsterActionUtil.GetShotDirection(EMultiShotAngleType.Uniform, new Vector2(3, 0), i, count, angle)).ToList();
        Assert.All(directions, direction => Assert.Equal(3, direction.Length(), 3));
        Assert.Equal(degrees, directions.Select(direction => MathF.Round(Util.SignedAngle(direction)) is -180 ? 180 : MathF.Round(Util.SignedAngle(direction))));
    }

    [Fact]
    public void Volleys_are_fired_at_a_fixed_interval_toward_the_heros_first_position()
    {
        var monster = _arena.SpawnDummy(0, 6);
        Table.Projectile[900_000] = new ProjectileInfo { speed = 50, scale = 20, resource_path = "Projectile/seed" };
        ActivateSkill(monster, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.multi_shot, dmg_percent = 10000, range = 60, duration_time = 1500, attack_speed = 500, param1 = 3, res_projectile = 900_000 });
        var projectileCounts = new List<(float Time, int Count)>();
        for (var frame = 0; frame < 110; frame++)
        {
            HeadlessHost.RunFrames();
            var count = GetProjectiles().Count;
            if (projectileCounts.Count == 0 || projectileCounts[^1].Count != count)
                projectileCounts.Add((frame / 60f, count));
        }
        Assert.Equal([3, 6, 9], projectileCounts.Select(it => it.Count).Where(it => it > 0));
        Assert.Equal(0.5f, projectileCounts[^1].Time - projectileCounts[^2].Time, 0.04f);
        var angles = GetProjectiles().Select(it => MathF.Round(Util.SignedAngle(((LinearMove)it.mover).Velocity) / 10) * 10).Distinct().Order();
        Assert.Equal([-120, -90, -60], angles);
        Table.Projectile.Remove(900_000);
    }

    /// <summary>The boss stands close to the hero and doesn't shoot from its center. Neither may change the directions.</summary>
    [Fact]
    public void A_ring_of_shots_flies_in_all_directions()
    {
        var treant = _arena.Spawn(new MonsterInfo { type = EMonsterType.Boss, hp = 100, attack_type = EAttackType.none, resource_path = "Actors/Monster/boss_treant" }, 0.3f);
        ActivateSkill(treant, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.multi_shot, dmg_percent = 1, range = 360, param1 = 8, res_projectile = 71003 });
        HeadlessHost.RunUntil(static () => GetProjectiles().Count > 0, 5);
        Assert.Equal(8, GetProjectiles().Select(static shot => (int)MathF.Floor((Util.SignedAngle(((LinearMove)shot.mover).Velocity) + 360) % 360 / 45)).Distinct().Count());
    }

    [Fact]
    public void A_rush_attack_shows_a_warning_then_keeps_its_direction()
    {
        var bear = _arena.SpawnDummy(0, 6);
        ActivateSkill(bear, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.rush_multi, range = 500, duration_time = 500, param1 = 3, param2 = 300, param3 = 1000, res_1 = "Effect/Monster_Skills/guide_charge" });
        HeadlessHost.RunFor(0.92f);
        Assert.Equal(6, bear.Position.Y - _arena.Center.Y, 0.01f);
        Hero.SetPosition(_arena.Center + new Vector2(4, 0)); // too late: the target of the rush attack is fixed
        HeadlessHost.RunFor(0.65f);
        Assert.True(Vector2.Distance(bear.Position, _arena.Center + new Vector2(0, 1)) < 0.3f, $"{bear.Position - _arena.Center}");
        HeadlessHost.RunFor(1.5f); // the hero is out of range now
        Assert.False(bear.Skills[0].IsActivating);
    }

    [Theory]
    [InlineData(EMonsterType.Normal)]
    [InlineData(EMonsterType.Elite)] // an elite's other attacks have a wind-up, but this one has a warning instead
    public void A_leaping_monster_cant_be_hit_and_lands_on_the_hero_after_a_warning(EMonsterType type)
    {
        var golem = _arena.Spawn(new MonsterInfo { type = type, hp = 1000, attack_type = EAttackType.none, resource_path = Table.Monster[52101].resource_path }, 5);
        Arena.SetStats(golem, (EStat.Damage, 100));
        ActivateSkill(golem, new MonsterSkillInfo
        {
            monster_skill_type = EMonsterSkillType.jump_attack_splash_damage,
            dmg_percent = 20000,
            range = 200,
            param1 = 300,
            param2 = 1500,
            res_1 = "Effect/Monster_Skills/warn_circle_200",
        });
        HeadlessHost.RunFor(0.45f);
        Assert.Equal((false, 5), (golem.view!.ColliderEnabled, golem.Position.X - _arena.Center.X));
        HeadlessHost.RunFor(0.15f);
        Assert.Equal(2, golem.Position.X - _arena.Center.X, 0.01f); // limited by its jump distance
        Assert.Equal(Hero.MaxHp, Hero.Hp);
        HeadlessHost.RunFor(1);
        Assert.Equal((true, Hero.MaxHp - 200), (golem.view.ColliderEnabled, Hero.Hp));
    }

    /// <summary>
    /// The treant attacks at the marker in its animation. A monster without that animation attacks immediately.
    /// </summary>
    [Fact]
    public void Bosses_attack_at_the_marker_of_their_animation()
    {
        var row = new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.summon_thorn, dmg_percent = 10000, param1 = 150, res_projectile = 71020 };
        var treant = _arena.Spawn(new MonsterInfo { type = EMonsterType.Boss, hp = 100, attack_type = EAttackType.none, resource_path = "Actors/Monster/boss_treant" }, 6);
        var marker = treant.Actor.GetActionData("summon_thorn")!.GameDesignData[0].Time;
        ActivateSkill(treant, row);
        HeadlessHost.RunFor(marker - 0.05f);
        Assert.Equal(0, CountThorns());
        HeadlessHost.RunFor(0.1f);
        Assert.Equal(1, CountThorns());
        treant.RemoveDirectly();

        // A thorn attacks after 0.9 s. Until then, no other thorn is placed close to it.
        foreach (var (offset, delay, expectedCount) in new[] { (0.1f, 0, 1), (2, 0, 2), (0, 1, 1), (0, 0, 1) })
        {
            HeadlessHost.RunFor(delay);
            Hero.Object.Position += new Vector2(offset, 0);
            _arena.SpawnDummy(6).CreateSkill(10000, 0, row.key_number, 1);
            HeadlessHost.RunFrames();
            Assert.Equal(expectedCount, CountThorns());
        }

        static int CountThorns() => PoolManager.Instance.Object.GetAllInChildren<Thorn>().Count;
    }

    [Fact]
    public void Summoned_monsters_die_with_their_summoner()
    {
        var nest = _arena.SpawnDummy(6);
        _arena.AddSkill(nest, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.summon_monsters, cool_time = 1000, attack_speed = 1000, param1 = Arena.Bat, param2 = 3, param3 = 100 });
        HeadlessHost.RunFor(0.95f);
        Assert.Single(_arena.Game.allMonsters);
        HeadlessHost.RunFor(0.2f);
        Assert.Equal(4, _arena.Game.allMonsters.Count);
        Assert.True(_arena.Game.allMonsters[1].SpawnedByMonster);
        nest.Dead();
        Assert.Empty(_arena.Game.allMonsters);
    }

    [Fact]
    public void Every_monster_of_the_tables_can_spawn_attack_and_die()
    {
        Hero.MaxHp = Hero.Hp = int.MaxValue / 2;
        foreach (var rows in Table.Monster.Values.DistinctBy(row => (row.resource_path, row.skill_group, row.range_skill)).Chunk(40).ToList())
        {
            for (var i = 0; i < rows.Length; i++)
                _arena.Spawn(rows[i].key_number, i % 8 - 3.5f, i / 8 + 1);
            for (var second = 0; second < 14; second++)
            {
                Hero.SetMoveDirection(Util.AngleToVector(second * 80));
                HeadlessHost.RunFor(1);
            }
            Hero.SetPosition(_arena.Center);
            _arena.Game.KillAllMonsters();
            HeadlessHost.RunFor(3);
        }
    }

    private void ActivateSkill(MonsterController monster, MonsterSkillInfo row)
    {
        _arena.AddSkill(monster, row);
        HeadlessHost.RunFrames();
        Assert.True(monster.Skills[0].IsActivating);
    }

    private static List<Projectile> GetProjectiles() => PoolManager.Instance.Object.GetAllInChildren<Projectile>();
}
