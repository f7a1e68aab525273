using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

public sealed class BodyTests : PhysicsFixture
{
    [Fact]
    public void A_body_moves_with_its_velocity_and_stands_still_with_the_world()
    {
        var body = Actor(0, 0);
        body.Velocity = new Vector2(2, 1);
        Step(50);
        Near(new Vector2(2, 1), body.Position);
        Time.Scale = 0;
        Step(50);
        Near(new Vector2(2, 1), body.Position);
    }

    [Fact]
    public void A_wall_stops_a_body_and_lets_it_slide()
    {
        Wall(2, 0, 1, 10);
        var body = Actor(0, 0, radius: 0.5f);
        for (var i = 0; i < 100; i++)
        {
            body.Velocity = new Vector2(3, 1);
            Step();
        }
        Near(new Vector2(1, 2), body.Position);
        Near(new Vector2(0, 1), body.Velocity);
    }

    [Theory]
    [InlineData(3f)]
    [InlineData(40f)]
    public void Nobody_stumbles_along_tiles_or_jumps_through_them(float speed)
    {
        Tiles(
            "..........",
            "..........",
            "##########");
        var body = Actor(1, 1.5f, radius: 0.4f);
        var before = body.Position;
        for (var i = 0; i < 8 / (speed * Time.Step); i++)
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
    public void Who_is_put_into_a_thick_wall_comes_out_at_the_nearest_side()
    {
        Tiles(
            ".....",
            ".###.",
            ".###.",
            ".###.",
            ".....");
        var body = Actor(3.4f, 2.5f, radius: 0.4f);
        Step(2);
        Near(new Vector2(4.4f, 2.5f), body.Position);
    }

    [Fact]
    public void Bodies_push_each_other_by_their_weight()
    {
        var heavy = Actor(0, 0, radius: 0.5f);
        var light = Actor(0.5f, 0, radius: 0.5f);
        heavy.Mass = 3;
        Step(20);
        Assert.InRange(Vector2.Distance(heavy.Position, light.Position), 0.98f, 1.01f);
        Assert.Equal(3, -light.Position.X / heavy.Position.X + 0.5f / heavy.Position.X, 1);
    }

    [Fact]
    public void Boxes_and_triangles_stop_and_push_like_circles()
    {
        Tiles(
            "....#",
            "....#",
            "....#");
        var box = Shaped(new BoxCollider { Size = Vector2.One }, 3, 1.5f);
        var triangle = Shaped(new PolygonCollider { Points = [new(-0.5f, 0.5f), new(0.5f, 0), new(-0.5f, -0.5f)] }, 1, 1.5f);
        var ball = Actor(-0.5f, 1.5f, radius: 0.5f);
        for (var i = 0; i < 100; i++)
        {
            box.Velocity = triangle.Velocity = ball.Velocity = new Vector2(2, 0);
            Step();
        }
        Near(new Vector2(3.5f, 1.5f), box.Position);
        Assert.InRange(triangle.Position.X, 2.4f, 2.6f);
        Assert.InRange(ball.Position.X, 1.4f, 1.6f);

        static Body Shaped(Collider shape, float x, float y)
        {
            var it = new SceneObject("shape") { LocalPosition = new Vector2(x, y) };
            it.Add(shape);
            return it.Add<Body>();
        }
    }

    [Fact]
    public void A_crowd_on_one_spot_spreads_out_the_same_way_each_time()
    {
        var first = Spread();
        HeadlessHost.Begin();
        Assert.Equal(first, Spread());
        for (var i = 0; i < first.Length; i++)
            for (var k = 0; k < i; k++)
                Assert.True(Vector2.Distance(first[i], first[k]) > 0.55f);

        static Vector2[] Spread()
        {
            var crowd = Enumerable.Range(0, 60).Select(_ => Actor(5, 5, radius: 0.3f)).ToArray();
            Step(50);
            return [.. crowd.Select(it => it.Position)];
        }
    }

    [Fact]
    public void Layers_that_do_not_meet_pass_through_each_other()
    {
        var (ghost, wall) = (Layers.Index("Ghost"), Layers.Index("Wall"));
        Wall(2, 0, 1, 10);
        var body = Actor(0, 0, layer: "Ghost");
        body.Velocity = new Vector2(4, 0);
        PhysicsWorld.SetContact(ghost, wall, false);
        try
        {
            Step(50);
        }
        finally
        {
            PhysicsWorld.SetContact(ghost, wall, true);
        }
        Near(new Vector2(4, 0), body.Position);
    }

    [Fact]
    public void A_moving_body_is_drawn_between_its_last_two_steps()
    {
        var body = Actor(0, 0);
        body.Velocity = new Vector2(1, 0);
        var picture = new SceneObject("picture", body.Object);
        float last = 0;
        for (var frame = 0; frame < 60; frame++)
        {
            Loop.Frame(1 / 60f);
            var drawn = picture.SeenPosition.X;
            if (frame > 2)
                Assert.Equal(1 / 60f, drawn - last, 4);
            last = drawn;
        }
        body.Position = new Vector2(9, 9);
        Loop.Frame(0.001f);
        Assert.Equal(new Vector2(9, 9), picture.SeenPosition);
    }

    private static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.02f, $"{actual} instead of {expected}");
}
