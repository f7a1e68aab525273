using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Keys of the keyboard. The values are the key codes of SDL 1.2.</summary>
public enum Key
{
    None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32,
    Alpha0 = 48, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9,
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
    private static readonly HashSet<Key> s_held = [], s_down = [];
    private static readonly List<(Key Key, bool Down)> s_keys = [];
    private static string s_typed = "";
    private static readonly Queue<(Vector2 At, bool Held)> s_touches = [];
    private static bool s_pointer;
    private static Vector2 s_at;
    private static float s_wheel;

    static Input() => Loop.On(Phase.Input, BeginFrame);

    public static Vector2 Pointer { get; private set; }

    public static bool PointerHeld { get; private set; }

    /// <summary>Whether the pointer was pressed in this frame.</summary>
    public static bool PointerDown { get; private set; }

    public static bool PointerUp { get; private set; }

    /// <summary>Mouse wheel steps in this frame; up is positive.</summary>
    public static float Wheel { get; private set; }

    /// <summary>Text entered in this frame with the keyboard or an input method (IME).</summary>
    public static string Typed { get; private set; } = "";

    public static bool Held(Key key) => s_held.Contains(key);

    public static bool Down(Key key) => s_down.Contains(key);

    public static bool AnyKeyDown => s_down.Count > 0;

    // ---- called by the host, and by tests that simulate input

    /// <summary>Updates the pointer. Presses and releases are reported one per frame, so that no short tap is missed.</summary>
    public static void FeedPointer(Vector2 position, bool held)
    {
        if (held != s_pointer)
            s_touches.Enqueue((position, held));
        (s_at, s_pointer) = (position, held);
    }

    public static void FeedKey(Key key, bool down) => s_keys.Add((key, down));

    public static void FeedText(string text) => s_typed += text;

    public static void FeedWheel(float turns) => s_wheel += turns;

    private static void BeginFrame()
    {
        var changes = s_touches.TryDequeue(out var touch);
        Pointer = changes ? touch.At : s_at;
        (PointerDown, PointerUp) = (changes && touch.Held, changes && !touch.Held);
        PointerHeld = PointerDown || (PointerHeld && !PointerUp);
        (Typed, s_typed) = (s_typed, "");
        (Wheel, s_wheel) = (s_wheel, 0);
        s_down.Clear();
        foreach (var (key, down) in s_keys)
            if (!down)
                s_held.Remove(key);
            else if (s_held.Add(key))
                s_down.Add(key);
        s_keys.Clear();
    }

    /// <summary>Releases all keys and the pointer, for example when the window loses focus.</summary>
    public static void Release()
    {
        foreach (var key in s_held)
            s_keys.Add((key, false));
        FeedPointer(s_at, false);
    }
}
