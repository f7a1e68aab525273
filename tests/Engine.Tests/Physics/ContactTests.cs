using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

public sealed class ContactTests : PhysicsTestBase
{
    [Fact]
    public void A_trigger_placed_on_a_body_reports_it_in_the_next_physics_step()
    {
        AddBody(0, 0, name: "hero");
        var trigger = AddTrigger(0.5f, 0, 1);
        Assert.Equal("", trigger.NewContacts);
        Step();
        Assert.Equal("+hero", trigger.NewContacts);
        Step(5);
        Assert.Equal("", trigger.NewContacts);
        trigger.Object.Position = new Vector2(5, 0);
        Assert.Equal("", trigger.NewContacts);
        Step();
        Assert.Equal("-hero", trigger.NewContacts);
    }

    public static TheoryData<string, Action<Body>> WaysToLeave => new()
    {
        { "collider off", body => body.Object.Get<CircleCollider>()!.Enabled = false },
        { "object off", body => body.Object.SetActive(false) },
        { "destroyed", body => body.Object.DestroyNow() },
        { "moved away", body => body.Position = new Vector2(50, 0) },
    };

    [Theory]
    [MemberData(nameof(WaysToLeave))]
    public void Every_way_to_leave_a_trigger_ends_the_contact(string how, Action<Body> leave)
    {
        var hero = AddBody(0, 0, name: "hero");
        var trigger = AddTrigger(0, 0, 1);
        Step();
        Assert.Equal("+hero", trigger.NewContacts);
        leave(hero);
        Assert.Equal("", trigger.NewContacts);
        Step();
        Assert.True(trigger.NewContacts == "-hero", how);
    }

    [Fact]
    public void A_pooled_object_reused_between_two_steps_leaves_and_enters_again()
    {
        var monster = AddBody(0, 0, name: "monster");
        var trigger = AddTrigger(0, 0, 1);
        var own = monster.Object.Add<ContactRecorder>();
        Step();
        Assert.Equal(("+monster", "+trigger"), (trigger.NewContacts, own.NewContacts));
        monster.Object.SetActive(false);
        monster.Object.SetActive(true);
        Step();
        // After its reuse, the pooled object isn't notified about the end of its previous contacts.
        Assert.Equal(("-monster +monster", "+trigger"), (trigger.NewContacts, own.NewContacts));

        trigger.Object.SetActive(false);
        trigger.Object.SetActive(true);
        Step();
        Assert.Equal(("+monster", "-trigger +trigger"), (trigger.NewContacts, own.NewContacts));
    }

    [Fact]
    public void Two_triggers_report_each_other_once_and_solid_bodies_report_nothing()
    {
        var one = AddTrigger(0, 0, 1, "one");
        var two = AddTrigger(1, 0, 1, "two");
        var solid = AddBody(10, 0).Object.Add<ContactRecorder>();
        AddBody(10.1f, 0);
        Step(3);
        Assert.Equal(("+two", "+one", ""), (one.NewContacts, two.NewContacts, solid.NewContacts));
    }

    [Fact]
    public void A_body_gets_the_contacts_of_its_child_colliders_but_none_with_itself()
    {
        var hero = AddBody(0, 0, name: "hero");
        var listener = hero.Object.Add<ContactRecorder>();
        listener.Enabled = false; // contacts are reported to disabled components too
        var reach = new SceneObject("reach", hero.Object);
        var circle = reach.Add(new CircleCollider { Radius = 1, IsTrigger = true });
        AddTrigger(3, 0, 0.5f, "coin");
        Step();
        Assert.Equal("", listener.NewContacts);
        circle.Radius = 3;
        Step();
        Assert.Equal("+coin", listener.NewContacts);
    }

    [Fact]
    public void Contact_listeners_can_destroy_disable_and_create_objects()
    {
        var shot = AddTrigger(0, 0, 2, "shot");
        var monsters = Enumerable.Range(0, 6).Select(i => AddBody(i * 0.3f - 0.75f, 0, 0.1f, $"m{i}")).ToArray();
        shot.OnBegin = other =>
        {
            if (other.Object.Name == "m0")
            {
                monsters[3].Object.SetActive(false);
                AddTrigger(0, 0, 1, "late");
            }
            (other.Object.Name == "late" ? shot : (Component)other).Object.DestroyNow();
        };
        Step();
        Assert.Equal("+m0 +m1 +m2 +m4 +m5", shot.NewContacts);
        Step(3);
        Assert.Equal("-m0 -m1 -m2 -m4 -m5 +late", shot.NewContacts);
        Assert.True(shot.IsDestroyed);
    }

    [Fact]
    public void A_new_scene_gets_no_contacts_of_the_old_one()
    {
        var lasting = AddTrigger(0, 0, 1, "lasting");
        Scenes.Persist(lasting.Object);
        Scenes.Register("old", () => AddBody(0, 0, name: "old"));
        Scenes.Register("new", () => AddTrigger(0, 0, 1, "fresh"));
        Scenes.Load("old");
        Step();
        Scenes.Load("new");
        var fresh = Scenes.Roots[0].Get<ContactRecorder>()!;
        Step();
        Assert.Equal(("+old -old +fresh", "+lasting"), (lasting.NewContacts, fresh.NewContacts));
    }
}
