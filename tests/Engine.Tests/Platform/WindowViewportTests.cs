/*
 * Checks how WindowViewport fits a 9:16 game area into a window and converts between mouse and
 * screen positions. One test compares the placed area, one the initial window height on macOS, and
 * the last sends points from mouse to screen position and back for several window shapes and pixel
 * densities.
 */
using System.Numerics;

namespace Emberwatch.Engine.Tests.Platform;

public sealed class WindowViewportTests
{
    /// <summary>
    /// The area is the largest 9:16 rectangle, centered: 1920 x 1080 allows a width of 1080 * 9 /
    /// 16 = 607.5, rounded to 608, which leaves (1920 - 608) / 2 = 656 on the left.
    /// </summary>
    [Theory]
    [InlineData(720, 1280, 0, 0, 720, 1280)]
    [InlineData(1920, 1080, 656, 0, 608, 1080)]
    [InlineData(360, 1280, 0, 320, 360, 640)]
    public void The_game_area_fits_any_window_size(int width, int height, int x, int y, int w, int h)
    {
        var viewport = new WindowViewport(width, height);
        Assert.Equal((x, y, w, h), (viewport.X, viewport.Y, viewport.Width, viewport.Height));
    }

    [Theory]
    [InlineData(900), InlineData(982), InlineData(1440)]
    public void The_window_fits_between_menu_bar_and_Dock_on_macOS(int monitor)
    {
        const int menuAndTitle = 37 + 28, dock = 78;
        // Half of the unused height is the gap on either side of a centered window. It must cover
        // the larger bar, 78, without exceeding a quarter of the monitor: 78 to 225 for a height
        // of 900.
        Assert.InRange((monitor - WindowViewport.GetInitialSize(monitor, 2, isMac: true).Height) / 2, Math.Max(menuAndTitle, dock), monitor / 4);
    }

    /// <summary>
    /// Mouse positions are in pixels on Windows and Linux, in points on macOS. Both are checked for the initial and for resized
    /// windows.
    /// </summary>
    [Theory]
    [InlineData(768, 1), InlineData(1080, 1), InlineData(1080, 1.25f), InlineData(1440, 1.5f), InlineData(2160, 2)]
    public void Mouse_positions_map_to_screen_positions_on_every_monitor(int monitor, float scale)
    {
        var (width, height) = WindowViewport.GetInitialSize(monitor, scale);
        Assert.InRange(height, monitor / 2, monitor - 90 * scale);
        foreach (var pixelsPerUnit in new[] { 1, scale })
            foreach (var (w, h) in new[] { (width, height), (width * 2, height), (width, height / 3), (300, 900) })
            {
                var viewport = new WindowViewport(w, h, pixelsPerUnit);
                foreach (var fraction in new[] { 0, 0.25f, 0.5f, 1 }) // from the upper left to the lower right corner
                {
                    var mouse = new Vector2(viewport.X + viewport.Width * fraction, viewport.Y + viewport.Height * fraction) / pixelsPerUnit;
                    var screenPosition = viewport.ToScreen(mouse);
                    Assert.Equal(Screen.Width * fraction, screenPosition.X, 0.01f);
                    // Mouse Y grows downwards but screen Y upwards, so fraction 0 must give
                    // Screen.Height.
                    Assert.Equal(Screen.Height * (1 - fraction), screenPosition.Y, 0.01f);
                    Assert.True(Vector2.Distance(mouse, viewport.ToMouse(screenPosition)) < 0.01f);
                }
            }
    }
}
