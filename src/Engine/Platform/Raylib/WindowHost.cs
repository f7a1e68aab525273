using System.Diagnostics;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;
using SkiaSharp;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>
/// Runs the game in a window: the whole screen scaled to fit, dark beside it.
/// EMBERWATCH_SHOT=title.png:2.5 writes what the window shows after so many seconds, and ends the program.
/// </summary>
public static partial class WindowHost
{
    private static readonly Raylib_cs.Color s_border = new(13, 8, 22, 255);
    private static readonly string[] s_softwareDrivers = ["llvmpipe", "softpipe", "SwiftShader", "Software", "Basic Render"];
    private static string? s_shot;

    /// <summary>The processor draws, in the place of a graphics card.</summary>
    private static bool s_drawnBySoftware;

    /// <param name="start">Builds the first scene; the window is open then.</param>
    /// <param name="icon">A square picture as a PNG file.</param>
    public static void Run(string title, Action start, byte[]? icon = null)
    {
        // It stays connected: a display that nobody else uses starts anew when its last visitor goes, and turns the window away meanwhile.
        if (OperatingSystem.IsLinux() && !ReachDisplay())
            throw new PlatformNotSupportedException(Environment.GetEnvironmentVariable("DISPLAY") is { Length: > 0 } display
                ? $"The display {display} can't be reached to open a window on."
                : "There is no display to open a window on.");
        // Only macOS counts a window in other units than pixels, and needs to be told that we want all of them.
        Lib.SetConfigFlags(ConfigFlags.HiddenWindow | ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.VSyncHint
            | (OperatingSystem.IsMacOS() ? ConfigFlags.HighDpiWindow : 0));
        Open(title);
        Lib.SetExitKey(KeyboardKey.Null); // Escape means "back"
        Place();
        if (icon is not null)
            SetIcon(icon);
        (Device.ReadClipboard, Device.WriteClipboard) = (Lib.GetClipboardText_, Lib.SetClipboardText);
        Device.ShowWindow = static () =>
        {
            if (Lib.IsWindowMinimized())
                Lib.RestoreWindow();
            Lib.SetWindowFocused();
        };

        // Ctrl+C in the terminal, or the system shutting down: there is still time to save. Only Windows sends no signal
        // when it shuts down or the player logs off: there the game goes on from what was saved before.
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, Leave);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Leave);
        // The terminal closes, or a desktop logs out: there it follows SIGTERM at once and means nothing more.
        using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, static signal =>
        {
            signal.Cancel = true;
            App.Quit();
        });

        AudioDevice.Open();
        Loop.Reset();
        var painter = new GpuPainter();
        start();
        if (Environment.GetEnvironmentVariable("EMBERWATCH_SHOT") is { Length: > 0 } wish)
            ShootAndQuit(wish).Forget();
        try
        {
            Play(painter, new WindowInput());
        }
        catch
        {
            App.ReportQuit(); // the run is saved, whatever broke
            throw;
        }

        App.ReportQuit();
        (Device.ReadClipboard, Device.WriteClipboard, Device.ShowWindow) = (null, null, null);
        AudioDevice.Close();
        Lib.CloseWindow();
    }

    /// <summary>The window library crashes where no display answers.</summary>
    private static bool ReachDisplay()
    {
        try
        {
            return XOpenDisplay(0) != 0;
        }
        catch (DllNotFoundException)
        {
            return false;
        }
    }

    [LibraryImport("libX11.so.6")]
    private static partial nint XOpenDisplay(nint name);

    private static unsafe void Open(string title)
    {
        Lib.SetTraceLogLevel(TraceLogLevel.Info);
        Lib.SetTraceLogCallback(&ReadLog);
        Lib.InitWindow((int)Screen.Width, (int)Screen.Height, title);
        Lib.SetTraceLogCallback(null);
        Lib.SetTraceLogLevel(TraceLogLevel.Error);
        if (OperatingSystem.IsWindows())
            ButtonQueue.HearFingersAtOnce(Lib.GetWindowHandle());
    }

    /// <summary>
    /// The library's log alone names the driver. It also only mentions there that it gets no window, goes on without and
    /// crashes. Nothing can be thrown through it.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe void ReadLog(int level, sbyte* format, sbyte* values)
    {
        var message = Logging.GetLogMessage((nint)format, (nint)values);
        if (message.Contains("Renderer:"))
            s_drawnBySoftware = s_softwareDrivers.Any(message.Contains);
        // No OpenGL, an older one, none with the colours we need.
        if (!message.Contains("Failed to initialize") && !message.Contains("Error: 65542") && !message.Contains("Error: 65543") && !message.Contains("Error: 65545"))
            return;
        StartFailure.Tell("No window could be opened: the display's driver offers no OpenGL 3.3.");
        Environment.Exit(1);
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

    private static void Play(GpuPainter painter, WindowInput input)
    {
        var list = new DrawList { PagesPerBatch = s_drawnBySoftware ? 1 : Batch.MaxPages };
        var pace = new FramePace();
        var clock = Stopwatch.StartNew();
        var display = (Monitor: -1, Rate: 0);
        Lib.PollInputEvents(); // a window manager may have changed the size once more
        Lib.ClearBackground(s_border);
        Lib.SwapScreenBuffer(); // a driver may go on drawing for the old size until then
        while (!App.ShallQuit)
        {
            Loop.Frame((float)pace.Step);
            if (!s_drawnBySoftware && Time.Frame % 60 == 1 && display != (display = Display()))
                pace.Begin(display.Rate);

            var frame = Frame();
            Screen.Sharpness = frame.Sharpness;
            Renderer.Draw(list);
            var ready = clock.Elapsed.TotalSeconds;
            Lib.ClearBackground(s_border);
            painter.Draw(list, frame);
            if (s_shot is not null)
                Shoot(frame);

            // Showing the picture may wait for the display. Until just before, the finger is asked often, for a quick
            // tap begins and ends within a frame. Without a graphics card the drawing itself begins only here.
            if (s_drawnBySoftware)
                Lib.SwapScreenBuffer();
            input.ReadUntil(clock, pace.Due);
            var handed = clock.Elapsed.TotalSeconds;
            if (!s_drawnBySoftware)
            {
                Lib.SwapScreenBuffer();
                if (pace.IsAhead(ready))
                    PictureQueue.Await();
            }
            pace.Taken(ready, handed, taken: clock.Elapsed.TotalSeconds);
            if (!s_drawnBySoftware)
                input.ReadUntil(clock, 0);
        }
    }

    /// <summary>On which one the window lies, and how many turns a second that one claims.</summary>
    private static (int Monitor, int Rate) Display()
    {
        var monitor = Lib.GetCurrentMonitor();
        return (monitor, Lib.GetMonitorRefreshRate(monitor));
    }

    internal static WindowFrame Frame() =>
        new(Lib.GetRenderWidth(), Lib.GetRenderHeight(), (float)Lib.GetRenderWidth() / Math.Max(1, Lib.GetScreenWidth()));

    /// <summary>Shows the window in the middle of the monitor, as large as suits it.</summary>
    private static void Place()
    {
        var monitor = Lib.GetCurrentMonitor();
        var (width, height) = WindowFrame.Best(Lib.GetMonitorHeight(monitor), Lib.GetWindowScaleDPI().Y, OperatingSystem.IsMacOS());
        Lib.SetWindowSize(width, height);
        var corner = Lib.GetMonitorPosition(monitor); // of several, only one begins at 0
        Lib.SetWindowPosition((int)corner.X + (Lib.GetMonitorWidth(monitor) - width) / 2, (int)corner.Y + (Lib.GetMonitorHeight(monitor) - height) / 2);
        // The display answers in its own time, only that of macOS at once. A picture drawn before would be cut to the old size.
        for (var patience = Stopwatch.StartNew(); !OperatingSystem.IsMacOS() && Lib.GetRenderHeight() != height && patience.ElapsedMilliseconds < 200;)
        {
            Thread.Sleep(1);
            Lib.PollInputEvents();
        }
        Lib.ClearWindowState(ConfigFlags.HiddenWindow);
        Lib.SetMouseScale(1, 1); // WindowFrame knows it, for every size that the window takes
    }

    private static unsafe void SetIcon(byte[] file)
    {
        using var picture = SKBitmap.Decode(file, SKBitmap.DecodeBounds(file).WithColorType(SKColorType.Rgba8888).WithAlphaType(SKAlphaType.Unpremul));
        Lib.SetWindowIcon(new Raylib_cs.Image { Data = (void*)picture.GetPixels(), Width = picture.Width, Height = picture.Height, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 });
    }

    private static unsafe void Shoot(WindowFrame frame)
    {
        var pixels = Rlgl.ReadScreenPixels(frame.WindowWidth, frame.WindowHeight);
        using var all = SKImage.FromPixels(new SKImageInfo(frame.WindowWidth, frame.WindowHeight, SKColorType.Rgba8888, SKAlphaType.Opaque), (nint)pixels);
        using var screen = all.Subset(SKRectI.Create(frame.X, frame.Y, frame.Width, frame.Height));
        using (var file = File.Create(s_shot!))
            screen.Encode(SKEncodedImageFormat.Png, 100).SaveTo(file);
        Lib.MemFree(pixels);
        s_shot = null;
    }
}
