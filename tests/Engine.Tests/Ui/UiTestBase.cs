using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

/// <summary>Base class that creates an empty canvas and simulates touch input.</summary>
public abstract class UiTestBase
{
    protected UiTestBase()
    {
        HeadlessHost.Reset();
        Screen = new SceneObject("screen").Add<Canvas>().Object;
        Input.FeedPointer(default, false);
        HeadlessHost.RunFrames();
    }

    protected SceneObject Screen { get; }

    /// <summary>Adds a rectangle. Its position is relative to the parent's lower left corner.</summary>
    protected static UiRect AddBox(SceneObject parent, float x, float y, float width, float height, string name = "box")
    {
        var rect = new SceneObject(name, parent).Add<UiRect>();
        rect.SetAnchors(Vector2.Zero, Vector2.Zero);
        rect.Pivot = Vector2.Zero;
        rect.AnchoredPosition = new Vector2(x, y);
        rect.Size = new Vector2(width, height);
        return rect;
    }

    /// <summary>Adds a rectangle that is positioned by the parent's layout group.</summary>
    protected static UiRect AddItem(SceneObject parent, float width, float height, string name = "item")
    {
        var rect = new SceneObject(name, parent).Add<UiRect>();
        rect.Size = new Vector2(width, height);
        return rect;
    }

    protected static void MovePointer(float x, float y, bool down = true)
    {
        Input.FeedPointer(new Vector2(x, y), down);
        HeadlessHost.RunFrames();
    }

    protected static void Release(float x, float y) => MovePointer(x, y, false);

    protected static void Tap(float x, float y)
    {
        MovePointer(x, y);
        Release(x, y);
    }

    protected static void Drag(Vector2 from, Vector2 to, int frames = 10, bool release = true)
    {
        MovePointer(from.X, from.Y);
        for (var i = 1; i <= frames; i++)
        {
            var at = Vector2.Lerp(from, to, i / (float)frames);
            MovePointer(at.X, at.Y);
        }
        if (release)
            Release(to.X, to.Y);
    }

    /// <summary>Bounds relative to the parent's upper left corner, with y pointing down.</summary>
    protected static (float X, float Y, float Width, float Height) GetBounds(UiRect rect)
    {
        var (own, outer) = (rect.WorldRect, rect.ParentRect!.WorldRect);
        return (MathF.Round(own.X - outer.X, 2), MathF.Round(outer.Y + outer.Height - own.Y - own.Height, 2), MathF.Round(own.Width, 2), MathF.Round(own.Height, 2));
    }
}
