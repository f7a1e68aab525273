using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

public sealed class QueryTests : PhysicsTestBase
{
    private readonly List<Collider> _results = [];

    [Fact]
    public void A_circle_query_returns_the_nearest_first_up_to_the_limit()
    {
        foreach (var x in new[] { 3f, 1, 2, -1, 9 })
            AddBody(x, 0, 0.3f, $"{x}");
        AddBody(0.5f, 0, 0.3f, "other", "Other");
        AddTrigger(0, 0, 1);
        Assert.Equal(4, PhysicsWorld.OverlapCircle(Vector2.Zero, 2.8f, Layers.GetMask("Default"), _results));
        Assert.Equal("1 -1 2 3", ResultNames);
        PhysicsWorld.OverlapCircle(Vector2.Zero, 2.8f, Layers.GetMask("Default"), _results, maxCount: 2);
        Assert.Equal("1 -1", ResultNames);
        PhysicsWorld.OverlapCircle(Vector2.Zero, 1, PhysicsWorld.AllLayers, _results, includeTriggers: true);
        Assert.Equal("trigger other 1 -1", ResultNames);
    }

    [Fact]
    public void Queries_respect_changes_immediately()
    {
        var body = AddBody(0, 0);
        body.Position = new Vector2(20, 0);
        Assert.Equal(0, PhysicsWorld.OverlapCircle(Vector2.Zero, 1, PhysicsWorld.AllLayers, _results));
        Assert.Equal(1, PhysicsWorld.OverlapCircle(new Vector2(20, 0), 1, PhysicsWorld.AllLayers, _results));
        body.Object.LocalScale = new Vector2(10);
        Assert.Equal(1, PhysicsWorld.OverlapCircle(new Vector2(16.5f, 0), 0.1f, PhysicsWorld.AllLayers, _results));
        body.Object.SetActive(false);
        Assert.Equal(0, PhysicsWorld.OverlapCircle(new Vector2(20, 0), 1, PhysicsWorld.AllLayers, _results));
    }

    // The blade extends from its holder 3 units forward and half a unit to each side.
    [Theory]
    [InlineData(0, 1, 2.5f, 0, true)]
    [InlineData(0, -1, 2.5f, 0, false)]
    [InlineData(0, -1, -2.5f, 0, true)]
    [InlineData(90, 1, 0, 2.5f, true)]
    [InlineData(90, 1, 2.5f, 0, false)]
    [InlineData(45, 1, 1.9f, 1.9f, true)]
    [InlineData(45, 1, 1.9f, 0.4f, false)]
    [InlineData(0, 2, 5.5f, 0.9f, true)]
    public void A_box_collider_is_rotated_scaled_and_mirrored_with_its_object(float angle, float scale, float x, float y, bool hit)
    {
        var holder = new SceneObject("holder") { LocalRotation = angle, LocalScale = new Vector2(scale, MathF.Abs(scale)) };
        var blade = new SceneObject("blade", holder).Add(new BoxCollider { Size = new Vector2(3, 1), Offset = new Vector2(1.5f, 0), IsTrigger = true });
        blade.Enabled = false;
        AddBody(x, y, 0.1f);
        Assert.Equal(hit ? 1 : 0, PhysicsWorld.Overlap(blade, PhysicsWorld.AllLayers, _results));
    }

    [Fact]
    public void Rays_hit_the_first_wall()
    {
        AddWall(5, 0, 2, 2);
        AddWall(10, 0, 2, 2);
        AddBody(2, 0);
        var walls = Layers.GetMask("Wall");
        Assert.True(PhysicsWorld.RayCast(Vector2.Zero, new Vector2(3, 0), 8, walls, out var hit));
        Assert.Equal((new Vector2(4, 0), new Vector2(-1, 0), 4f), (hit.Point, hit.Normal, hit.Distance));
        Assert.False(PhysicsWorld.RayCast(Vector2.Zero, Vector2.UnitX, 3.9f, walls, out _));
        Assert.True(PhysicsWorld.LineCast(new Vector2(5, 9), new Vector2(5, -9), walls, out hit));
        Assert.Equal(new Vector2(5, 1), hit.Centroid);
        Assert.False(PhysicsWorld.LineCast(Vector2.Zero, Vector2.Zero, walls, out _));
    }

    [Fact]
    public void A_ball_bounces_between_tiles_and_never_enters_them()
    {
        AddTiles(
            "########",
            "#......#",
            "#..##..#",
            "#..##..#",
            "#......#",
            "########");
        var walls = Layers.GetMask("Wall");
        var (position, velocity) = (new Vector2(1.9f, 1.7f), new Vector2(7, 4.3f));
        var bounces = 0;
        for (var i = 0; i < 3000; i++)
        {
            const float frame = 1 / 60f;
            if (PhysicsWorld.CircleCast(position, 0.4f, velocity, velocity.Length() * frame, walls, out var hit))
            {
                Assert.True(Vector2.Dot(hit.Normal, velocity) < 0);
                velocity -= 2 * Vector2.Dot(velocity, hit.Normal) * hit.Normal;
                bounces++;
            }
            position += velocity * frame;
            PhysicsWorld.OverlapCircle(position, 0.2f, walls, _results);
            Assert.True(_results.Count == 0, $"in the wall at {position} after {bounces} bounces");
        }
        Assert.InRange(bounces, 60, 400);
    }

    [Fact]
    public void A_cast_from_inside_a_body_returns_the_normal_that_leads_out()
    {
        AddBody(0, 0, 0.5f);
        Assert.True(PhysicsWorld.CircleCast(new Vector2(-0.6f, 0), 0.5f, Vector2.UnitX, 0.1f, PhysicsWorld.AllLayers, out var hit));
        Assert.Equal((new Vector2(-1, 0), 0f), (hit.Normal, hit.Distance));
        Assert.False(PhysicsWorld.CircleCast(new Vector2(-0.6f, 0), 0.5f, -Vector2.UnitX, 0.1f, PhysicsWorld.AllLayers, out _));
    }

    private string ResultNames => string.Join(' ', _results.Select(it => it.Object.Name));
}
