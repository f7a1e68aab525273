using System.Numerics;

namespace Emberwatch.Engine.Tests.Animation;

public sealed class AnimatorTests : IClassFixture<RigFixture>
{
    public AnimatorTests(RigFixture _) => HeadlessHost.Reset();

    [Fact]
    public void Playing_a_state_restarts_it_and_makes_it_current_immediately()
    {
        var (animator, _) = CreateImp();
        Assert.Equal(("idle", 1f), (animator.GetState(), animator.StateLength));
        Assert.True(animator.Play("hit"));
        Assert.Equal(("hit", 0.4f, false), (animator.GetState(), animator.StateLength, animator.IsFinished()));
        HeadlessHost.RunFor(0.3f);
        animator.Play("hit");
        HeadlessHost.RunFor(0.3f);
        Assert.False(animator.IsFinished());
        HeadlessHost.RunFor(0.2f);
        Assert.True(animator.IsFinished());

        Assert.False(animator.Play("dance"));
        Assert.Equal(("hit", 0f, false), (animator.GetState(), animator.GetStateLength("dance"), animator.HasState("dance")));
    }

    [Fact]
    public void An_animator_ignores_rigs_that_have_their_own_animator()
    {
        var (animator, view) = CreateImp();
        var outer = new SceneObject("outer").Add<Animator>();
        view.Object.SetParent(outer.Object);
        Assert.False(outer.HasState("idle"));
        Assert.True(animator.HasState("idle"));
    }

    [Fact]
    public void Layers_are_additive_and_anchors_follow_the_animation()
    {
        var (animator, view) = CreateImp();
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
    public void A_reactivated_animator_restarts_unless_it_keeps_its_state()
    {
        var (animator, _) = CreateImp();
        foreach (var keep in new[] { false, true })
        {
            animator.KeepStateOnDisable = keep;
            animator.Play("move");
            animator.Object.SetActive(false);
            animator.Object.SetActive(true);
            Assert.Equal(keep ? "move" : "idle", animator.GetState());
        }
    }

    [Fact]
    public void Only_animators_that_ignore_the_time_scale_run_while_the_game_is_paused()
    {
        var (slow, _) = CreateImp();
        var (free, _) = CreateImp();
        free.IgnoreTimeScale = true;
        Time.Scale = 0;
        slow.Play("hit");
        free.Play("hit");
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((false, true), (slow.IsFinished(), free.IsFinished()));
    }

    [Fact]
    public void A_replaced_rig_starts_in_the_default_state()
    {
        var (animator, view) = CreateImp();
        animator.Play("move");
        view.Rig = "";
        Assert.Equal("", animator.GetState());
        HeadlessHost.RunFrames();
        view.Rig = "Monster/imp";
        HeadlessHost.RunFrames();
        Assert.Equal("idle", animator.GetState());
    }

    [Fact]
    public void Animator_states_of_a_screen_move_and_toggle_its_objects()
    {
        var screen = new SceneObject("title");
        var (logo, button) = (new SceneObject("logo", screen), new SceneObject("start", screen, active: false));
        var animator = screen.Add(new Animator
        {
            DefaultState = "title_00",
            States =
            {
                new AnimatorState { Name = "title_00", Steps = { new SequenceStep { Target = logo, Scale = Change.Parse("0 > 1"), Duration = 1 }, new SequenceStep { Target = button, StartTime = 1, Duration = 0, Active = true } } },
                new AnimatorState { Name = "title_idle", Loop = true, Steps = { new SequenceStep { Target = logo, Scale = Change.Parse("1 > 2"), Duration = 1, Ease = Ease.Linear } } },
            },
        });
        Assert.Equal(("title_00", 1f, Vector2.Zero, false), (animator.GetState(), animator.GetStateLength("title_00"), logo.LocalScale, button.Active));
        HeadlessHost.RunFor(1.1f);
        Assert.Equal((Vector2.One, true, true), (logo.LocalScale, button.Active, animator.IsFinished()));
        button.SetActive(false);
        HeadlessHost.RunFor(0.1f);
        Assert.False(button.Active);

        animator.Play("title_idle");
        HeadlessHost.RunFor(2.5f);
        Assert.Equal(1.5f, logo.LocalScale.X, 1);
    }

    private static (Animator, RigView) CreateImp()
    {
        var imp = new SceneObject("imp");
        var view = imp.Add(new RigView { Rig = "Monster/imp" });
        return (imp.Add<Animator>(), view);
    }
}
