using System.Numerics;

namespace Emberwatch.Engine.Tests.Templates;

public sealed class MotionTests
{
    public MotionTests() => HeadlessHost.Begin();

    [Fact]
    public void Every_ease_leads_from_0_to_1_and_no_key_of_a_curve_is_missed()
    {
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal(0, ease.At(0), 3);
            Assert.Equal(0, ease.At(0.0001f), 2);
            Assert.Equal(1, ease.At(0.9999f), 2);
            Assert.Equal(1, ease.At(1));
        }
        Assert.Equal(0.25f, Ease.InQuad.At(0.5f));
        Assert.Equal(0.75f, Ease.OutQuad.At(0.5f));
        Assert.True(Ease.OutBack.At(0.7f) > 1);

        var curve = Curve.Parse("0 1, 0.1 0.9, 0.3 1.2");
        Assert.Equal([1, 1, 0.9f, 1.2f, 1.2f], new[] { -1f, 0, 0.1f, 0.3f, 9 }.Select(curve.Evaluate));
        Assert.Equal(3, curve.KeyCount);
    }

    [Fact]
    public void A_tween_starts_where_its_target_is_then_and_tells_when_it_arrives()
    {
        var it = new SceneObject("it", active: false);
        var arrived = 0;
        Tween.Move(it, new Vector2(10, 0)).In(1).With(Ease.Linear).After(0.5f).Then(() => arrived++);
        HeadlessHost.Run(0.4f);
        it.LocalPosition = new Vector2(0, 8);

        HeadlessHost.Run(0.6f);
        Assert.Equal(5, it.LocalPosition.X, 0.5f);
        Assert.Equal(4, it.LocalPosition.Y, 0.5f);
        Assert.Equal(0, arrived);

        HeadlessHost.Run(1);
        Assert.Equal(new Vector2(10, 0), it.LocalPosition);
        Assert.Equal(1, arrived);
    }

    [Fact]
    public void Only_real_time_tweens_go_on_while_the_world_stands_still()
    {
        var (scaled, real) = (0f, 0f);
        Tween.Value(0, 1, it => scaled = it).In(0.2f);
        Tween.Value(0, 1, it => real = it).In(0.2f).RealTime();
        Time.Scale = 0;
        HeadlessHost.Run(0.3f);
        Assert.Equal((0, 1), (scaled, real));
    }

    [Fact]
    public void Loops_go_there_and_back_and_complete_jumps_to_where_they_would_have_ended()
    {
        var value = -1f;
        var loop = Tween.Value(0, 1, it => value = it).In(1).With(Ease.Linear).Repeat(2, yoyo: true);
        HeadlessHost.Run(1.5f);
        Assert.Equal(0.5f, value, 0.05f);
        loop.Complete();
        Assert.Equal(0, value);
        Assert.False(loop.Playing);
    }

    [Fact]
    public void A_tween_ends_silently_when_killed_or_when_its_target_died_or_serves_someone_else()
    {
        var called = 0;
        var targets = Enumerable.Range(0, 4).Select(static i => new SceneObject($"{i}")).ToArray();
        var tweens = targets.Select(it => Tween.Scale(it, 2).In(1).Then(() => called++).Named(it.Name + "!")).ToArray();
        var waited = Task.WhenAll(tweens.Select(static it => it.AsTask()));
        HeadlessHost.Frames();

        targets[0].DestroyNow();
        targets[1].BeginNewUse();
        Tween.Kill(targets[2]);
        Tween.Kill("3!");
        HeadlessHost.Run(2);

        Assert.True(waited.IsCompletedSuccessfully);
        Assert.Equal(0, called);
        Assert.True(targets[3].LocalScale.X < 1.5f);
    }

    [Fact]
    public void A_sequence_moves_its_objects_in_turn_and_brings_them_home()
    {
        var window = new SceneObject("window", active: false);
        var star = new SceneObject("star", window) { LocalPosition = new Vector2(100, 0) };
        star.Add<UiGroup>();
        var sequence = new Sequence
        {
            Unscaled = true,
            Steps =
            [
                new SequenceStep { Scale = Change.Parse("0.8 > 1"), Seconds = 0.2f },
                new SequenceStep { Target = star, At = 0.5f, Seconds = 0.5f, Ease = Ease.Linear, Move = Change.Parse("0 40 > 0 0"), Alpha = Change.Parse("0 > 1") },
            ],
        };
        window.Add(sequence);
        Time.Scale = 0;

        window.SetActive(true);
        Assert.Equal((0.8f, 40, 0), (window.LocalScale.X, star.LocalPosition.Y, star.Get<UiGroup>()!.Alpha));
        HeadlessHost.Run(0.75f);
        Assert.Equal(1, window.LocalScale.X);
        Assert.Equal(20, star.LocalPosition.Y, 1f);
        Assert.Equal(0.75f, sequence.Elapsed, 0.05f);

        sequence.Play();
        Assert.True(sequence.IsPlaying);
        HeadlessHost.Run(1.1f);
        Assert.False(sequence.IsPlaying);
        Assert.Equal((new Vector2(100, 0), 1), (star.LocalPosition, star.Get<UiGroup>()!.Alpha));
    }

    [Fact]
    public void In_every_round_of_a_loop_the_later_steps_wait_for_their_turn()
    {
        var hand = new SceneObject("hand", active: false);
        hand.Add(new Sequence
        {
            Loops = 0,
            Steps =
            [
                new SequenceStep { Scale = Change.Parse("1 > 2"), Seconds = 0.4f, Ease = Ease.Linear },
                new SequenceStep { At = 0.8f, Scale = Change.Parse("2 > 1"), Seconds = 0.2f },
            ],
        });
        hand.SetActive(true);

        for (var round = 0; round < 3; round++)
        {
            HeadlessHost.Run(0.2f);
            Assert.Equal(1.5f, hand.LocalScale.X, 0.1f);
            HeadlessHost.Run(0.8f);
        }
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        var it = new SceneObject("it");
        HeadlessHost.Frames(5);
        var still = Allocated.By(static () => HeadlessHost.Frames(100));
        for (var i = 0; i < 50; i++)
        {
            Tween.Rotate(it, 360).In(100).Repeat();
            Tween.Scale(it, 2).In(100);
        }
        HeadlessHost.Frames(5);
        Assert.Equal(still, Allocated.By(static () => HeadlessHost.Frames(100)));
    }

    [Fact]
    public void Whoever_was_moved_away_comes_home_with_the_next_movement()
    {
        var it = new SceneObject("it") { LocalPosition = new Vector2(5, 0) };
        foreach (var (way, place) in new[] { ("0 0 > 40 0", 45), ("40 0 > 0 0", 5), ("0 0 > 40 0", 45), ("10 0 > 0 0", 5) })
        {
            it.Add(new Sequence { Steps = [new SequenceStep { Move = Change.Parse(way), Seconds = 0.1f }] });
            HeadlessHost.Run(0.2f);
            Assert.Equal(place, it.LocalPosition.X, 0.01f);
        }
    }

    [Fact]
    public void Whoever_waits_for_a_tween_goes_on_even_if_its_end_fails()
    {
        var sink = Log.Sink;
        Log.Sink = static (_, _, _) => { };
        var waited = Tween.Value(0, 1, static _ => { }).In(0.1f).Then(static () => throw new InvalidOperationException()).AsTask();
        HeadlessHost.Run(0.2f);
        Log.Sink = sink;
        Assert.True(waited.IsCompleted);
    }
}
