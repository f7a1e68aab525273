using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// Hears the left mouse button on Linux by itself. The window library only tells whether it is down at the moment it is
/// asked, and a tap on a touch pad can be over by then.
/// </summary>
internal sealed unsafe partial class QuickTaps
{
    private const int AllMasterDevices = 1, RawButtonPress = 15, GenericEvent = 35, LeftButton = 1;

    private readonly nint _display;

    /// <summary>The window library crashes where no display answers.</summary>
    public bool FoundDisplay { get; }

    /// <summary>Without the system's libraries it hears nothing.</summary>
    public QuickTaps()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _display = XOpenDisplay(0);
            FoundDisplay = _display != 0;
            var (major, minor) = (2, 0);
            if (_display == 0 || XIQueryVersion(_display, &major, &minor) != 0)
                return;
            var wanted = stackalloc byte[] { 0, 1 << (RawButtonPress - 8) };
            var mask = new EventMask { Device = AllMasterDevices, Length = 2, Bits = wanted };
            XISelectEvents(_display, XDefaultRootWindow(_display), &mask, 1);
            XFlush(_display);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            _display = 0;
        }
    }

    /// <summary>Presses since the last question, wherever the pointer was.</summary>
    public int Count()
    {
        var count = 0;
        var room = stackalloc long[24];
        while (_display != 0 && XPending(_display) > 0)
        {
            XNextEvent(_display, room);
            var it = (Event*)room;
            if (it->Type != GenericEvent || XGetEventData(_display, it) == 0)
                continue;
            if (it->Kind == RawButtonPress && ((RawEvent*)it->Data)->Button == LeftButton)
                count++;
            XFreeEventData(_display, it);
        }
        return count;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct EventMask
    {
        public int Device, Length;
        public byte* Bits;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct Event
    {
        public int Type;
        public nuint Serial;
        public int Sent;
        public nint Display;
        public int Extension, Kind;
        public uint Cookie;
        public void* Data;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct RawEvent
    {
        public int Type;
        public nuint Serial;
        public int Sent;
        public nint Display;
        public int Extension, Kind;
        public nuint Time;
        public int Device, Source, Button;
    }

    [LibraryImport("libX11.so.6")]
    private static partial nint XOpenDisplay(nint name);

    [LibraryImport("libX11.so.6")]
    private static partial nuint XDefaultRootWindow(nint display);

    [LibraryImport("libX11.so.6")]
    private static partial int XPending(nint display);

    [LibraryImport("libX11.so.6")]
    private static partial int XFlush(nint display);

    [LibraryImport("libX11.so.6")]
    private static partial int XNextEvent(nint display, void* into);

    [LibraryImport("libX11.so.6")]
    private static partial int XGetEventData(nint display, Event* it);

    [LibraryImport("libX11.so.6")]
    private static partial void XFreeEventData(nint display, Event* it);

    [LibraryImport("libXi.so.6")]
    private static partial int XIQueryVersion(nint display, int* major, int* minor);

    [LibraryImport("libXi.so.6")]
    private static partial int XISelectEvents(nint display, nuint window, EventMask* masks, int count);
}
