using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The virtual screen, whose fixed size all layouts use. It is scaled to fit the window and never cropped.</summary>
public static class Screen
{
    public const float Width = 720;
    public const float Height = 1280;

    public static readonly Vector2 Size = new(Width, Height);
    public static readonly Rect Bounds = new(0, 0, Width, Height);

    /// <summary>
    /// Window pixels per pixel of the virtual screen. Text is rendered at the resolution of the window to stay sharp.
    /// </summary>
    public static float PixelRatio { get; internal set; } = 1;
}
