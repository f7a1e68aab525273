using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The screen that everything is laid out for. A window of another size shows it scaled, never cut.</summary>
public static class Screen
{
    public const float Width = 720;
    public const float Height = 1280;

    public static readonly Vector2 Size = new(Width, Height);
    public static readonly Rect Bounds = new(0, 0, Width, Height);

    /// <summary>Pixels of the window for each pixel of the screen. Text is drawn for it, so that it stays sharp.</summary>
    public static float Sharpness { get; internal set; } = 1;
}
