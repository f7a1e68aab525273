using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>Finds the buttons that a player could tap, and simulates taps and key presses.</summary>
public static class TestInput
{
    /// <summary>All usable buttons that aren't covered at their center.</summary>
    public static List<Button> FindTappableButtons()
    {
        var found = new List<Button>();
        foreach (var root in Scenes.Roots.Append(UiManager.StaticRoot.Object).Distinct())
            if (root.Active)
                found.AddRange(root.GetAllInChildren<Button>().Where(static button => button.IsClickable && CanTap(button)));
        return found;
    }

    public static void Tap(Component it, float rest)
    {
        Input.FeedPointer(it.Object.Get<UiRect>()!.WorldRect.Center, true);
        HeadlessHost.RunFrames(2);
        Input.FeedPointer(Input.PointerPosition, false);
        HeadlessHost.RunFrames(2);
        HeadlessHost.RunFor(rest);
    }

    public static void PressKey(Key key, float rest)
    {
        Input.FeedKey(key, true);
        HeadlessHost.RunFrames(1);
        Input.FeedKey(key, false);
        HeadlessHost.RunFor(rest);
    }

    /// <summary>Whether a tap on the button's center would hit it.</summary>
    public static bool CanTap(Button button)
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
