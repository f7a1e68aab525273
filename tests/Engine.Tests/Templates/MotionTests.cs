/*
 * Checks easing functions, curves, tweens and sequences. xUnit creates a new instance for each
 * test, so the constructor resets the headless host before each one. Tests of running motion start
 * it, advance the game with HeadlessHost.RunFor or RunFrames, and compare values between these
 * calls. Tolerances on values read in mid-motion leave room for the length of a frame.
 */
using System.Numerics;

namespace Emberwatch.Engine.Tests.Templates;

public sealed class MotionTests
{
    public MotionTests() => HeadlessHost.Reset();

    [Fact]
    public void Easings_go_from_0_to_1_and_curves_pass_through_all_keys()
    {
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal(0, ease.Evaluate(0), 3);
            // Values just inside both ends are checked too, so an easing that jumps at its start
            // or end fails even if its end values are right.
            Assert.Equal(0, ease.Evaluate(0.0001f), 2);
            Assert.Equal(1, ease.Evaluate(0.9999f), 2);
            Assert.Equal(1, ease.Evaluate(1));
        }
        Assert.Equal(0.25f, Ease.InQuad.Evaluate(0.5f));
        Assert.Equal(0.75f, Ease.OutQuad.Evaluate(0.5f));
        Assert.True(Ease.OutBack.Evaluate(0.7f) > 1);

