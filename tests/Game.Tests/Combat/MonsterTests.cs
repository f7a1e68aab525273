using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class MonsterTests : IDisposable
{
    private readonly Arena _arena = new();

    private HVT.Game Game => _arena.Game;

    public void Dispose() => _arena.Dispose();

    [Fact]
    public void Monster_stats_grow_with_their_level_and_with_stage_bonuses()
    {
        Game.GlobalStageStatus.AddModifier(EGlobalStat.MonsterHpIncrement, new StatModifier(0.5f, EModifierType.Flat, null));
        Game.GlobalStageStatus.AddModifier(EGlobalStat.MonsterSpeedIncrement, new StatModifier(0.2f, EModifierType.Flat, null));
        var monster = _arena.Spawn(new MonsterInfo { hp = 100, level_hp = 20, dmg = 10, level_dmg = 3, move_speed = 150, armor = 9000 }, 5, level: 5);
        Assert.Equal((270, 270, 22), (monster.MaxHp, monster.Hp, monster.Status.GetValue(EStat.Damage)));
        Assert.Equal((1.8f, 0.7f), (monster.Movement.MoveSpeed, MathF.Round(monster.Status.GetValue(EStat.Defence), 3)));
    }

    [Fact]
    public void A_monster_walks_to_the_hero_and_attacks_at_its_attack_speed()
    {
        var hero = _arena.Hero;
        _arena.Spawn(new MonsterInfo { hp = 100, dmg = 10, move_speed = 200, attack_speed = 1000 }, 5);
        Assert.True(HeadlessHost.RunUntil(() => hero.Hp < hero.MaxHp, 3)); // hits on arrival: the cooldown has ended on the way
        HeadlessHost.RunFor(0.95f);
        Assert.Equal(hero.MaxHp - 10, hero.Hp);
        HeadlessHost.RunFor(2.1f);
        Assert.Equal(hero.MaxHp - 40, hero.Hp);
    }

    [Fact]
    public void An_archer_shoots_only_within_its_range()
    {
        var hero = _arena.Hero;
        var archer = _arena.Spawn(new MonsterInfo { hp = 100, dmg = 10, attack_type = EAttackType.range, attack_speed = 1000, attack_range = 300, range_skill = 55001 }, 3.2f);
        HeadlessHost.RunFor(3);
        Assert.Equal(hero.MaxHp, hero.Hp);
        archer.SetPosition(_arena.Center + new Vector2(2.5f, 0));
        HeadlessHost.RunFor(0.7f);
        Assert.Equal(hero.MaxHp - 10, hero.Hp);
    }

    [Theory]
    [InlineData(EMonsterType.Normal, true)]
    [InlineData(EMonsterType.Elite, false)]
    [InlineData(EMonsterType.Boss, false)]
    [InlineData(EMonsterType.Block, false)]
    public void Only_normal_monsters_can_be_knocked_back(EMonsterType type, bool moves)
    {
        var monster = _arena.Spawn(new MonsterInfo { type = type, hp = 100, attack_type = EAttackType.none }, 6);
        monster.Knockback(Vector2.UnitX, 2);
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(moves ? 8 : 6, monster.Position.X - _arena.Center.X, 0.2f);
    }

    [Fact]
    public void A_knockback_ends_at_a_wall()
    {
        var wall = AffectorTests.FindWall(Game.CurrentMap, _arena.Center);
        var monster = _arena.SpawnDummy(0);
        monster.SetPosition(wall + new Vector2(0, 1));
        monster.Knockback(-Vector2.UnitY, 4);
        HeadlessHost.RunFor(0.6f);
        Assert.False(Game.CurrentMap.IsWall(monster.Position));
    }

    [Theory]
    [InlineData(EMonsterType.Wall, true, 1000)]
    [InlineData(EMonsterType.Block, true, 1000)]
    [InlineData(EMonsterType.Obstacle, true, 900)]
    [InlineData(EMonsterType.Normal, false, 900)]
    public void Obstacles_dont_move_and_walls_and_blocks_are_invulnerable(EMonsterType type, bool staysInPlace, int remainingHp)
    {
        var monster = _arena.Spawn(new MonsterInfo { type = type, hp = 1000, move_speed = 100 }, 6);
        monster.TakeDamage(100);
        HeadlessHost.RunFor(1);
        Assert.Equal((staysInPlace, remainingHp), (Vector2.Distance(monster.Position, _arena.Center) > 5.9f, monster.Hp));
    }

    [Fact]
    public void A_death_counts_once_and_the_monster_is_removed_later()
    {
        var monster = _arena.Spawn(Arena.Slime, 5);
        var (kills, deaths) = (Game.Stage.KillCount, 0);
        monster.onDead += _ => deaths++;
        monster.TakeDamage(100_000);
        monster.Dead();
        monster.TakeDamage(5);
        Assert.Equal((1, kills + 1, false), (deaths, Game.Stage.KillCount, Game.allMonsters.Contains(monster)));
        HeadlessHost.RunFor(1.9f);
        Assert.False(monster.IsRemoved);
        HeadlessHost.RunFor(0.2f);
        Assert.Equal((true, false), (monster.IsRemoved, monster.Object.Active));
    }

    [Fact]
    public void A_death_skill_runs_before_the_monster_dies()
    {
        var monster = _arena.SpawnDummy(1);
        _arena.AddSkill(monster, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.explosion_area, trigger = "dead", dmg_percent = 10000, range = 200, attack_speed = 1000 });
        Arena.SetStats(monster, (EStat.Damage, 50));
        var (kills, health) = (Game.Stage.KillCount, _arena.Hero.MaxHp);
        monster.Dead();
        HeadlessHost.RunFor(0.9f);
        Assert.Equal((kills, health), (Game.Stage.KillCount, _arena.Hero.Hp));
        HeadlessHost.RunFor(0.2f);
        Assert.Equal((kills + 1, health - 50), (Game.Stage.KillCount, _arena.Hero.Hp));
    }

    [Fact]
    public void Skills_alternate_and_are_used_only_in_their_health_range()
    {
        var monster = _arena.SpawnDummy(8);
        int[] used = [0, 0];
        for (var i = 0; i < 2; i++)
        {
            var row = _arena.AddSkill(monster, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.hide_and_attack, cool_time = 5000, range = 800, duration_time = 100 });
            var skill = monster.Skills[i];
            Assert.Equal(row.key_number, skill.Key);
        }
        monster.CreateSkill(5000, 0, monster.Skills[0].Key, 1);
        HeadlessHost.RunUntil(() =>
        {
            for (var i = 0; i < 2; i++)
                used[i] += monster.Skills[i].IsActivating ? 1 : 0;
            Assert.False(monster.Skills[0].IsActivating && monster.Skills[1].IsActivating);
            Assert.False(monster.Skills[2].IsActivating); // only below half of its health
            return false;
        }, 12);
        Assert.All(used, it => Assert.True(it > 0));
        monster.TakeDamage(500);
        Assert.True(HeadlessHost.RunUntil(() => monster.Skills[2].IsActivating, 10));
    }

    [Fact]
    public void Linked_monsters_share_damage_and_die_together()
    {
        var spawner = _arena.SpawnDummy(6, hp: 500);
        var linker = new MonsterLinker(spawner);
        linker.AddLink(new MonsterLink_Damage());
        linker.AddLink(new MonsterLink_Die { DieAction = MonsterLink_Die.EDieAction.Die });
        var summonedMonsters = new List<MonsterController> { _arena.SpawnDummy(6, 1, hp: 100), _arena.SpawnDummy(6, -1, hp: 100) };
        linker.RegisterMonsters(summonedMonsters);
        Assert.All(summonedMonsters, it => Assert.Equal(500, it.Hp));

        summonedMonsters[0].TakeDamage(30);
        Assert.Equal((470, 470, 470), (spawner.Hp, summonedMonsters[0].Hp, summonedMonsters[1].Hp));
        summonedMonsters[0].TakeDamage(470); // lethal damage isn't shared
        Assert.Equal((470, 470), (spawner.Hp, summonedMonsters[1].Hp));

        var kills = Game.Stage.KillCount;
        spawner.Dead();
        Assert.Equal((true, kills + 2), (summonedMonsters[1].IsDead, Game.Stage.KillCount));
    }

    [Fact]
    public void A_monster_with_a_fixed_course_continues_it_after_a_knockback()
    {
        var moth = _arena.SpawnDummy(2);
        moth.FollowPlayer = false;
        moth.SetVelocity(new Vector2(1, 0));
        moth.Knockback(Vector2.UnitY, 1);
        HeadlessHost.RunFor(1);
        var before = moth.Position;
        HeadlessHost.RunFor(1);
        Assert.InRange(moth.Position.X - before.X, 0.9f, 1.1f);
    }

    [Fact]
    public void A_monster_still_dies_if_its_death_skill_throws()
    {
        var monster = _arena.SpawnDummy(1);
        _arena.AddSkill(monster, new MonsterSkillInfo { monster_skill_type = Table.MonsterSkill[55005].monster_skill_type, trigger = "dead", dmg_percent = 10000, res_projectile = 7 });
        var kills = Game.Stage.KillCount;
        monster.Dead();
        HeadlessHost.RunFor(3);
        Assert.Equal((kills + 1, true, 1), (Game.Stage.KillCount, monster.IsRemoved, _arena.Errors.Count));
        _arena.Errors.Clear();
    }
}
