using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using Raylib_cs;
using SkiaSharp;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>
/// Runs the game in a window: the whole screen scaled to fit, dark beside it.
/// EMBERWATCH_SHOT=title.png:2.5 writes what the window shows after so many seconds, and ends the program.
/// </summary>
public static class WindowHost
{
    private const float FrameTime = 1f / 60;

    private static readonly Raylib_cs.Color s_border = new(13, 8, 22, 255);
    private static string? s_shot;

    /// <param name="start">Builds the first scene; the window is open then.</param>
    /// <param name="icon">A square picture as a PNG file.</param>
    public static void Run(string title, Action start, byte[]? icon = null)
    {
        // The library goes on without a display, and crashes.
        if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") is null or "" && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") is null or "")
            throw new PlatformNotSupportedException("There is no display to open a window on.");
        Lib.SetTraceLogLevel(TraceLogLevel.Error);
        Lib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.VSyncHint | ConfigFlags.HighDpiWindow);
        Lib.InitWindow((int)Screen.Width, (int)Screen.Height, title);
        if (!Lib.IsWindowReady())
            throw new PlatformNotSupportedException("No window could be opened: the display's driver offers no OpenGL 3.3.");
        Lib.SetExitKey(KeyboardKey.Null); // Escape means "back"
        FitMonitor();
        if (icon is not null)
            SetIcon(icon);
        (Device.ReadClipboard, Device.WriteClipboard) = (Lib.GetClipboardText_, Lib.SetClipboardText);

        // Ctrl+C in the terminal, or the system shutting down: there is still time to save.
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, Leave);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Leave);

        AudioDevice.Open();
        Loop.Reset();
        var painter = new GpuPainter();
        start();
        if (Environment.GetEnvironmentVariable("EMBERWATCH_SHOT") is { Length: > 0 } wish)
            ShootAndQuit(wish).Forget();
        Play(painter);

        App.ReportQuit();
        (Device.ReadClipboard, Device.WriteClipboard) = (null, null);
        AudioDevice.Close();
        Lib.CloseWindow();
    }

    private static void Leave(PosixSignalContext signal)
    {
        signal.Cancel = !App.ShallQuit; // the second time it means now
        App.Quit();
    }

    /// <summary>Writes the next frame into a PNG file, as the player sees it.</summary>
    public static void SaveNextFrame(string path) => s_shot = path;

    private static async Task ShootAndQuit(string wish)
    {
        var colon = wish.LastIndexOf(':');
        var timed = float.TryParse(wish.AsSpan(colon + 1), CultureInfo.InvariantCulture, out var seconds);
        await Async.RealDelay(timed ? seconds : 1);
        SaveNextFrame(timed ? wish[..colon] : wish);
        await Async.NextFrame();
        App.Quit();
    }

    private static void Play(GpuPainter painter)
    {
        var list = new DrawList();
        var input = new WindowInput();
        var clock = Stopwatch.StartNew();
        while (!Lib.WindowShouldClose() && !App.ShallQuit)
        {
            Loop.Frame(Steady((float)clock.Elapsed.TotalSeconds));
            clock.Restart();

            var frame = Fit(Lib.GetRenderWidth(), Lib.GetRenderHeight());
            Screen.Sharpness = frame.Height / Screen.Height;
            Renderer.Draw(list);
            Lib.ClearBackground(s_border);
            painter.Draw(list, frame);
            if (s_shot is not null)
                Shoot(frame);

            // Showing the picture may wait for the display. Until just before, the finger is asked often, for a quick
            // tap begins and ends within a frame.
            input.ReadUntil(clock, FrameTime - 0.003);
            Lib.SwapScreenBuffer();
            input.ReadUntil(clock, FrameTime);
        }
    }

    /// <summary>A frame that came almost in time is shown in time: measured to the microsecond, even motion would tremble.</summary>
    private static float Steady(float seconds) => MathF.Abs(seconds - FrameTime) < 0.003f ? FrameTime : seconds;

    /// <summary>The largest place for the screen in the middle of the window, in pixels.</summary>
    internal static (int X, int Y, int Width, int Height) Fit(int width, int height)
    {
        var scale = MathF.Min(width / Screen.Width, height / Screen.Height);
        var (w, h) = (Math.Max(1, (int)MathF.Round(Screen.Width * scale)), Math.Max(1, (int)MathF.Round(Screen.Height * scale)));
        return ((width - w) / 2, (height - h) / 2, w, h);
    }

    /// <summary>Shrinks the window where the monitor is lower than the screen, with room for bars.</summary>
    private static void FitMonitor()
    {
        var height = Lib.GetMonitorHeight(Lib.GetCurrentMonitor());
        if (height <= 0 || height >= Screen.Height * 1.08f)
            return;
        var room = (int)(height * 0.88f);
        var width = (int)(room * Screen.Width / Screen.Height);
        Lib.SetWindowSize(width, room);
        Lib.SetWindowPosition((Lib.GetMonitorWidth(Lib.GetCurrentMonitor()) - width) / 2, (height - room) / 2);
    }

    private static unsafe void SetIcon(byte[] file)
    {
        using var picture = SKBitmap.Decode(file, SKBitmap.DecodeBounds(file).WithColorType(SKColorType.Rgba8888).WithAlphaType(SKAlphaType.Unpremul));
        Lib.SetWindowIcon(new Raylib_cs.Image { Data = (void*)picture.GetPixels(), Width = picture.Width, Height = picture.Height, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 });
    }

    private static unsafe void Shoot((int X, int Y, int Width, int Height) frame)
    {
        var (width, height) = (Lib.GetRenderWidth(), Lib.GetRenderHeight());
        var pixels = Rlgl.ReadScreenPixels(width, height);
        using var all = SKImage.FromPixels(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque), (nint)pixels);
        using var screen = all.Subset(SKRectI.Create(frame.X, frame.Y, frame.Width, frame.Height));
        using (var file = File.Create(s_shot!))
            screen.Encode(SKEncodedImageFormat.Png, 100).SaveTo(file);
        Lib.MemFree(pixels);
        s_shot = null;
    }
}
