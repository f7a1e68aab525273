using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class ProjectileTests : IDisposable
{
    private readonly Arena _arena = new();

    public void Dispose() => _arena.Dispose();

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 2)]
    [InlineData(-1, 3)]
    public void A_shot_pierces_the_number_of_monsters_given_in_its_table_row(int pierce, int hitCount)
    {
        MonsterController[] monsters = [_arena.SpawnDummy(2), _arena.SpawnDummy(4), _arena.SpawnDummy(6)];
        var shot = Shoot(new ProjectileInfo { speed = 1000, scale = 20, pierce = pierce }, Vector2.UnitX);
        HeadlessHost.RunFor(1);
        Assert.Equal((hitCount, pierce < 0), (monsters.Count(it => it.Hp < 1000), shot.IsRunning));
    }

    [Fact]
    public void A_shot_hits_one_monster_per_frame_and_none_of_its_own_side()
    {
        var (first, second) = (_arena.SpawnDummy(2, 0.2f), _arena.SpawnDummy(2, -0.2f));
        Shoot(new ProjectileInfo { speed = 1000, scale = 20, pierce = -1 }, Vector2.UnitX);
        Assert.True(HeadlessHost.RunUntil(() => CountHitMonsters() > 0, 1));
        Assert.Equal(1, CountHitMonsters());
        HeadlessHost.RunFrames(1);
        Assert.Equal(2, CountHitMonsters()); // touched in the same frame as the first, hit in the next

        var monsterShot = new ProjectileInfo { speed = 1000, scale = 20 };
        Shoot(monsterShot, Vector2.UnitX, first);
        var (heroHp, minHp) = (_arena.Hero.Hp, Math.Min(first.Hp, second.Hp));
        HeadlessHost.RunFor(0.2f);
        Assert.Equal((0, true), (new[] { first, second }.Count(it => it.Hp < minHp), _arena.Hero.Hp < heroHp));

        int CountHitMonsters() => new[] { first, second }.Count(it => it.Hp < 1000);
    }

    /// <summary>The hero stands directly at a wall, on his left or right, and shoots parallel to the wall, then at it.</summary>
    [Theory]
    [InlineData("Skills/Skill_Sniper", -1)]
    [InlineData("Skills/Skill_Sniper", 1)]
    [InlineData("Skills/Skill_Shotgun", 1)]
    [InlineData("Skills/Skill_Pistol", 1)]
    public void Shots_can_fly_along_a_wall_and_end_when_their_center_hits_one(string gun, int side)
    {
        var hero = _arena.Hero;
        Assert.True(PhysicsWorld.RayCast(_arena.Center, new Vector2(0, side), 50, Layer.WallLayer, out var wall));
        var offsetY = wall.Point.Y - _arena.Center.Y - side * (hero.Radius + 0.05f);
        var target = _arena.SpawnDummy(3, offsetY, hp: 1_000_000);
        hero.SetPosition(_arena.Center + new Vector2(0, offsetY));
        hero.Movement.Front = Vector2.UnitX;
        _arena.Learn(Table.Skill.Values.First(row => row.res == gun).key_number);
        HeadlessHost.RunFor(3);
        Assert.True(target.Hp < target.MaxHp);

        var wideShot = Shoot(new ProjectileInfo { speed = 500, scale = 85, destroy_hit_wall = true }, new Vector2(0, side));
        var lastY = 0f;
        Assert.True(HeadlessHost.RunUntil(() =>
        {
            lastY = wideShot.IsRunning ? wideShot.Object.Position.Y : lastY;
            return !wideShot.IsRunning;
        }, 10));
        Assert.Equal(wall.Point.Y, lastY, 0.15f);
    }

    /// <summary>The first shot is steered around a rock. The second one must hit a rock even at a low frame rate.</summary>
    [Fact]
    public void A_shot_is_stopped_by_every_wall_on_its_path_and_by_no_others()
    {
        var row = new ProjectileInfo { speed = 1000, scale = 20, destroy_hit_wall = true };
        CreateRock(3, 0, 2);
        var steeredShot = Shoot(row, Vector2.UnitY);
        HeadlessHost.RunFrames(6);
        Steer(3.9f, 1);
        Steer(3.9f, 0.55f);
        Steer(8, 0.55f);
        Assert.Equal((true, 8), (steeredShot.IsRunning, MathF.Round(steeredShot.Object.Position.X - _arena.Center.X)));

        CreateRock(-0.9f, 0, 1);
        var fastShot = Shoot(row, -Vector2.UnitX);
        for (var left = 5; left > 0 && fastShot.IsRunning; left--)
            HeadlessHost.RunFrames(1, 1 / 15f);
        Assert.Equal((false, -0.4f), (fastShot.IsRunning, MathF.Round(fastShot.Object.Position.X - _arena.Center.X, 2)));

        void CreateRock(float x, float y, float width)
        {
            var rock = new SceneObject("rock") { Tag = "wall", Layer = Layers.GetIndex(Layer.Wall), Position = _arena.Center + new Vector2(x, y) };
            rock.Add<BoxCollider>().Size = new Vector2(width, 1);
        }

        void Steer(float x, float y)
        {
            var offset = _arena.Center + new Vector2(x, y) - steeredShot.Object.Position;
            ((LinearMove)steeredShot.mover).Velocity = Vector2.Normalize(offset) * 10;
            HeadlessHost.RunFrames((int)MathF.Round(offset.Length() * 6));
        }
    }

    [Fact]
    public void A_shot_at_its_destination_is_hidden_but_still_hits_the_monsters_it_touched()
    {
        var crowd = new[] { -0.9f, -0.3f, 0.3f, 0.9f }.Select(y => _arena.SpawnDummy(3, y)).ToList();
        var shot = Shoot(new ProjectileInfo { type = EProjectileType.proj_destination, speed = 6000, scale = 85, pierce = -1 }, new Vector2(4, 0));
        Assert.True(HeadlessHost.RunUntil(() => shot.Renderer is null, 1));
        Assert.Contains(crowd, it => it.Hp == it.MaxHp);
        var late = _arena.SpawnDummy(4);
        Assert.True(HeadlessHost.RunUntil(() => !shot.IsRunning, 1));
        Assert.All(crowd, it => Assert.True(it.Hp < it.MaxHp));
        Assert.Equal(late.MaxHp, late.Hp);
    }

    [Fact]
    public void A_reused_shot_keeps_nothing_of_its_last_flight()
    {
        var row = new ProjectileInfo { type = EProjectileType.proj_guided, speed = 100, scale = 20 };
        var first = Shoot(row, Vector2.UnitX, _arena.SpawnDummy(5));
        (first.destroyTime, first.EndAffector) = (0.5f, first.HitAffector);
        Assert.NotNull(((TargetMove)first.mover).Target);
        HeadlessHost.RunFor(0.6f);
        Assert.False(first.IsRunning);
        var second = Shoot(row, -Vector2.UnitX);
        Assert.Same(first, second);
        Assert.Equal((10, null, null), (second.destroyTime, second.EndAffector, ((TargetMove)second.mover).Target));
        HeadlessHost.RunFor(1);
        // The shot flies straight, although the object was a monster's homing shot before.
        Assert.Equal(-1, second.Object.Position.X - _arena.Center.X, 1);
    }

    [Fact]
    public void Walls_stop_a_shot_or_make_it_bounce()
    {
        var down = -Vector2.UnitY;
        var stopped = Shoot(new ProjectileInfo { speed = 1000, scale = 20, destroy_hit_wall = true }, down);
        var bouncing = Shoot(new ProjectileInfo { type = EProjectileType.proj_linear_reflect, speed = 1000, scale = 20, destroy_bounce = 1, rotate_forward = true }, down);
        HeadlessHost.RunUntil(() => !stopped.IsRunning, 3);
        HeadlessHost.RunFor(0.2f);
        Assert.Equal((false, true, 10), (stopped.IsRunning, bouncing.IsRunning, ((LinearMove)bouncing.mover).Velocity.Y));
        Assert.True(HeadlessHost.RunUntil(() => !bouncing.IsRunning, 5), "The second bounce did not destroy the projectile.");
    }

    /// <summary>Checks the distance from the hero after half a second and after a second. The target is 4 units away.</summary>
    [Theory]
    [InlineData(EProjectileType.proj_linear, 400, 2, 4)]
    [InlineData(EProjectileType.proj_destination, 400, 2, 4)]
    [InlineData(EProjectileType.proj_return, 500, 5, 0)] // flies its full range and back in a second
    public void Shots_are_at_the_expected_distance_over_time(EProjectileType type, int speed, float half, float whole)
    {
        var shot = Shoot(new ProjectileInfo { type = type, speed = speed, scale = 20, lifetime = 1000, pierce = -1 }, new Vector2(4, 0));
        HeadlessHost.RunFrames(30);
        Assert.Equal(half, shot.Object.Position.X - _arena.Center.X, 1);
        HeadlessHost.RunFrames(29);
        Assert.Equal(whole, shot.Object.Position.X - _arena.Center.X, 0.4f);
        HeadlessHost.RunFrames(3);
        Assert.Equal(type == EProjectileType.proj_linear, shot.IsRunning);
    }

    [Fact]
    public void Homing_shots_turn_to_the_hero()
    {
        var owl = _arena.SpawnDummy(0, 5);
        var shot = Shoot(new ProjectileInfo { type = EProjectileType.proj_guided, speed = 300, scale = 20 }, new Vector2(1, 0), owl, owl.Position);
        var move = (TargetMove)shot.mover;
        HeadlessHost.RunFrames(1); // 90 degrees off target, the shot turns by 75 degrees per second
        Assert.Equal(-75 / 60f, Util.SignedAngle(move.Velocity), 1);
        var heroHp = _arena.Hero.Hp;
        Assert.True(HeadlessHost.RunUntil(() => _arena.Hero.Hp < heroHp, 5));
    }

    private Projectile Shoot(ProjectileInfo row, Vector2 offset, Damageable? shooter = null, Vector2? from = null)
    {
        row.resource_path = "Projectile/bullet";
        row.alignment = shooter is null ? EAlignment.player : EAlignment.monster;
        var start = from ?? _arena.Center + (shooter is null ? Vector2.Zero : offset * -1.5f);
        var shot = row.CreateProjectile(start);
        var affector = new SceneObject("skill").Add<DamageTargetAffector>();
        affector.Initialize(shooter ?? _arena.Hero, null);
        (shot.Shooter, shot.HitAffector) = (shooter ?? _arena.Hero, affector);
        affector.Object.Add<ProjectileLauncher>().Fire(shot, start, start + offset);
        return shot;
    }
}
