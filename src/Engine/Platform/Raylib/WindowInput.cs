using System.Diagnostics;
using System.Numerics;
using Raylib_cs;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>Brings the mouse, the keys and the focus of the window to the game.</summary>
internal sealed class WindowInput
{
    private static readonly Dictionary<KeyboardKey, Key> s_keys = new()
    {
        [KeyboardKey.Backspace] = Key.Backspace,
        [KeyboardKey.Tab] = Key.Tab,
        [KeyboardKey.Enter] = Key.Return,
        [KeyboardKey.KpEnter] = Key.Return,
        [KeyboardKey.Escape] = Key.Escape,
        [KeyboardKey.Space] = Key.Space,
        [KeyboardKey.Delete] = Key.Delete,
        [KeyboardKey.Up] = Key.Up,
        [KeyboardKey.Down] = Key.Down,
        [KeyboardKey.Right] = Key.Right,
        [KeyboardKey.Left] = Key.Left,
        [KeyboardKey.Home] = Key.Home,
        [KeyboardKey.End] = Key.End,
        [KeyboardKey.LeftShift] = Key.Shift,
        [KeyboardKey.RightShift] = Key.Shift,
        [KeyboardKey.LeftControl] = Key.Control,
        [KeyboardKey.RightControl] = Key.Control,
        [KeyboardKey.LeftAlt] = Key.Alt,
        [KeyboardKey.RightAlt] = Key.Alt,
        [KeyboardKey.LeftSuper] = Key.Command,
        [KeyboardKey.RightSuper] = Key.Command,
    };

    private readonly List<KeyboardKey> _held = [];
    private bool _wasFocused, _isDown;

    static WindowInput()
    {
        for (var i = 0; i < 26; i++)
            s_keys[KeyboardKey.A + i] = Key.A + i;
        for (var i = 0; i < 10; i++)
            s_keys[KeyboardKey.Zero + i] = Key.Alpha0 + i;
        for (var i = 0; i < 12; i++)
            s_keys[KeyboardKey.F1 + i] = Key.F1 + i;
    }

    /// <summary>Reads at least once, and again every few moments until the clock shows so many seconds. While the window is minimised it waits for its return, or for the end.</summary>
    public void ReadUntil(Stopwatch clock, double seconds)
    {
        while (true)
        {
            var (pressed, released) = ButtonQueue.Look();
            Lib.PollInputEvents();
            if (Lib.WindowShouldClose()) // forgotten at the next look
                App.Quit();
            // Some systems never say that a window has the focus; it counts as lost once it was there.
            _wasFocused |= Lib.IsWindowFocused();
            App.ReportFocus(!_wasFocused || Lib.IsWindowFocused());
            ReadPointer(pressed, released);
            ReadKeys();
            AudioPlayer.IsAway = Lib.IsWindowMinimized() && !App.ShallQuit;
            if (AudioPlayer.IsAway)
            {
                MainThread.Pump(); // whoever starts the game again wants this window back
                Thread.Sleep(100);
                continue;
            }
            var left = seconds - clock.Elapsed.TotalSeconds;
            if (left <= 0)
                return;
            Lib.WaitTime(Math.Min(left, 0.0032)); // it sleeps for 95 % of it, and Windows only for whole milliseconds
        }
    }

    private void ReadPointer(Vector2? pressed, Vector2? released)
    {
        var frame = WindowHost.Frame();
        if (_isDown)
            Feed(released, false);
        Feed(pressed, true);
        if (!_isDown)
            Feed(released, false);
        _isDown = Lib.IsMouseButtonDown(MouseButton.Left);
        Feed(Lib.GetMousePosition(), _isDown);
        if (Lib.GetMouseWheelMove() is var turns and not 0)
            Input.FeedWheel(turns);

        void Feed(Vector2? at, bool down)
        {
            if (at is { } mouse)
                Input.FeedPointer(frame.ToScreen(mouse), down);
        }
    }

    private void ReadKeys()
    {
        while ((KeyboardKey)Lib.GetKeyPressed() is var code and not KeyboardKey.Null)
            if (s_keys.TryGetValue(code, out var key))
            {
                _held.Add(code);
                Input.FeedKey(key, true);
            }
        for (var i = _held.Count - 1; i >= 0; i--)
            if (Lib.IsKeyUp(_held[i]))
            {
                Input.FeedKey(s_keys[_held[i]], false);
                _held.RemoveAt(i);
            }
        while (Lib.GetCharPressed() is var letter and > 0)
            if (System.Text.Rune.IsValid(letter))
                Input.FeedText(char.ConvertFromUtf32(letter));
    }
}
