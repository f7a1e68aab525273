using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Formats;

/// <summary>The test rig has a body with an arm. The ground is 40 units below the body's center.</summary>
public class RigPlayerTests
{
    private static readonly Vector2 Ground = new(50, 0);

    [Fact]
    public void Layers_add_up_and_a_part_hands_on_its_place_and_turn_but_not_its_size()
    {
        var player = new RigPlayer(Rig(
            Clip("walk", Track("body", ClipProperty.Rotation, (0, 30)), Track("body", ClipProperty.ScaleX, (0, 2))),
            Clip("blow", Track("body", ClipProperty.Rotation, (0, 60)), Track("arm", ClipProperty.X, (0, 5)))));
        player.Play("walk");
        player.Play("blow", layer: 1);
        player.Solve();

        // The arm's joint is 20 units beside the body's. The body's scale doubles that, and the arm's own track adds 5. Then both
        // clips together rotate it by 90 degrees.
        Near(new Vector2(0, 40 + 45), Joint(player, "arm"));
        Near(new Vector2(0, 40 + 45 + 10), At(player, "arm", new Vector2(10, 0)));
        Near(new Vector2(0, 40 + 20), At(player, "body", new Vector2(10, 0)));
    }

    [Fact]
    public void The_roots_size_and_alpha_reach_every_part_and_hidden_parts_wait_for_a_clip()
    {
        var player = new RigPlayer(Rig(
            Clip("fade", Track("root", ClipProperty.Alpha, (0, 0.5f)), Track("root", ClipProperty.Scale, (0, 2))),
            Clip("hurt", Track("mask", ClipProperty.Alpha, (0, 1)))));
        player.Play("fade");
        player.Solve();
        Assert.Equal((0.5f, 0), (Alpha(player, "arm"), Alpha(player, "mask")));
        Near(new Vector2(40, 80), Joint(player, "arm"));

        player.Play("hurt", layer: 1);
        player.Solve();
        Assert.Equal(0.5f, Alpha(player, "mask"));
    }

    [Fact]
    public void A_new_clip_takes_over_from_the_pose_at_hand_but_what_shows_changes_at_once()
    {
        var player = new RigPlayer(Rig(Clip("high", Track("body", ClipProperty.Y, (0, 60))), Clip("low", Track("body", ClipProperty.Y, (0, 0)), Track("body", ClipProperty.Alpha, (0, 0.2f)))));
        player.Play("high");
        player.Advance(1);
        player.Play("low");
        foreach (var (after, height) in (ReadOnlySpan<(float, float)>)[(0, 60), (0.03f, 30), (0.03f, 0), (1, 0)])
        {
            player.Advance(after);
            player.Solve();
            Near(new Vector2(0, 40 + height), Joint(player, "body"), 0.1f);
            Assert.Equal(0.2f, Alpha(player, "body"), 3);
        }
    }

    [Theory]
    [InlineData(true, 0.25f, 5)] // halfway from the first key to the last
    [InlineData(true, 0.75f, 5)] // halfway back to the first key
    [InlineData(true, 3.25f, 5)]
    [InlineData(false, 0.75f, 10)] // the last pose is kept
    [InlineData(false, 9, 10)]
    public void Loops_travel_on_to_their_first_key(bool loops, float time, float expected)
    {
        var track = Track("body", ClipProperty.X, (0, 0), (0.5f, 10));
        var clip = new ClipData("sway", 1, loops, [track], []);
        Assert.Equal(expected, track.At(clip.TimeAt(time), clip.Length, clip.Loop), 3);
    }

    [Fact]
    public void A_part_moved_forward_is_drawn_later_and_the_others_keep_their_order()
    {
        var player = new RigPlayer(Rig(Clip("reach", Track("body", ClipProperty.Front, (0, 1.5f)))));
        player.Play("reach");
        player.Solve();
        Assert.Equal(["root", "arm", "body", "mask"], player.Order.ToArray().Select(index => player.Rig.Parts[index].Name));
    }

    [Fact]
    public void A_weapon_hangs_in_the_fist_behind_the_hand_and_brings_its_clips()
    {
        var grip = new RigPart { Name = "knife", Pivot = new Vector2(4, 3) };
        var weapon = new RigData("knife", default, default, [new RigPart { Name = "root" }], [], [new RigHold("weapon", "arm", "fist", 0.5f, [grip])], [Clip("stab", Track("arm", ClipProperty.Rotation, (0, 90)))]);
        var armed = Rig(Clip("walk")).Arm(weapon);
        Assert.Equal(["root", "body", "weapon", "arm", "mask"], armed.Parts.Select(part => part.Name));

        var player = new RigPlayer(armed);
        Assert.True(player.Play("stab"));
        player.Solve();
        Near(new Vector2(20, 40 + 12), Joint(player, "weapon")); // the fist, 12 units beside the shoulder, is rotated above it
        Near(new Vector2(20, 40 + 12 + 5), At(player, "weapon", new Vector2(10, 0))); // the weapon has half its size
    }

    private static RigData Rig(params ClipData[] clips) => new("test", new Vector2(100, 80), Ground,
    [
        new RigPart { Name = "root", Pivot = Ground },
        new RigPart { Name = "body", Pivot = new Vector2(50, 40) },
        new RigPart { Name = "arm", Pivot = new Vector2(70, 40), Anchors = new Dictionary<string, Vector2> { ["fist"] = new(82, 40) } },
        new RigPart { Name = "mask", Pivot = new Vector2(50, 60), Hidden = true },
    ], new Dictionary<string, string> { ["arm"] = "body" }, [], clips);

    private static ClipData Clip(string name, params ClipTrack[] tracks) => new(name, 1, true, tracks, []);

    private static ClipTrack Track(string part, ClipProperty property, params (float Time, float Value)[] keys) =>
        new(part, property, [.. keys.Select(key => new ClipKey(key.Time, key.Value, ClipEase.InOut))]);

    private static Vector2 Joint(RigPlayer player, string part) => At(player, part, Vector2.Zero);

    private static Vector2 At(RigPlayer player, string part, Vector2 point) => Vector2.Transform(point, player.Frames[player.Rig.IndexOf(part)].Matrix);

    private static float Alpha(RigPlayer player, string part) => player.Frames[player.Rig.IndexOf(part)].Alpha;

    private static void Near(Vector2 expected, Vector2 actual, float tolerance = 0.001f) => Assert.True(Vector2.Distance(expected, actual) < tolerance, $"Expected {expected}, found {actual}.");
}
