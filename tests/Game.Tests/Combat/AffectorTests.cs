using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class AffectorTests : IDisposable
{
    private readonly Arena _arena = new();

    public void Dispose() => _arena.Dispose();

    /// <summary>A dummy's collider has a radius of 0.28.</summary>
    [Theory]
    [InlineData(5, 0, 90, true)]
    [InlineData(3, 3.2f, 90, true)] // any part of the body counts
    [InlineData(3, 4, 90, false)]
    [InlineData(-3, 0, 90, false)]
    [InlineData(-0.1f, 0, 90, true)] // overlaps the tip of the cone
    [InlineData(0, 0, 10, true)]
    [InlineData(-3, 0.1f, 180, false)]
    [InlineData(0, -3, 180, true)]
    public void A_cone_contains_every_body_that_overlaps_it(float x, float y, float angle, bool inside) =>
        Assert.Equal(inside, TargetSearcher.IsInAngle(_arena.Center, Vector2.UnitX, angle, _arena.SpawnDummy(x, y)));

    [Fact]
    public void Target_searchers_find_the_nearest_monster_in_their_area()
    {
        var (near, right) = (_arena.SpawnDummy(-2), _arena.SpawnDummy(3));
        _arena.SpawnDummy(9);
        var skill = new SceneObject("searchers");
        skill.Position = _arena.Center;
        var all = skill.Add<TargetSearcher_NearestMonster>();
        var cone = skill.Add<TargetSearcher_Angle>();
        var none = skill.Add<TargetSearcher_None>();
        foreach (var searcher in (TargetSearcher[])[all, cone, none])
            searcher.Search();
        Assert.Equal([near, right, null], new[] { all.CurrentTargetOrNull, cone.CurrentTargetOrNull, none.CurrentTargetOrNull });
        (all.Radius, cone.radius) = (1, 2.5f);
        all.Search();
        cone.Search();
        Assert.Equal((null, null), (all.CurrentTargetOrNull, cone.CurrentTargetOrNull));
    }

    [Fact]
    public void An_explosion_hits_all_enemies_within_its_radius_and_no_allies()
    {
        var blast = new SceneObject("blast").Add<DamageRangeAffector>();
        (blast.Radius, blast.RangeIncrement) = (1.5f, 0.2f);
        var (inside, outside) = (_arena.SpawnDummy(5 + 1.8f + 0.2f), _arena.SpawnDummy(5 + 1.8f + 0.4f));
        blast.Initialize(_arena.Hero, null);
        blast.Affect(_arena.Center + new Vector2(5, 0));
        Assert.Equal((false, true), (inside.Hp == 1000, outside.Hp == 1000));

        var (heroHp, friend) = (_arena.Hero.Hp, _arena.SpawnDummy(1));
        blast.Initialize(inside, null);
        blast.Affect(_arena.Center);
        Assert.True(_arena.Hero.Hp < heroHp);
        Assert.Equal(1000, friend.Hp);
    }

    /// <summary>Each death causes another explosion while the previous explosion is still iterating over its targets.</summary>
    [Fact]
    public void A_chain_of_exploding_monsters_kills_each_of_them_once()
    {
        var victims = Enumerable.Range(0, 12).Select(i => _arena.SpawnDummy(4 + i % 4 * 0.7f, i / 4 * 0.7f, hp: 10)).ToList();
        foreach (var victim in victims)
            _arena.AddSkill(victim, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.explosion_area, trigger = "dead", dmg_percent = 10000, range = 300, attack_speed = 100 });
        var blast = new SceneObject("blast").Add<DamageRangeAffector>();
        blast.Radius = 4;
        blast.Initialize(_arena.Hero, null);
        var kills = _arena.Game.Stage.KillCount;
        blast.Affect(_arena.Center + new Vector2(5, 0.7f));
        HeadlessHost.RunFor(4);
        Assert.All(victims, it => Assert.True(it.IsRemoved));
        Assert.Equal(kills + 12, _arena.Game.Stage.KillCount);
    }

    [Fact]
    public void Burning_ground_damages_enemies_and_outlasts_its_owner()
    {
        var owner = _arena.SpawnDummy(8, hp: 1_000_000);
        Arena.SetStats(owner, (EStat.Damage, 100));
        var action = new MonsterAction_DOTGround { damageAffector = new SceneObject("skill").Add<DamageTargetAffector>(), key = 71015 };
        action.Activate(owner).Object.Position = _arena.Center; // lasts 5 s, with a hit every 0.5 s
        var friend = _arena.SpawnDummy(0.5f);
        HeadlessHost.RunFor(2.1f);
        Assert.Equal((_arena.Hero.MaxHp - 200, 1000), (_arena.Hero.Hp, friend.Hp));

        owner.Dead(); // the ground keeps burning after its owner's death
        action.damageAffector.Object.Destroy();
        HeadlessHost.RunFor(1);
        Assert.Equal(_arena.Hero.MaxHp - 300, _arena.Hero.Hp);
        HeadlessHost.RunFor(3);
        Assert.Null(action.dot);
    }

    [Fact]
    public void Mines_explode_near_enemies_and_break_on_walls()
    {
        var blast = new SceneObject("skill").Add<DamageRangeAffector>();
        blast.Initialize(_arena.Hero, null);
        var minePlacer = new SkillAction_Triggerable { damageAffector = blast, projKey = 70015 };
        var mine = minePlacer.Activate(_arena.Center + new Vector2(4, 0));
        HeadlessHost.RunFor(1);
        Assert.True(mine.Active);
        var victim = _arena.SpawnDummy(4.5f);
        HeadlessHost.RunFor(0.15f);
        Assert.Equal((true, 1000), (mine.Active, victim.Hp));
        HeadlessHost.RunFor(0.15f);
        Assert.Equal((false, true), (mine.Active, victim.Hp < 1000));

        var wall = FindWall(_arena.Game.CurrentMap, _arena.Center);
        var mineInWall = minePlacer.Activate(wall);
        HeadlessHost.RunFor(0.5f);
        Assert.False(mineInWall.Active);
    }

    internal static Vector2 FindWall(Map map, Vector2 from)
    {
        var place = from;
        while (map.GetTileType(place) != ETileType.Wall)
            place.Y -= 0.25f;
        return place;
    }
}
