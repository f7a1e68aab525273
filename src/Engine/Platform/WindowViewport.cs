using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The area of the window that shows the game, in pixels. It is centered and as large as the aspect ratio allows.</summary>
internal readonly struct WindowViewport
{
    /// <summary>Height reserved for the title bar and the taskbar, in pixels at 100 % display scaling.</summary>
    private const float ReservedHeight = 100;

    /// <summary>Height reserved on macOS for the title bar, the menu bar and the Dock.</summary>
    private const float ReservedHeightOnMac = 160;

    public readonly int X, Y, Width, Height, WindowWidth, WindowHeight;

    /// <summary>Factor from mouse positions to pixels. Always 1, except on macOS with a HiDPI display.</summary>
    private readonly float _pixelsPerUnit;

    public WindowViewport(int windowWidth, int windowHeight, float pixelsPerUnit = 1)
    {
        (WindowWidth, WindowHeight, _pixelsPerUnit) = (windowWidth, windowHeight, pixelsPerUnit);
        var scale = MathF.Min(windowWidth / Screen.Width, windowHeight / Screen.Height);
        (Width, Height) = (Math.Max(1, (int)MathF.Round(Screen.Width * scale)), Math.Max(1, (int)MathF.Round(Screen.Height * scale)));
        (X, Y) = ((windowWidth - Width) / 2, (windowHeight - Height) / 2);
    }

    /// <summary>Window pixels per pixel of the 720 x 1280 screen.</summary>
    public float PixelRatio => Height / Screen.Height;

    /// <param name="mouse">In window units, from the upper left corner of the window.</param>
    public Vector2 ToScreen(Vector2 mouse)
    {
        var position = (mouse * _pixelsPerUnit - new Vector2(X, Y)) / new Vector2(Width, Height) * Screen.Size;
        return position with { Y = Screen.Height - position.Y };
    }

    public Vector2 ToMouse(Vector2 screen) =>
        (new Vector2(screen.X, Screen.Height - screen.Y) / Screen.Size * new Vector2(Width, Height) + new Vector2(X, Y)) / _pixelsPerUnit;

    /// <summary>Returns the initial window size: 720 x 1280, larger on a high-resolution monitor, smaller on a small one.</summary>
    /// <param name="scale">Display scaling of the monitor, such as 1.5 for 150 %.</param>
    /// <param name="isMac">On macOS, the monitor's height is in window units, so the scaling doesn't matter.</param>
    public static (int Width, int Height) GetInitialSize(int monitorHeight, float scale, bool isMac = false)
    {
        var reservedHeight = isMac ? ReservedHeightOnMac : ReservedHeight * scale;
        var availableHeight = monitorHeight <= 0 ? Screen.Height : MathF.Min(monitorHeight * 0.9f, monitorHeight - reservedHeight);
        var height = (int)MathF.Min(availableHeight, MathF.Max(Screen.Height, monitorHeight * 0.75f));
        return ((int)(height * Screen.Width / Screen.Height), height);
    }
}
