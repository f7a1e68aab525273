using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// Looks at a template without starting the game: <c>picture UI/Popup/Popup_common popup.png</c>.
/// Fingers can be put down first: <c>picture Dev/Widgets widgets.png touch=240,1130</c>, counted from the lower left.
/// </summary>
internal static class PictureCommand
{
    /// <summary>False when the arguments ask for something else.</summary>
    public static bool Run(string[] args)
    {
        if (args is not ["picture", var template, var file, .. var more])
            return false;
        HeadlessHost.Begin();
        var screen = new SceneObject("Screen").Add<Canvas>().Object;
        var shown = Template.Create(template, screen);
        if (shown.Get<UiRect>() is { Dock: Edge.None, Fill: Edge.None } rect)
            rect.Fill = Edge.All;
        HeadlessHost.Run(0.5f);
        foreach (var touch in more)
            if (touch.Split('=', ',') is ["touch", var x, var y])
            {
                Input.FeedPointer(new System.Numerics.Vector2(float.Parse(x), float.Parse(y)), true);
                HeadlessHost.Frames(2);
            }
        Picture.Take().Save(file);
        return true;
    }
}