        var curve = Curve.Parse("0 1, 0.1 0.9, 0.3 1.2");
        // Times outside the keys hold the nearest key's value: -1 gives 1 and 9 gives 1.2.
        Assert.Equal([1, 1, 0.9f, 1.2f, 1.2f], new[] { -1f, 0, 0.1f, 0.3f, 9 }.Select(curve.Evaluate));
        Assert.Equal(3, curve.KeyCount);
    }

    [Fact]
    public void A_delayed_tween_starts_from_the_current_position_and_reports_its_end()
    {
        var target = new SceneObject("it", active: false);
        var completedCount = 0;
        Tween.Move(target, new Vector2(10, 0)).WithDuration(1).WithEase(Ease.Linear).WithDelay(0.5f).OnComplete(() => completedCount++);
        HeadlessHost.RunFor(0.4f);
        // The tween is still in its delay here, so it must start from (0, 8). At 1 s it is halfway
        // through its duration: X = 5 and Y = 4. A start position taken at creation would give Y =
        // 0.
        target.LocalPosition = new Vector2(0, 8);

        HeadlessHost.RunFor(0.6f);
        Assert.Equal(5, target.LocalPosition.X, 0.5f);
        Assert.Equal(4, target.LocalPosition.Y, 0.5f);
        Assert.Equal(0, completedCount);

        HeadlessHost.RunFor(1);
        Assert.Equal(new Vector2(10, 0), target.LocalPosition);
        Assert.Equal(1, completedCount);
    }

    [Fact]
    public void Only_real_time_tweens_continue_while_the_game_is_paused()
    {
        var (scaled, real) = (0f, 0f);
        Tween.Value(0, 1, it => scaled = it).WithDuration(0.2f);
        Tween.Value(0, 1, it => real = it).WithDuration(0.2f).IgnoreTimeScale();
        Time.Scale = 0;
        HeadlessHost.RunFor(0.3f);
        Assert.Equal((0, 1), (scaled, real));
    }

    [Fact]
    public void Yoyo_loops_reverse_and_Complete_jumps_to_their_final_value()
    {
        var value = -1f;
        var loop = Tween.Value(0, 1, it => value = it).WithDuration(1).WithEase(Ease.Linear).Repeat(2, yoyo: true);
        HeadlessHost.RunFor(1.5f);
        // The second loop runs backwards from 1 and is halfway at 1.5 s. A forward loop would also
        // be at 0.5, so only the final value of 0 after Complete proves the reversal.
        Assert.Equal(0.5f, value, 0.05f);
        loop.Complete();
        Assert.Equal(0, value);
        Assert.False(loop.IsPlaying);
    }

    [Fact]
    public void A_tween_ends_without_callback_when_killed_or_when_its_target_is_destroyed_or_reused()
    {
        var called = 0;
        var targets = Enumerable.Range(0, 4).Select(static i => new SceneObject($"{i}")).ToArray();
        var tweens = targets.Select(it => Tween.Scale(it, 2).WithDuration(1).OnComplete(() => called++).WithId(it.Name + "!")).ToArray();
        var waited = Task.WhenAll(tweens.Select(static it => it.AsTask()));
        // Lets the tweens start before each is ended in a different way: target destroyed,
        // target's generation incremented, killed by target, killed by id.
        HeadlessHost.RunFrames();

        targets[0].DestroyNow();
        targets[1].IncrementGeneration();
        Tween.Kill(targets[2]);
        Tween.Kill("3!");
        HeadlessHost.RunFor(2);

        // Ending a tween early must still complete its task, without cancellation or exception, or
        // code awaiting it would hang or throw.
        Assert.True(waited.IsCompletedSuccessfully);
        Assert.Equal(0, called);
        // After 2 s an unkilled tween would have reached a scale of 2.
        Assert.True(targets[3].LocalScale.X < 1.5f);
    }

    [Fact]
    public void A_sequence_moves_its_objects_in_order_and_ends_at_their_original_positions()
    {
        var window = new SceneObject("window", active: false);
        var star = new SceneObject("star", window) { LocalPosition = new Vector2(100, 0) };
        star.Add<UiGroup>();
        var sequence = new Sequence
        {
            Unscaled = true,
            Steps =
            [
                new SequenceStep { Scale = Change.Parse("0.8 > 1"), Duration = 0.2f },
                new SequenceStep { Target = star, StartTime = 0.5f, Duration = 0.5f, Ease = Ease.Linear, Move = Change.Parse("0 40 > 0 0"), Alpha = Change.Parse("0 > 1") },
            ],
        };
        window.Add(sequence);
        Time.Scale = 0;

        window.SetActive(true);
        // Activation applies the start values of both steps at once, although the star's step
        // begins only at 0.5 s. Its move is an offset from the star's own position, so Y is 0 +
        // 40.
        Assert.Equal((0.8f, 40, 0), (window.LocalScale.X, star.LocalPosition.Y, star.Get<UiGroup>()!.Alpha));
        HeadlessHost.RunFor(0.75f);
        Assert.Equal(1, window.LocalScale.X);
        // The star's step runs from 0.5 to 1 s and is halfway at 0.75 s, so 20 of the offset of 40
        // remain.
        Assert.Equal(20, star.LocalPosition.Y, 1f);
        Assert.Equal(0.75f, sequence.Elapsed, 0.05f);

        // Playing again while the star is displaced must not take its current position as the
        // original, or it would end away from (100, 0).
        sequence.Play();
        Assert.True(sequence.IsPlaying);
        HeadlessHost.RunFor(1.1f);
        Assert.False(sequence.IsPlaying);
        Assert.Equal((new Vector2(100, 0), 1), (star.LocalPosition, star.Get<UiGroup>()!.Alpha));
    }

    [Fact]
    public void Later_steps_of_a_looping_sequence_are_delayed_in_every_iteration()
    {
        var hand = new SceneObject("hand", active: false);
        hand.Add(new Sequence
        {
            Loops = 0,
            Steps =
            [
                new SequenceStep { Scale = Change.Parse("1 > 2"), Duration = 0.4f, Ease = Ease.Linear },
                new SequenceStep { StartTime = 0.8f, Scale = Change.Parse("2 > 1"), Duration = 0.2f },
            ],
        });
        hand.SetActive(true);

        // One iteration lasts 0.8 + 0.2 = 1 s, as does one round here. Each check is 0.2 s into
        // the iteration, when the first step is halfway from 1 to 2.
        for (var round = 0; round < 3; round++)
        {
            HeadlessHost.RunFor(0.2f);
            Assert.Equal(1.5f, hand.LocalScale.X, 0.1f);
            HeadlessHost.RunFor(0.8f);
        }
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        var target = new SceneObject("it");
        // Frames run before both measurements, so that one-time allocations of the first frames
        // don't count. The long durations keep the tweens running while they are measured.
        HeadlessHost.RunFrames(5);
        var bytesWithoutTweens = AllocationMeter.Measure(static () => HeadlessHost.RunFrames(100));
        for (var i = 0; i < 50; i++)
        {
            Tween.Rotate(target, 360).WithDuration(100).Repeat();
            Tween.Scale(target, 2).WithDuration(100);
        }
        HeadlessHost.RunFrames(5);
        Assert.Equal(bytesWithoutTweens, AllocationMeter.Measure(static () => HeadlessHost.RunFrames(100)));
    }

    [Fact]
    public void A_move_back_returns_an_object_to_its_original_position()
    {
        var target = new SceneObject("it") { LocalPosition = new Vector2(5, 0) };
        // Offsets refer to the original X of 5, not to where the previous sequence left the
        // object: the second move goes from 5 + 40 back to 5, and the third ends at 45 again
        // rather than further away.
        foreach (var (move, expectedX) in new[] { ("0 0 > 40 0", 45), ("40 0 > 0 0", 5), ("0 0 > 40 0", 45), ("10 0 > 0 0", 5) })
        {
            target.Add(new Sequence { Steps = [new SequenceStep { Move = Change.Parse(move), Duration = 0.1f }] });
            HeadlessHost.RunFor(0.2f);
            Assert.Equal(expectedX, target.LocalPosition.X, 0.01f);
        }
    }

    [Fact]
    public void Awaiting_a_tween_completes_even_if_its_callback_throws()
    {
        var sink = Log.Sink;
        Log.Sink = static (_, _, _) => { };
        var waited = Tween.Value(0, 1, static _ => { }).WithDuration(0.1f).OnComplete(static () => throw new InvalidOperationException()).AsTask();
        HeadlessHost.RunFor(0.2f);
        // Restored before the assertion, as a failing assertion would otherwise leave the static
        // sink replaced for later tests.
        Log.Sink = sink;
        Assert.True(waited.IsCompleted);
    }
}
