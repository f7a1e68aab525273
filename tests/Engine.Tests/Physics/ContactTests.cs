using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

public sealed class ContactTests : PhysicsFixture
{
    [Fact]
    public void A_trigger_laid_under_someone_notices_him_in_the_next_step_only()
    {
        Actor(0, 0, name: "hero");
        var ground = Trigger(0.5f, 0, 1);
        Assert.Equal("", ground.Heard);
        Step();
        Assert.Equal("+hero", ground.Heard);
        Step(5);
        Assert.Equal("", ground.Heard);
        ground.Object.Position = new Vector2(5, 0);
        Assert.Equal("", ground.Heard);
        Step();
        Assert.Equal("-hero", ground.Heard);
    }

    public static TheoryData<string, Action<Body>> Leaving => new()
    {
        { "collider off", body => body.Object.Get<CircleCollider>()!.Enabled = false },
        { "object off", body => body.Object.SetActive(false) },
        { "destroyed", body => body.Object.DestroyNow() },
        { "moved away", body => body.Position = new Vector2(50, 0) },
    };

    [Theory]
    [MemberData(nameof(Leaving))]
    public void Who_is_gone_is_told_as_an_end(string how, Action<Body> leave)
    {
        var hero = Actor(0, 0, name: "hero");
        var ground = Trigger(0, 0, 1);
        Step();
        Assert.Equal("+hero", ground.Heard);
        leave(hero);
        Assert.Equal("", ground.Heard);
        Step();
        Assert.True(ground.Heard == "-hero", how);
    }

    [Fact]
    public void A_pooled_object_that_comes_back_between_two_steps_leaves_and_enters()
    {
        var monster = Actor(0, 0, name: "monster");
        var ground = Trigger(0, 0, 1);
        var own = monster.Object.Add<Listener>();
        Step();
        Assert.Equal(("+monster", "+trigger"), (ground.Heard, own.Heard));
        monster.Object.SetActive(false);
        monster.Object.SetActive(true);
        Step();
        // After its reuse, the pooled object isn't notified about the end of its previous contacts.
        Assert.Equal(("-monster +monster", "+trigger"), (ground.Heard, own.Heard));

        ground.Object.SetActive(false);
        ground.Object.SetActive(true);
        Step();
        Assert.Equal(("+monster", "-trigger +trigger"), (ground.Heard, own.Heard));
    }

    [Fact]
    public void Two_triggers_notice_each_other_once_and_solid_ones_say_nothing()
    {
        var one = Trigger(0, 0, 1, "one");
        var two = Trigger(1, 0, 1, "two");
        var solid = Actor(10, 0).Object.Add<Listener>();
        Actor(10.1f, 0);
        Step(3);
        Assert.Equal(("+two", "+one", ""), (one.Heard, two.Heard, solid.Heard));
    }

    [Fact]
    public void The_body_above_a_collider_hears_of_it_and_not_of_its_own_parts()
    {
        var hero = Actor(0, 0, name: "hero");
        var listener = hero.Object.Add<Listener>();
        listener.Enabled = false; // contacts are reported to disabled components too
        var reach = new SceneObject("reach", hero.Object);
        var circle = reach.Add(new CircleCollider { Radius = 1, IsTrigger = true });
        Trigger(3, 0, 0.5f, "coin");
        Step();
        Assert.Equal("", listener.Heard);
        circle.Radius = 3;
        Step();
        Assert.Equal("+coin", listener.Heard);
    }

    [Fact]
    public void Listeners_may_destroy_disable_and_make_things()
    {
        var shot = Trigger(0, 0, 2, "shot");
        var monsters = Enumerable.Range(0, 6).Select(i => Actor(i * 0.3f - 0.75f, 0, 0.1f, $"m{i}")).ToArray();
        shot.OnBegin = other =>
        {
            if (other.Object.Name == "m0")
            {
                monsters[3].Object.SetActive(false);
                Trigger(0, 0, 1, "late");
            }
            (other.Object.Name == "late" ? shot : (Component)other).Object.DestroyNow();
        };
        Step();
        Assert.Equal("+m0 +m1 +m2 +m4 +m5", shot.Heard);
        Step(3);
        Assert.Equal("-m0 -m1 -m2 -m4 -m5 +late", shot.Heard);
        Assert.True(shot.IsDestroyed);
    }

    [Fact]
    public void A_new_scene_hears_nothing_of_the_old_one()
    {
        var lasting = Trigger(0, 0, 1, "lasting");
        Scenes.Persist(lasting.Object);
        Scenes.Register("old", () => Actor(0, 0, name: "old"));
        Scenes.Register("new", () => Trigger(0, 0, 1, "fresh"));
        Scenes.Load("old");
        Step();
        Scenes.Load("new");
        var fresh = Scenes.Roots[0].Get<Listener>()!;
        Step();
        Assert.Equal(("+old -old +fresh", "+lasting"), (lasting.Heard, fresh.Heard));
    }
}
