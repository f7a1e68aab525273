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
    public void A_cone_holds_whoever_reaches_into_it(float x, float y, float angle, bool inside) =>
        Assert.Equal(inside, TargetSearcher.IsInAngle(_arena.Center, Vector2.UnitX, angle, _arena.Dummy(x, y)));

    [Fact]
    public void Searchers_find_the_nearest_on_their_side()
    {
        var (near, right) = (_arena.Dummy(-2), _arena.Dummy(3));
        _arena.Dummy(9);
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
    public void A_blast_reaches_as_far_as_its_stats_say_and_spares_its_own_side()
    {
        var blast = new SceneObject("blast").Add<DamageRangeAffector>();
        (blast.Radius, blast.RangeIncrement) = (1.5f, 0.2f);
        var (inside, outside) = (_arena.Dummy(5 + 1.8f + 0.2f), _arena.Dummy(5 + 1.8f + 0.4f));
        blast.Initialize(_arena.Hero, null);
        blast.Affect(_arena.Center + new Vector2(5, 0));
        Assert.Equal((false, true), (inside.Hp == 1000, outside.Hp == 1000));

        var (hero, friend) = (_arena.Hero.Hp, _arena.Dummy(1));
        blast.Initialize(inside, null);
        blast.Affect(_arena.Center);
        Assert.True(_arena.Hero.Hp < hero);
        Assert.Equal(1000, friend.Hp);
    }

    /// <summary>Each death causes another explosion, while the one before is still iterating over its targets.</summary>
    [Fact]
    public void A_chain_of_bursting_creatures_hits_everybody_once()
    {
        var victims = Enumerable.Range(0, 12).Select(i => _arena.Dummy(4 + i % 4 * 0.7f, i / 4 * 0.7f, hp: 10)).ToList();
        foreach (var victim in victims)
            _arena.Give(victim, new MonsterSkillInfo { monster_skill_type = EMonsterSkillType.explosion_area, trigger = "dead", dmg_percent = 10000, range = 300, attack_speed = 100 });
        var blast = new SceneObject("blast").Add<DamageRangeAffector>();
        blast.Radius = 4;
        blast.Initialize(_arena.Hero, null);
        var kills = _arena.Game.Stage.KillCount;
        blast.Affect(_arena.Center + new Vector2(5, 0.7f));
        HeadlessHost.Run(4);
        Assert.All(victims, it => Assert.True(it.IsRemoved));
        Assert.Equal(kills + 12, _arena.Game.Stage.KillCount);
    }

    [Fact]
    public void Ground_hurts_who_stands_in_it_and_ends_with_its_owner()
    {
        var owner = _arena.Dummy(8, hp: 1_000_000);
        Arena.SetStats(owner, (EStat.Damage, 100));
        var action = new MonsterAction_DOTGround { damageAffector = new SceneObject("skill").Add<DamageTargetAffector>(), key = 71015 };
        action.Activate(owner).Object.Position = _arena.Center; // lasts 5 s, with a hit every 0.5 s
        var friend = _arena.Dummy(0.5f);
        HeadlessHost.Run(2.1f);
        Assert.Equal((_arena.Hero.MaxHp - 200, 1000), (_arena.Hero.Hp, friend.Hp));

        owner.Dead(); // the ground keeps burning after its owner's death
        action.damageAffector.Object.Destroy();
        HeadlessHost.Run(1);
        Assert.Equal(_arena.Hero.MaxHp - 300, _arena.Hero.Hp);
        HeadlessHost.Run(3);
        Assert.Null(action.dot);
    }

    [Fact]
    public void Mines_wait_for_somebody_and_break_on_walls()
    {
        var blast = new SceneObject("skill").Add<DamageRangeAffector>();
        blast.Initialize(_arena.Hero, null);
        var laying = new SkillAction_Triggerable { damageAffector = blast, projKey = 70015 };
        var mine = laying.Activate(_arena.Center + new Vector2(4, 0));
        HeadlessHost.Run(1);
        Assert.True(mine.Active);
        var victim = _arena.Dummy(4.5f);
        HeadlessHost.Run(0.15f);
        Assert.Equal((true, 1000), (mine.Active, victim.Hp));
        HeadlessHost.Run(0.15f);
        Assert.Equal((false, true), (mine.Active, victim.Hp < 1000));

        var wall = Wall(_arena.Game.CurrentMap, _arena.Center);
        var broken = laying.Activate(wall);
        HeadlessHost.Run(0.5f);
        Assert.False(broken.Active);
    }

    internal static Vector2 Wall(Map map, Vector2 from)
    {
        var place = from;
        while (map.GetTileType(place) != ETileType.Wall)
            place.Y -= 0.25f;
        return place;
    }
}
