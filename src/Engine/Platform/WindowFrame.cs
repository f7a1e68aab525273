using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Where the screen lies in the window, in the window's pixels: the largest place in its middle.</summary>
internal readonly struct WindowFrame
{
    /// <summary>Room for a title and a task bar, in pixels of a monitor at 100 %.</summary>
    private const float Bars = 100;

    /// <summary>The same on macOS, where menu and Dock take more, and lie above the window.</summary>
    private const float BarsOfMac = 160;

    public readonly int X, Y, Width, Height, WindowWidth, WindowHeight;

    /// <summary>The mouse speaks in units of the window. They are pixels on every system but macOS.</summary>
    private readonly float _pixelsPerUnit;

    public WindowFrame(int windowWidth, int windowHeight, float pixelsPerUnit = 1)
    {
        (WindowWidth, WindowHeight, _pixelsPerUnit) = (windowWidth, windowHeight, pixelsPerUnit);
        var scale = MathF.Min(windowWidth / Screen.Width, windowHeight / Screen.Height);
        (Width, Height) = (Math.Max(1, (int)MathF.Round(Screen.Width * scale)), Math.Max(1, (int)MathF.Round(Screen.Height * scale)));
        (X, Y) = ((windowWidth - Width) / 2, (windowHeight - Height) / 2);
    }

    /// <summary>Pixels of the window for one of the screen.</summary>
    public float Sharpness => Height / Screen.Height;

    /// <param name="mouse">From the upper left of the window.</param>
    public Vector2 ToScreen(Vector2 mouse)
    {
        var at = (mouse * _pixelsPerUnit - new Vector2(X, Y)) / new Vector2(Width, Height) * Screen.Size;
        return at with { Y = Screen.Height - at.Y };
    }

    public Vector2 ToMouse(Vector2 screen) =>
        (new Vector2(screen.X, Screen.Height - screen.Y) / Screen.Size * new Vector2(Width, Height) + new Vector2(X, Y)) / _pixelsPerUnit;

    /// <summary>How large a window to open on a monitor of that height: the screen's own size, more on a fine monitor, less on a low one.</summary>
    /// <param name="scale">1.5 for a monitor at 150 %, when its height is told in pixels.</param>
    /// <param name="isMac">There the height is told in units, whatever the scale.</param>
    public static (int Width, int Height) Best(int monitorHeight, float scale, bool isMac = false)
    {
        var bars = isMac ? BarsOfMac : Bars * scale;
        var room = monitorHeight <= 0 ? Screen.Height : MathF.Min(monitorHeight * 0.9f, monitorHeight - bars);
        var height = (int)MathF.Min(room, MathF.Max(Screen.Height, monitorHeight * 0.75f));
        return ((int)(height * Screen.Width / Screen.Height), height);
    }
}
