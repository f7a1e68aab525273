using System.Diagnostics;
using System.Numerics;
using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>Passes the window's mouse, keyboard and focus events on to the game.</summary>
internal sealed class WindowInput
{
    private static readonly Dictionary<KeyboardKey, Key> s_keyMap = new()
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

    private readonly List<KeyboardKey> _heldKeys = [];
    private bool _hasBeenFocused, _isMouseDown;

    static WindowInput()
    {
        for (var i = 0; i < 26; i++)
            s_keyMap[KeyboardKey.A + i] = Key.A + i;
        for (var i = 0; i < 10; i++)
            s_keyMap[KeyboardKey.Zero + i] = Key.Digit0 + i;
        for (var i = 0; i < 12; i++)
            s_keyMap[KeyboardKey.F1 + i] = Key.F1 + i;
    }

    /// <summary>
    /// Polls the input at least once, then every few milliseconds until the clock reaches the given time. While the window is
    /// minimized, blocks until it is restored or closed.
    /// </summary>
    public void PollUntil(Stopwatch clock, double seconds)
    {
        while (true)
        {
            var (pressPosition, releasePosition) = MouseEventQueue.Peek();
            Raylib.PollInputEvents();
            if (Raylib.WindowShouldClose()) // check after each poll: the next one resets the request to close the window
                App.Quit();
            // Some systems never report the focus, so it only counts as lost if the window has had it before.
            _hasBeenFocused |= Raylib.IsWindowFocused();
            App.ReportFocus(!_hasBeenFocused || Raylib.IsWindowFocused());
            ReadPointer(pressPosition, releasePosition);
            ReadKeys();
            AudioPlayer.IsWindowMinimized = Raylib.IsWindowMinimized() && !App.ShouldQuit;
            if (AudioPlayer.IsWindowMinimized)
            {
                MainThread.RunPostedCalls(); // may restore the window: a second instance of the game requests that with a posted call
                Thread.Sleep(100);
                continue;
            }
            var left = seconds - clock.Elapsed.TotalSeconds;
            if (left <= 0)
                return;
            Raylib.WaitTime(Math.Min(left, 0.0032)); // sleeps for 3 ms, 95 % of this value: Windows can only sleep for whole milliseconds
        }
    }

    private void ReadPointer(Vector2? pressPosition, Vector2? releasePosition)
    {
        var viewport = WindowHost.GetViewport();
        // Keep the order of the events: if the button was already down, it was released before the new press, otherwise after it.
        if (_isMouseDown)
            Feed(releasePosition, false);
        Feed(pressPosition, true);
        if (!_isMouseDown)
            Feed(releasePosition, false);
        _isMouseDown = Raylib.IsMouseButtonDown(MouseButton.Left);
        Feed(Raylib.GetMousePosition(), _isMouseDown);
        if (Raylib.GetMouseWheelMove() is var steps and not 0)
            Input.FeedWheel(steps);

        void Feed(Vector2? position, bool down)
        {
            if (position is { } mouse)
                Input.FeedPointer(viewport.ToScreen(mouse), down);
        }
    }

    private void ReadKeys()
    {
        while ((KeyboardKey)Raylib.GetKeyPressed() is var code and not KeyboardKey.Null)
            if (s_keyMap.TryGetValue(code, out var key))
            {
                _heldKeys.Add(code);
                Input.FeedKey(key, true);
            }
        for (var i = _heldKeys.Count - 1; i >= 0; i--)
            if (Raylib.IsKeyUp(_heldKeys[i]))
            {
                Input.FeedKey(s_keyMap[_heldKeys[i]], false);
                _heldKeys.RemoveAt(i);
            }
        while (Raylib.GetCharPressed() is var letter and > 0)
            if (System.Text.Rune.IsValid(letter))
                Input.FeedText(char.ConvertFromUtf32(letter));
    }
}
