using System.Diagnostics;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// Runs the game in a window. The screen is scaled to fit; the rest of the window is dark.
/// EMBERWATCH_SHOT=title.png:2.5 saves a screenshot after 2.5 seconds and exits.
/// </summary>
public static partial class WindowHost
{
    private static readonly Raylib_cs.Color s_borderColor = new(13, 8, 22, 255);
    private static readonly string[] s_softwareDrivers = ["llvmpipe", "softpipe", "SwiftShader", "Software", "Basic Render"];
    private static string? s_screenshotPath;

    /// <summary>Whether OpenGL runs on the CPU, without a graphics card.</summary>
    private static bool s_isSoftwareRendered;

    /// <param name="start">Builds the first scene. Called when the window is open.</param>
    /// <param name="icon">A square image in PNG format.</param>
    public static void Run(string title, Action start, byte[]? icon = null)
    {
        // HasDisplay keeps its connection to the X server open: without any client, the server may restart and reject the window.
        if (OperatingSystem.IsLinux() && !HasDisplay())
            throw new PlatformNotSupportedException(Environment.GetEnvironmentVariable("DISPLAY") is { Length: > 0 } display
                ? $"Can't open a window: the display {display} can't be reached."
                : "Can't open a window: there is no display (DISPLAY is not set).");
        // Only macOS needs a flag to render at full resolution. Elsewhere, the window's size is in pixels anyway.
        Raylib.SetConfigFlags(ConfigFlags.HiddenWindow | ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.VSyncHint
            | (OperatingSystem.IsMacOS() ? ConfigFlags.HighDpiWindow : 0));
        OpenWindow(title);
        Raylib.SetExitKey(KeyboardKey.Null); // by default, Escape closes the window; here it means "back"
        PlaceWindow();
        if (icon is not null)
            SetIcon(icon);
        (Device.ReadClipboard, Device.WriteClipboard) = (Raylib.GetClipboardText_, Raylib.SetClipboardText);
        Device.BringWindowToFront = static () =>
        {
            if (Raylib.IsWindowMinimized())
                Raylib.RestoreWindow();
            Raylib.SetWindowFocused();
        };

        // Quit normally, with time to save, on Ctrl+C and when the system shuts down. Windows sends no signal at shutdown or
        // logoff: the next start continues from the last save.
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, QuitOnSignal);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, QuitOnSignal);
        // SIGHUP is sent when the terminal is closed, and by desktops at logout, right after SIGTERM. Don't treat it as a second
        // signal, which would end the process before the game is saved.
        using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, static signal =>
        {
            signal.Cancel = true;
            App.Quit();
        });

        AudioDevice.Open();
        GameLoop.Reset();
        var painter = new GpuPainter();
        start();
        if (Environment.GetEnvironmentVariable("EMBERWATCH_SHOT") is { Length: > 0 } screenshotSetting)
            SaveScreenshotAndQuit(screenshotSetting).Forget();
        try
        {
            Play(painter, new WindowInput());
        }
        catch
        {
            App.RaiseQuitting(); // save the player's progress even after an error
            throw;
        }

        App.RaiseQuitting();
        (Device.ReadClipboard, Device.WriteClipboard, Device.BringWindowToFront) = (null, null, null);
        AudioDevice.Close();
        Raylib.CloseWindow();
    }

    /// <summary>Whether there is an X server. Raylib crashes without one.</summary>
    private static bool HasDisplay()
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

    private static unsafe void OpenWindow(string title)
    {
        Raylib.SetTraceLogLevel(TraceLogLevel.Info);
        Raylib.SetTraceLogCallback(&HandleRaylibLog);
        Raylib.InitWindow((int)Screen.Width, (int)Screen.Height, title);
        Raylib.SetTraceLogCallback(null);
        Raylib.SetTraceLogLevel(TraceLogLevel.Error);
        if (OperatingSystem.IsWindows())
            MouseEventQueue.DisablePressAndHold(Raylib.GetWindowHandle());
    }

    /// <summary>
    /// Reads raylib's log, which is the only source for the name of the graphics driver and for errors when opening the window.
    /// After such an error raylib would continue and crash, so the game exits here. Exceptions can't pass through native code.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe void HandleRaylibLog(int level, sbyte* format, sbyte* values)
    {
        var message = Logging.GetLogMessage((nint)format, (nint)values);
        if (message.Contains("Renderer:"))
            s_isSoftwareRendered = s_softwareDrivers.Any(message.Contains);
        // These GLFW errors mean that OpenGL 3.3 isn't available. Ignore all other messages.
        if (!message.Contains("Failed to initialize") && !message.Contains("Error: 65542") && !message.Contains("Error: 65543") && !message.Contains("Error: 65545"))
            return;
        StartFailure.Report("Can't open a window: the graphics driver doesn't support OpenGL 3.3.");
        Environment.Exit(1);
    }

    private static void QuitOnSignal(PosixSignalContext signal)
    {
        signal.Cancel = !App.ShouldQuit; // first signal: quit with time to save; second signal: the system ends the process immediately
        App.Quit();
    }

    /// <summary>Saves a screenshot of the next frame as a PNG file.</summary>
    public static void SaveNextFrame(string path) => s_screenshotPath = path;

    private static async Task SaveScreenshotAndQuit(string setting)
    {
        var colon = setting.LastIndexOf(':');
        var hasDelay = float.TryParse(setting.AsSpan(colon + 1), CultureInfo.InvariantCulture, out var seconds);
        await Async.RealDelay(hasDelay ? seconds : 1);
        SaveNextFrame(hasDelay ? setting[..colon] : setting);
        await Async.NextFrame();
        App.Quit();
    }

    private static void Play(GpuPainter painter, WindowInput input)
    {
        var list = new DrawList { MaxPagesPerBatch = s_isSoftwareRendered ? 1 : Batch.MaxPages };
        var pacer = new FramePacer();
        var clock = Stopwatch.StartNew();
        var display = (Monitor: -1, Rate: 0);
        Raylib.PollInputEvents(); // updates the window size, which the window manager may have changed again
        Raylib.ClearBackground(s_borderColor);
        Raylib.SwapScreenBuffer(); // some drivers keep drawing at the old size until the first swap
        while (!App.ShouldQuit)
        {
            GameLoop.RunFrame((float)pacer.TimeStep);
            if (!s_isSoftwareRendered && Time.FrameCount % 60 == 1 && display != (display = GetDisplay()))
                pacer.SetDisplay(display.Rate);

            var viewport = GetViewport();
            Screen.PixelRatio = viewport.PixelRatio;
            Renderer.Draw(list);
            Raylib.ClearBackground(s_borderColor);
            painter.Draw(list, viewport);
            if (s_screenshotPath is not null)
                SaveScreenshot(viewport);

            // Poll the input until just before the buffer swap, or quick taps within a frame would be lost. With software
            // rendering, swap first, because the swap does the rendering.
            if (s_isSoftwareRendered)
                Raylib.SwapScreenBuffer();
            else
                GpuFrameQueue.StartRendering();
            input.PollUntil(clock, pacer.NextPresentTime);
            var swapTime = clock.Elapsed.TotalSeconds;
            if (!s_isSoftwareRendered)
            {
                Raylib.SwapScreenBuffer();
                if (pacer.ShouldWaitForDisplay)
                    GpuFrameQueue.WaitUntilPresented();
            }
            pacer.RecordPresent(swapTime, presentedTime: clock.Elapsed.TotalSeconds);
            if (!s_isSoftwareRendered)
                input.PollUntil(clock, 0);
        }
    }

    /// <summary>The monitor that shows the window, and its reported refresh rate.</summary>
    private static (int Monitor, int Rate) GetDisplay()
    {
        var monitor = Raylib.GetCurrentMonitor();
        return (monitor, Raylib.GetMonitorRefreshRate(monitor));
    }

    internal static WindowViewport GetViewport() =>
        new(Raylib.GetRenderWidth(), Raylib.GetRenderHeight(), (float)Raylib.GetRenderWidth() / Math.Max(1, Raylib.GetScreenWidth()));

    /// <summary>Sets the initial size of the window, centers it on the monitor and shows it.</summary>
    private static void PlaceWindow()
    {
        var monitor = Raylib.GetCurrentMonitor();
        var (width, height) = WindowViewport.GetInitialSize(Raylib.GetMonitorHeight(monitor), Raylib.GetWindowScaleDPI().Y, OperatingSystem.IsMacOS());
        Raylib.SetWindowSize(width, height);
        var corner = Raylib.GetMonitorPosition(monitor); // not 0 on a secondary monitor
        Raylib.SetWindowPosition((int)corner.X + (Raylib.GetMonitorWidth(monitor) - width) / 2, (int)corner.Y + (Raylib.GetMonitorHeight(monitor) - height) / 2);
        // Wait until the window has its new size, or the first frame would be cropped. Only macOS resizes it immediately.
        for (var stopwatch = Stopwatch.StartNew(); !OperatingSystem.IsMacOS() && Raylib.GetRenderHeight() != height && stopwatch.ElapsedMilliseconds < 200;)
        {
            Thread.Sleep(1);
            Raylib.PollInputEvents();
        }
        Raylib.ClearWindowState(ConfigFlags.HiddenWindow);
        Raylib.SetMouseScale(1, 1); // turn off raylib's scaling of mouse positions: WindowViewport converts them
    }

    private static unsafe void SetIcon(byte[] file)
    {
        using var bitmap = SKBitmap.Decode(file, SKBitmap.DecodeBounds(file).WithColorType(SKColorType.Rgba8888).WithAlphaType(SKAlphaType.Unpremul));
        Raylib.SetWindowIcon(new Raylib_cs.Image { Data = (void*)bitmap.GetPixels(), Width = bitmap.Width, Height = bitmap.Height, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 });
    }

    private static unsafe void SaveScreenshot(WindowViewport viewport)
    {
        var pixels = Rlgl.ReadScreenPixels(viewport.WindowWidth, viewport.WindowHeight);
        using var all = SKImage.FromPixels(new SKImageInfo(viewport.WindowWidth, viewport.WindowHeight, SKColorType.Rgba8888, SKAlphaType.Opaque), (nint)pixels);
        using var screen = all.Subset(SKRectI.Create(viewport.X, viewport.Y, viewport.Width, viewport.Height));
        using (var file = File.Create(s_screenshotPath!))
            screen.Encode(SKEncodedImageFormat.Png, 100).SaveTo(file);
        Raylib.MemFree(pixels);
        s_screenshotPath = null;
    }
}
