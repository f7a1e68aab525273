using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Keys of the keyboard. The values are the key codes of SDL 1.2.</summary>
public enum Key
{
    None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32,
    Digit0 = 48, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    A = 97, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Delete = 127, Up = 273, Down, Right, Left, Home = 278, End = 279,
    F1 = 282, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Shift = 304, Control = 306, Alt = 308, Command = 310,
}

/// <summary>
/// State of the pointer (mouse or touch) and the keyboard in the current frame. Positions are in pixels of the
/// 720 x 1280 screen, whatever the window's size, with the origin at the lower left.
/// </summary>
public static class Input
{
    private static readonly HashSet<Key> s_heldKeys = [], s_pressedKeys = [];
    private static readonly List<(Key Key, bool Down)> s_keyEvents = [];
    private static string s_typedText = "";
    private static readonly Queue<(Vector2 Position, bool IsHeld)> s_pointerEvents = [];
    private static bool s_isPointerHeld;
    private static Vector2 s_pointerPosition;
    private static float s_wheelSteps;

    static Input() => GameLoop.AddCallback(FramePhase.Input, BeginFrame);

    public static Vector2 PointerPosition { get; private set; }

    public static bool IsPointerHeld { get; private set; }

    /// <summary>Whether the pointer was pressed in this frame.</summary>
    public static bool WasPointerPressed { get; private set; }

    public static bool WasPointerReleased { get; private set; }

    /// <summary>Mouse wheel steps in this frame; up is positive.</summary>
    public static float WheelSteps { get; private set; }

    /// <summary>Text entered in this frame with the keyboard or an input method (IME).</summary>
    public static string TypedText { get; private set; } = "";

    public static bool IsKeyHeld(Key key) => s_heldKeys.Contains(key);

    public static bool WasKeyPressed(Key key) => s_pressedKeys.Contains(key);

    public static bool WasAnyKeyPressed => s_pressedKeys.Count > 0;

    // ---- called by the host, and by tests that simulate input

    /// <summary>
    /// Sets the state of the pointer. Presses and releases are queued and reported one per frame, so that even a tap shorter than
    /// a frame is noticed.
    /// </summary>
    public static void FeedPointer(Vector2 position, bool held)
    {
        if (held != s_isPointerHeld)
            s_pointerEvents.Enqueue((position, held));
        (s_pointerPosition, s_isPointerHeld) = (position, held);
    }

    public static void FeedKey(Key key, bool down) => s_keyEvents.Add((key, down));

    public static void FeedText(string text) => s_typedText += text;

    public static void FeedWheel(float steps) => s_wheelSteps += steps;

    private static void BeginFrame()
    {
        var hasPointerEvent = s_pointerEvents.TryDequeue(out var pointerEvent);
        PointerPosition = hasPointerEvent ? pointerEvent.Position : s_pointerPosition;
        (WasPointerPressed, WasPointerReleased) = (hasPointerEvent && pointerEvent.IsHeld, hasPointerEvent && !pointerEvent.IsHeld);
        IsPointerHeld = WasPointerPressed || (IsPointerHeld && !WasPointerReleased);
        (TypedText, s_typedText) = (s_typedText, "");
        (WheelSteps, s_wheelSteps) = (s_wheelSteps, 0);
        s_pressedKeys.Clear();
        foreach (var (key, down) in s_keyEvents)
            if (!down)
                s_heldKeys.Remove(key);
            else if (s_heldKeys.Add(key))
                s_pressedKeys.Add(key);
        s_keyEvents.Clear();
    }

    /// <summary>Releases all keys and the pointer, for example when the window loses focus.</summary>
    public static void Release()
    {
        foreach (var key in s_heldKeys)
            s_keyEvents.Add((key, false));
        FeedPointer(s_pointerPosition, false);
    }
}
