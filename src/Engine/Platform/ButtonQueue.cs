using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// Finds the first press and release of the left mouse button in the system's event queue, without removing them.
/// Raylib only reports the button's state after the last event, which misses short taps on a touchpad or during a slow frame.
/// Not supported on macOS.
/// </summary>
internal static unsafe partial class ButtonQueue
{
    private const int LeftButton = 1;

    private static bool s_isClosed = !OperatingSystem.IsLinux() && !OperatingSystem.IsWindows();

    public static (Vector2? Pressed, Vector2? Released) Look()
    {
        if (s_isClosed)
            return default;
        if (OperatingSystem.IsWindows())
            return (Find(WindowsEvent.LeftDown), Find(WindowsEvent.LeftUp));
        var found = default((Vector2? Pressed, Vector2? Released));
        var unused = stackalloc long[24]; // XCheckIfEvent needs a buffer the size of an XEvent
        try
        {
            if (glXGetCurrentDisplay() is var display and not 0)
                XCheckIfEvent(display, unused, &Note, &found);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            s_isClosed = true;
        }
        return found;
    }

    // ---- Linux

    /// <summary>Predicate that X11 calls for each queued event. Returns 0, so that none is removed from the queue.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Note(nint display, ButtonEvent* it, (Vector2? Pressed, Vector2? Released)* found)
    {
        if (it->Type == ButtonEvent.Press && it->Button == LeftButton)
            found->Pressed ??= new Vector2(it->X, it->Y);
        else if (it->Type == ButtonEvent.Release && it->Button == LeftButton)
            found->Released ??= new Vector2(it->X, it->Y);
        return 0;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct ButtonEvent
    {
        public const int Press = 4, Release = 5;

        public int Type;
        public nuint Serial;
        public int Sent;
        public nint Display;
        public nuint Window, Root, Child, Time;
        public int X, Y, RootX, RootY;
        public uint State, Button;
    }

    [LibraryImport("libGL.so.1")]
    private static partial nint glXGetCurrentDisplay();

    [LibraryImport("libX11.so.6")]
    private static partial int XCheckIfEvent(nint display, void* into, delegate* unmanaged[Cdecl]<nint, ButtonEvent*, (Vector2? Pressed, Vector2? Released)*, int> wanted, void* argument);

    // ---- Windows

    /// <summary>
    /// Disables press-and-hold, the right-click gesture of Windows on touch screens. With it, a touch is only reported once the
    /// finger moves or lifts: press and release of a tap arrive together, and the joystick reacts late.
    /// </summary>
    public static void HearFingersAtOnce(void* window) => _ = SetPropW((nint)window, "MicrosoftTabletPenServiceProperty", NoPressAndHold);

    private static Vector2? Find(uint message) =>
        PeekMessageW(out var found, 0, message, message, 0) != 0 && found.Message == message ? new Vector2((short)found.Position, (short)(found.Position >> 16)) : null;

    [StructLayout(LayoutKind.Sequential)]
    private struct WindowsEvent
    {
        public const uint LeftDown = 0x201, LeftUp = 0x202;

        public nint Window;
        public uint Message;
        public nint Keys, Position;
        public uint Time;
        public int ScreenX, ScreenY, Reserved;
    }

    private const nint NoPressAndHold = 1;

    [LibraryImport("user32.dll", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int SetPropW(nint window, string name, nint value);

    [LibraryImport("user32.dll")]
    private static partial int PeekMessageW(out WindowsEvent found, nint window, uint first, uint last, uint remove);
}
