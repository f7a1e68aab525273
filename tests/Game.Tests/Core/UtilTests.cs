/*
 * Tests small conversion, text, angle and scene object helpers, mostly extension methods. The
 * tests are independent of each other, and those that create scene objects reset the host first.
 * Exact expected values record how the helpers round and treat empty input, which callers may
 * depend on.
 */
using System.Numerics;
using Emberwatch.Engine;
using Qel.Extensions;

namespace Emberwatch.Game.Tests.Core;

public class UtilTests
{
    [Fact]
    public void Table_values_become_fractions_and_seconds()
    {
        // Rates count in ten-thousandths. The float error is part of the expected result: 3333
        // doesn't give exactly 0.3333.
        Assert.Equal((1f, 0.25f, 0.33329996f), (10000.ToRate(), 2500.ToRate(), 3333.ToRate()));
        // 1234.5 becomes 1234.
        Assert.Equal((1234, 5000), (0.12345f.ToIntRate(), 0.5f.ToIntRate()));
        Assert.Equal(2f, 2000.ToTime());
    }

    [Fact]
    public void Unix_times_are_shown_in_local_time_and_counted_in_whole_seconds()
    {
        // The expected value is converted as well, so the test passes in any time zone.
        Assert.Equal(DateTime.UnixEpoch.ToLocalTime(), Util.UnixToDateTime(0));
        Assert.Equal(1, DateTime.UnixEpoch.AddMilliseconds(1900).ToUnixTime());
        // Seconds are cut towards zero: -1.9 gives -1, not -2.
        Assert.Equal(-1, DateTime.UnixEpoch.AddMilliseconds(-1900).ToUnixTime());
    }

    /// <summary>
    /// An empty value matches any text except an empty one, unlike string.StartsWith. Null gives
    /// false instead of throwing.
    /// </summary>
    [Theory]
    [InlineData("abc", "ab", true, false)]
    [InlineData("abc", "bc", false, true)]
    [InlineData("bc", "abc", false, false)]
    [InlineData("abc", "", true, true)]
    [InlineData("", "", false, false)]
    [InlineData(null, "", false, false)]
    public void Prefixes_and_suffixes_are_compared_by_character(string? text, string value, bool starts, bool ends) =>
        Assert.Equal((starts, ends), (text.FastStartsWith(value), text.FastEndsWith(value)));

    /// <summary>
    /// Degrees counterclockwise from the x axis. Straight left is 180, not -180, and a zero vector
    /// gives 0.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 90)]
    [InlineData(0, -1, -90)]
    [InlineData(-1, 0, 180)]
    [InlineData(0, 0, 0)]
    public void Directions_have_an_angle(float x, float y, float angle) => Assert.Equal(angle, Util.SignedAngle(new Vector2(x, y)), 4);

    /// <summary>
    /// For directions to the left the object is mirrored and the angle turned by 180: (-1, 1) lies
    /// at 135, so the rotation is -45. Straight down counts as right.
    /// </summary>
    [Theory]
    [InlineData(1, 1, 45, 2)]
    [InlineData(-1, 1, -45, -2)]
    [InlineData(-1, -1, 45, -2)]
    [InlineData(0, -1, -90, 2)]
    public void An_object_turned_to_the_left_stays_upright(float x, float y, float rotation, float scale)
    {
        HeadlessHost.Reset();
        // Starting out mirrored shows that the sign is set from the direction, not toggled, and
        // that the size of 2 is kept.
        var obj = new SceneObject("bow") { LocalScale = new Vector2(-2, 3) };
        obj.SetRotationWithFlip(new Vector2(x, y));
        Assert.Equal((rotation, new Vector2(scale, 3)), (MathF.Round(obj.LocalRotation, 3), obj.LocalScale));
    }

    [Fact]
    public void Children_are_found_created_and_replaced_by_name()
    {
        HeadlessHost.Reset();
        var root = new SceneObject("Root");
        var slots = root.GetOrCreateChildByName("slots");
        Assert.Same(slots, root.GetOrCreateEmptyChildByName("slots"));
        // From here on "slots" has a child and no longer counts as empty.
        var slot = new SceneObject("slot", slots);
        Assert.Equal("/Root/slots/slot", slot.GetFullPath());

        // Without force the filled child is kept and a second one of the same name is added. By
        // default it is destroyed and replaced.
        root.GetOrCreateEmptyChildByName("slots", forceDestroyNonEmptyChild: false);
        Assert.Equal(2, root.Children.Count);
        Assert.NotSame(slots, root.GetOrCreateEmptyChildByName("slots"));
        Assert.False(slots.IsAlive());
    }
}
