using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>Sees what can be tapped, and taps it where it lies.</summary>
public static class Finger
{
    /// <summary>All buttons that a tap on their middle would reach.</summary>
    public static List<Button> Reachable()
    {
        var found = new List<Button>();
        foreach (var root in Scenes.Roots.Append(UiManager.StaticRoot.Object).Distinct())
            if (root.Active)
                found.AddRange(root.GetAllInChildren<Button>().Where(static button => button.IsUsable && Reaches(button)));
        return found;
    }

    public static void Tap(Component it, float rest)
    {
        Input.FeedPointer(it.Object.Get<UiRect>()!.WorldRect.Center, true);
        HeadlessHost.Frames(2);
        Input.FeedPointer(Input.Pointer, false);
        HeadlessHost.Frames(2);
        HeadlessHost.Run(rest);
    }

    public static void Press(Key key, float rest)
    {
        Input.FeedKey(key, true);
        HeadlessHost.Frames(1);
        Input.FeedKey(key, false);
        HeadlessHost.Run(rest);
    }

    /// <summary>A tap on its middle would press it.</summary>
    public static bool Reaches(Button button)
    {
        var place = button.Object.Get<UiRect>()!.WorldRect.Center;
        if (place.X < 0 || place.Y < 0 || place.X > Screen.Size.X || place.Y > Screen.Size.Y)
            return false;
        for (var hit = Canvas.HitTest(place); hit is not null; hit = hit.Parent)
            if (hit.Get<Button>() is { } found)
                return found == button;
        return false;
    }
}
