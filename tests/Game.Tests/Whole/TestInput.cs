using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>Finds the buttons that a player could tap, and simulates taps and key presses.</summary>
public static class TestInput
{
    /// <summary>All usable buttons that aren't covered at their center.</summary>
    public static List<Button> FindTappableButtons()
    {
        var buttons = new List<Button>();
        foreach (var root in Scenes.Roots.Append(UiManager.StaticRoot.Object).Distinct())
            if (root.Active)
                buttons.AddRange(root.GetAllInChildren<Button>().Where(static button => button.IsClickable && CanTap(button)));
        return buttons;
    }

    public static void Tap(Component target, float secondsAfter)
    {
        Input.FeedPointer(target.Object.Get<UiRect>()!.WorldRect.Center, true);
        HeadlessHost.RunFrames(2);
        Input.FeedPointer(Input.PointerPosition, false);
        HeadlessHost.RunFrames(2);
        HeadlessHost.RunFor(secondsAfter);
    }

    public static void PressKey(Key key, float secondsAfter)
    {
        Input.FeedKey(key, true);
        HeadlessHost.RunFrames(1);
        Input.FeedKey(key, false);
        HeadlessHost.RunFor(secondsAfter);
    }

    /// <summary>Whether a tap on the button's center would hit it.</summary>
    public static bool CanTap(Button button)
    {
        var center = button.Object.Get<UiRect>()!.WorldRect.Center;
        if (center.X < 0 || center.Y < 0 || center.X > Screen.Size.X || center.Y > Screen.Size.Y)
            return false;
        for (var hit = Canvas.HitTest(center); hit is not null; hit = hit.Parent)
            if (hit.Get<Button>() is { } found)
                return found == button;
        return false;
    }
}
