using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// Finds the first press and release of the left mouse button in the system's event queue, without removing them.
/// Raylib only reports the button's state after the last event, which misses short taps on a touchpad or during a slow frame.
/// Not supported on macOS.
/// </summary>
internal static unsafe partial class MouseEventQueue
{
    private const int LeftButton = 1;

    private static bool s_isUnsupported = !OperatingSystem.IsLinux() && !OperatingSystem.IsWindows();

    public static (Vector2? PressPosition, Vector2? ReleasePosition) Peek()
    {
        if (s_isUnsupported)
            return default;
        if (OperatingSystem.IsWindows())
            return (FindMessagePosition(WindowsMessage.LeftButtonDown), FindMessagePosition(WindowsMessage.LeftButtonUp));
        var found = default((Vector2? PressPosition, Vector2? ReleasePosition));
        var eventBuffer = stackalloc long[24]; // XCheckIfEvent needs a buffer the size of an XEvent
        try
        {
            if (glXGetCurrentDisplay() is var display and not 0)
                XCheckIfEvent(display, eventBuffer, &RecordEvent, &found);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            s_isUnsupported = true;
        }
        return found;
    }

    // ---- implementation for Linux

    /// <summary>Called by X11 for each queued event. Records the first mouse press and release. 0 keeps the event in the queue.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int RecordEvent(nint display, ButtonEvent* xEvent, (Vector2? PressPosition, Vector2? ReleasePosition)* found)
    {
        if (xEvent->Type == ButtonEvent.PressType && xEvent->Button == LeftButton)
            found->PressPosition ??= new Vector2(xEvent->X, xEvent->Y);
        else if (xEvent->Type == ButtonEvent.ReleaseType && xEvent->Button == LeftButton)
            found->ReleasePosition ??= new Vector2(xEvent->X, xEvent->Y);
        return 0;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct ButtonEvent
    {
        public const int PressType = 4, ReleaseType = 5;

        public int Type;
        public nuint Serial;
        public int IsSynthetic;
        public nint Display;
        public nuint Window, Root, Child, Time;
        public int X, Y, RootX, RootY;
        public uint State, Button;
    }

    [LibraryImport("libGL.so.1")]
    private static partial nint glXGetCurrentDisplay();

    [LibraryImport("libX11.so.6")]
    private static partial int XCheckIfEvent(nint display, void* eventBuffer, delegate* unmanaged[Cdecl]<nint, ButtonEvent*, (Vector2? PressPosition, Vector2? ReleasePosition)*, int> predicate, void* argument);

    // ---- implementation for Windows

    /// <summary>
    /// Disables press-and-hold, the touch gesture for a right click on Windows. While it is enabled, Windows reports a press only
    /// when the touch moves or ends, so the joystick would react late.
    /// </summary>
    public static void DisablePressAndHold(void* window) => _ = SetPropW((nint)window, "MicrosoftTabletPenServiceProperty", PressAndHoldDisabled);

    private static Vector2? FindMessagePosition(uint message) =>
        PeekMessageW(out var found, 0, message, message, 0) != 0 && found.Message == message ? new Vector2((short)found.Position, (short)(found.Position >> 16)) : null;

    [StructLayout(LayoutKind.Sequential)]
    private struct WindowsMessage
    {
        public const uint LeftButtonDown = 0x201, LeftButtonUp = 0x202;

        public nint Window;
        public uint Message;
        public nint Keys, Position;
        public uint Time;
        public int ScreenX, ScreenY, Reserved;
    }

    private const nint PressAndHoldDisabled = 1;

    [LibraryImport("user32.dll", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int SetPropW(nint window, string name, nint value);

    [LibraryImport("user32.dll")]
    private static partial int PeekMessageW(out WindowsMessage found, nint window, uint first, uint last, uint remove);
}
