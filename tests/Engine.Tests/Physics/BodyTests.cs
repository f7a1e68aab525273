using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

public sealed class BodyTests : PhysicsTestBase
{
    [Fact]
    public void A_body_moves_with_its_velocity_unless_the_game_is_paused()
    {
        var body = AddBody(0, 0);
        body.Velocity = new Vector2(2, 1);
        Step(50);
        AssertNear(new Vector2(2, 1), body.Position);
        Time.Scale = 0;
        Step(50);
        AssertNear(new Vector2(2, 1), body.Position);
    }

    [Fact]
    public void A_wall_stops_a_body_and_lets_it_slide()
    {
        AddWall(2, 0, 1, 10);
        var body = AddBody(0, 0, radius: 0.5f);
        for (var i = 0; i < 100; i++)
        {
            body.Velocity = new Vector2(3, 1);
            Step();
        }
        AssertNear(new Vector2(1, 2), body.Position);
        AssertNear(new Vector2(0, 1), body.Velocity);
    }

    [Theory]
    [InlineData(3f)]
    [InlineData(40f)]
    public void Bodies_slide_along_tiles_without_getting_stuck_or_passing_through(float speed)
    {
        AddTiles(
            "..........",
            "..........",
            "##########");
        var body = AddBody(1, 1.5f, radius: 0.4f);
        var before = body.Position;
        for (var i = 0; i < 8 / (speed * Time.PhysicsStep); i++)
        {
            body.Velocity = new Vector2(speed, -speed);
            Step();
            Assert.True(body.Position.X > before.X, $"stuck at {body.Position}");
            Assert.True(body.Position.Y > 1.39f, $"sank to {body.Position}");
            before = body.Position;
        }
        Assert.Equal(1.4f, body.Position.Y, 2);
    }

    [Fact]
    public void A_body_inside_a_wall_is_pushed_out_at_the_nearest_side()
    {
        AddTiles(
            ".....",
            ".###.",
            ".###.",
            ".###.",
            ".....");
        var body = AddBody(3.4f, 2.5f, radius: 0.4f);
        Step(2);
        AssertNear(new Vector2(4.4f, 2.5f), body.Position);
    }

    [Fact]
    public void Bodies_push_each_other_according_to_their_mass()
    {
        var heavy = AddBody(0, 0, radius: 0.5f);
        var light = AddBody(0.5f, 0, radius: 0.5f);
        heavy.Mass = 3;
        Step(20);
        Assert.InRange(Vector2.Distance(heavy.Position, light.Position), 0.98f, 1.01f);
        Assert.Equal(3, -light.Position.X / heavy.Position.X + 0.5f / heavy.Position.X, 1);
    }

    [Fact]
    public void Boxes_collide_like_circles()
    {
        AddTiles(
            "....#",
            "....#",
            "....#");
        var box = AddShape(new BoxCollider { Size = Vector2.One }, 3, 1.5f);
        var ball = AddBody(-0.5f, 1.5f, radius: 0.5f);
        for (var i = 0; i < 100; i++)
        {
            box.Velocity = ball.Velocity = new Vector2(2, 0);
            Step();
        }
        AssertNear(new Vector2(3.5f, 1.5f), box.Position);
        Assert.InRange(ball.Position.X, 2.4f, 2.6f);

        static Body AddShape(Collider shape, float x, float y)
        {
            var it = new SceneObject("shape") { LocalPosition = new Vector2(x, y) };
            it.Add(shape);
            return it.Add<Body>();
        }
    }

    [Fact]
    public void Overlapping_bodies_spread_out_deterministically()
    {
        var first = Spread();
        HeadlessHost.Reset();
        Assert.Equal(first, Spread());
        for (var i = 0; i < first.Length; i++)
            for (var k = 0; k < i; k++)
                Assert.True(Vector2.Distance(first[i], first[k]) > 0.55f);

        static Vector2[] Spread()
        {
            var crowd = Enumerable.Range(0, 60).Select(_ => AddBody(5, 5, radius: 0.3f)).ToArray();
            Step(50);
            return [.. crowd.Select(it => it.Position)];
        }
    }

    [Fact]
    public void Bodies_on_layers_without_contacts_pass_through_each_other()
    {
        var (ghost, wall) = (Layers.GetIndex("Ghost"), Layers.GetIndex("Wall"));
        AddWall(2, 0, 1, 10);
        var body = AddBody(0, 0, layer: "Ghost");
        body.Velocity = new Vector2(4, 0);
        PhysicsWorld.SetLayerCollision(ghost, wall, false);
        try
        {
            Step(50);
        }
        finally
        {
            PhysicsWorld.SetLayerCollision(ghost, wall, true);
        }
        AssertNear(new Vector2(4, 0), body.Position);
    }

    [Fact]
    public void A_moving_body_is_drawn_interpolated_between_its_last_two_steps()
    {
        var body = AddBody(0, 0);
        body.Velocity = new Vector2(1, 0);
        var child = new SceneObject("picture", body.Object);
        float last = 0;
        for (var frame = 0; frame < 60; frame++)
        {
            GameLoop.RunFrame(1 / 60f);
            var drawn = child.RenderPosition.X;
            if (frame > 2)
                Assert.Equal(1 / 60f, drawn - last, 4);
            last = drawn;
        }
        body.Position = new Vector2(9, 9);
        GameLoop.RunFrame(0.001f);
        Assert.Equal(new Vector2(9, 9), child.RenderPosition);
    }

    private static void AssertNear(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.02f, $"{actual} instead of {expected}");
}
