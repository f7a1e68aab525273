using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Formats;

/// <summary>The test rig has a body with an arm. The ground is 40 units below the body's center.</summary>
public class RigPlayerTests
{
    private static readonly Vector2 Ground = new(50, 0);

    [Fact]
    public void Layers_are_additive_and_child_parts_inherit_position_and_rotation_but_not_scale()
    {
        var player = new RigPlayer(CreateRig(
            CreateClip("walk", CreateTrack("body", ClipProperty.Rotation, (0, 30)), CreateTrack("body", ClipProperty.ScaleX, (0, 2))),
            CreateClip("blow", CreateTrack("body", ClipProperty.Rotation, (0, 60)), CreateTrack("arm", ClipProperty.X, (0, 5)))));
        player.Play("walk");
        player.Play("blow", layer: 1);
        player.UpdatePose();

        // The arm's joint is 20 units beside the body's joint. The body's scale doubles this distance, and the arm's own track
        // adds 5. Both clips together rotate the arm by 90 degrees.
        AssertNear(new Vector2(0, 40 + 45), GetJoint(player, "arm"));
        AssertNear(new Vector2(0, 40 + 45 + 10), GetPoint(player, "arm", new Vector2(10, 0)));
        AssertNear(new Vector2(0, 40 + 20), GetPoint(player, "body", new Vector2(10, 0)));
    }

    [Fact]
    public void Scale_and_alpha_of_the_root_apply_to_all_parts_and_hidden_parts_need_a_clip()
    {
        var player = new RigPlayer(CreateRig(
            CreateClip("fade", CreateTrack("root", ClipProperty.Alpha, (0, 0.5f)), CreateTrack("root", ClipProperty.Scale, (0, 2))),
            CreateClip("hurt", CreateTrack("mask", ClipProperty.Alpha, (0, 1)))));
        player.Play("fade");
        player.UpdatePose();
        Assert.Equal((0.5f, 0), (GetAlpha(player, "arm"), GetAlpha(player, "mask")));
        AssertNear(new Vector2(40, 80), GetJoint(player, "arm"));

        player.Play("hurt", layer: 1);
        player.UpdatePose();
        Assert.Equal(0.5f, GetAlpha(player, "mask"));
    }

    [Fact]
    public void A_new_clip_blends_from_the_current_pose_but_changes_alpha_immediately()
    {
        var player = new RigPlayer(CreateRig(CreateClip("high", CreateTrack("body", ClipProperty.Y, (0, 60))), CreateClip("low", CreateTrack("body", ClipProperty.Y, (0, 0)), CreateTrack("body", ClipProperty.Alpha, (0, 0.2f)))));
        player.Play("high");
        player.Advance(1);
        player.Play("low");
        foreach (var (after, height) in (ReadOnlySpan<(float, float)>)[(0, 60), (0.03f, 30), (0.03f, 0), (1, 0)])
        {
            player.Advance(after);
            player.UpdatePose();
            AssertNear(new Vector2(0, 40 + height), GetJoint(player, "body"), 0.1f);
            Assert.Equal(0.2f, GetAlpha(player, "body"), 3);
        }
    }

    [Theory]
    [InlineData(true, 0.25f, 5)] // halfway from the first key to the last
    [InlineData(true, 0.75f, 5)] // halfway back to the first key
    [InlineData(true, 3.25f, 5)]
    [InlineData(false, 0.75f, 10)] // the last pose is kept
    [InlineData(false, 9, 10)]
    public void Loops_interpolate_from_the_last_key_back_to_the_first(bool loops, float time, float expected)
    {
        var track = CreateTrack("body", ClipProperty.X, (0, 0), (0.5f, 10));
        var clip = new ClipData("sway", 1, loops, [track], []);
        Assert.Equal(expected, track.GetValue(clip.GetClipTime(time), clip.Length, clip.Loop), 3);
    }

    [Fact]
    public void A_part_moved_forward_is_drawn_later_and_the_others_keep_their_order()
    {
        var player = new RigPlayer(CreateRig(CreateClip("reach", CreateTrack("body", ClipProperty.Front, (0, 1.5f)))));
        player.Play("reach");
        player.UpdatePose();
        Assert.Equal(["root", "arm", "body", "mask"], player.DrawingOrder.ToArray().Select(index => player.Rig.Parts[index].Name));
    }

    [Fact]
    public void A_weapon_is_attached_to_the_fist_behind_the_arm_and_adds_its_clips()
    {
        var grip = new RigPart { Name = "knife", Pivot = new Vector2(4, 3) };
        var weapon = new RigData("knife", default, default, [new RigPart { Name = "root" }], [], [new RigAttachment("weapon", "arm", "fist", 0.5f, [grip])], [CreateClip("stab", CreateTrack("arm", ClipProperty.Rotation, (0, 90)))]);
        var armed = CreateRig(CreateClip("walk")).WithWeapon(weapon);
        Assert.Equal(["root", "body", "weapon", "arm", "mask"], armed.Parts.Select(part => part.Name));

        var player = new RigPlayer(armed);
        Assert.True(player.Play("stab"));
        player.UpdatePose();
        AssertNear(new Vector2(20, 40 + 12), GetJoint(player, "weapon")); // the fist, 12 units beside the shoulder, is rotated above it
        AssertNear(new Vector2(20, 40 + 12 + 5), GetPoint(player, "weapon", new Vector2(10, 0))); // the weapon has half its size
    }

    private static RigData CreateRig(params ClipData[] clips) => new("test", new Vector2(100, 80), Ground,
    [
        new RigPart { Name = "root", Pivot = Ground },
        new RigPart { Name = "body", Pivot = new Vector2(50, 40) },
        new RigPart { Name = "arm", Pivot = new Vector2(70, 40), Anchors = new Dictionary<string, Vector2> { ["fist"] = new(82, 40) } },
        new RigPart { Name = "mask", Pivot = new Vector2(50, 60), IsHidden = true },
    ], new Dictionary<string, string> { ["arm"] = "body" }, [], clips);

    private static ClipData CreateClip(string name, params ClipTrack[] tracks) => new(name, 1, true, tracks, []);

    private static ClipTrack CreateTrack(string part, ClipProperty property, params (float Time, float Value)[] keys) =>
        new(part, property, [.. keys.Select(key => new Keyframe(key.Time, key.Value, ClipEase.InOut))]);

    private static Vector2 GetJoint(RigPlayer player, string part) => GetPoint(player, part, Vector2.Zero);

    private static Vector2 GetPoint(RigPlayer player, string part, Vector2 point) => Vector2.Transform(point, player.Transforms[player.Rig.IndexOf(part)].Matrix);

    private static float GetAlpha(RigPlayer player, string part) => player.Transforms[player.Rig.IndexOf(part)].Alpha;

    private static void AssertNear(Vector2 expected, Vector2 actual, float tolerance = 0.001f) => Assert.True(Vector2.Distance(expected, actual) < tolerance, $"Expected {expected}, found {actual}.");
}
