using System.Numerics;

namespace Emberwatch.Engine.Tests.Animation;

public sealed class AnimatorTests : IClassFixture<RigFolder>
{
    public AnimatorTests(RigFolder _) => HeadlessHost.Begin();

    [Fact]
    public void A_state_plays_from_its_start_and_is_known_at_once()
    {
        var (animator, _) = Imp();
        Assert.Equal(("idle", 1f), (animator.State(), animator.StateLength));
        Assert.True(animator.Play("hit"));
        Assert.Equal(("hit", 0.4f, false), (animator.State(), animator.StateLength, animator.Finished()));
        HeadlessHost.Run(0.3f);
        animator.Play("hit");
        HeadlessHost.Run(0.3f);
        Assert.False(animator.Finished());
        HeadlessHost.Run(0.2f);
        Assert.True(animator.Finished());

        Assert.False(animator.Play("dance"));
        Assert.Equal(("hit", 0f, false), (animator.State(), animator.ClipLength("dance"), animator.Has("dance")));
    }

    [Fact]
    public void An_animator_leaves_drawings_that_have_their_own_alone()
    {
        var (animator, view) = Imp();
        var outer = new SceneObject("outer").Add<Animator>();
        view.Object.SetParent(outer.Object);
        Assert.False(outer.Has("idle"));
        Assert.True(animator.Has("idle"));
    }

    [Fact]
    public void Layers_add_up_and_points_of_the_drawing_move_along()
    {
        var (animator, view) = Imp();
        animator.Play("move");
        animator.Play("hit", 1);
        animator.Advance(0.5f);
        // The mouth is 127 units above the ground. "hit" moves it by 16 units, "move" has turned the body by 45 degrees.
        view.Object.Position = new Vector2(10, 0);
        Assert.True(view.TryGetAnchor("mouth", out var mouth));
        Assert.Equal(10 + (16 - 127) * MathF.Sqrt(0.5f) / 160, mouth.X, 3);
        Assert.Equal((16 + 127) * MathF.Sqrt(0.5f) / 160, mouth.Y, 3);
        view.FlipX = true;
        view.TryGetAnchor("mouth", out var mirrored);
        Assert.Equal(10, (mouth.X + mirrored.X) / 2, 3);
        Assert.False(view.TryGetAnchor("tail", out _));
    }

    [Fact]
    public void Who_is_put_away_begins_anew_unless_he_keeps_his_state()
    {
        var (animator, _) = Imp();
        foreach (var keep in new[] { false, true })
        {
            animator.KeepState = keep;
            animator.Play("move");
            animator.Object.SetActive(false);
            animator.Object.SetActive(true);
            Assert.Equal(keep ? "move" : "idle", animator.State());
        }
    }

    [Fact]
    public void Events_come_once_each_time_their_moment_passes()
    {
        var (animator, _) = Imp();
        var told = new List<string>();
        animator.Told += told.Add;
        animator.Play("move");
        HeadlessHost.Run(1.2f);
        Assert.Equal(["cry", "step", "cry"], told);
        told.Clear();
        animator.Play("hit");
        HeadlessHost.Run(2);
        Assert.Equal(["hit"], told);
    }

    [Fact]
    public void Only_who_ignores_the_time_scale_moves_while_the_world_stands()
    {
        var (slow, _) = Imp();
        var (free, _) = Imp();
        free.IgnoreTimeScale = true;
        Time.Scale = 0;
        slow.Play("hit");
        free.Play("hit");
        HeadlessHost.Run(0.5f);
        Assert.Equal((false, true), (slow.Finished(), free.Finished()));
    }

    [Fact]
    public void Another_drawing_goes_on_with_what_the_last_one_did()
    {
        var (animator, view) = Imp();
        animator.Play("move");
        view.Rig = "";
        Assert.Equal("", animator.State());
        HeadlessHost.Frames();
        view.Rig = "Monster/imp";
        HeadlessHost.Frames();
        Assert.Equal("idle", animator.State());
    }

    [Fact]
    public void States_of_a_screen_move_its_objects_and_switch_them()
    {
        var screen = new SceneObject("title");
        var (logo, button) = (new SceneObject("logo", screen), new SceneObject("start", screen, active: false));
        var animator = screen.Add(new Animator
        {
            DefaultState = "title_00",
            States =
            {
                new AnimatorState { Name = "title_00", Steps = { new SequenceStep { Target = logo, Scale = Change.Parse("0 > 1"), Seconds = 1 }, new SequenceStep { Target = button, At = 1, Seconds = 0, Active = true } } },
                new AnimatorState { Name = "title_idle", Loop = true, Steps = { new SequenceStep { Target = logo, Scale = Change.Parse("1 > 2"), Seconds = 1, Ease = Ease.Linear } } },
            },
        });
        Assert.Equal(("title_00", 1f, Vector2.Zero, false), (animator.State(), animator.ClipLength("title_00"), logo.LocalScale, button.Active));
        HeadlessHost.Run(1.1f);
        Assert.Equal((Vector2.One, true, true), (logo.LocalScale, button.Active, animator.Finished()));
        button.SetActive(false);
        HeadlessHost.Run(0.1f);
        Assert.False(button.Active);

        animator.Play("title_idle");
        HeadlessHost.Run(2.5f);
        Assert.Equal(1.5f, logo.LocalScale.X, 1);
    }

    private static (Animator, RigView) Imp()
    {
        var it = new SceneObject("imp");
        var view = it.Add(new RigView { Rig = "Monster/imp" });
        return (it.Add<Animator>(), view);
    }
}
