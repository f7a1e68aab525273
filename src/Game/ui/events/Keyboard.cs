using Bramwick;

namespace HVT;

/// <summary>
/// Routes keyboard input: to the focused input field, else to the topmost window, else to the game. The topmost window is
/// the owner of the newest <see cref="BackButton"/>, which all windows have. A key press is only handled once, even if it
/// opens or closes a window.
/// </summary>
public static class Keyboard
{
    private static readonly HashSet<Key> s_handledKeys = [];
    private static bool s_wasTyping; // whether an input field had the focus when the frame started; if so, the frame's keys belong to that field

    static Keyboard()
    {
        _ = Input.PointerPosition; // registers Input first, in its static constructor: callbacks run in the order of registration
        GameLoop.AddCallback(FramePhase.Input, BeginFrame);
        BeginFrame();
    }

    public static bool IsTyping => s_wasTyping || InputField.Focused is not null;

    /// <summary>
    /// Whether the component receives keyboard input: no input field has the focus, and no window covers the component.
    /// </summary>
    public static bool HasFocus(Component listener)
    {
        if (IsTyping)
            return false;
        var (top, current) = (BackButton.Peek(), listener.Object);
        while (top is not null && current is not null && current != top)
            current = current.Parent;
        return current is not null;
    }

    /// <summary>
    /// Whether the key was pressed in this frame and the component receives it. Marks the key press as handled.
    /// </summary>
    public static bool WasPressed(Key key, Component listener) => Input.WasKeyPressed(key) && HasFocus(listener) && s_handledKeys.Add(key);

    /// <summary>
    /// Whether the key was pressed, even if a window is open. False while the player types in an input field. Marks the key
    /// press as handled.
    /// </summary>
    public static bool WasPressed(Key key) => Input.WasKeyPressed(key) && !IsTyping && s_handledKeys.Add(key);

    /// <summary>
    /// Returns true if the back key was pressed and no window is open: the caller should then leave the scene. If a window is
    /// open, the topmost window handles the key. Works even while an input field has the focus.
    /// </summary>
    public static bool ShouldLeaveScene() => Input.WasKeyPressed(Key.Escape) && s_handledKeys.Add(Key.Escape) && !BackButton.Back();

    private static void BeginFrame()
    {
        s_handledKeys.Clear();
        s_wasTyping = InputField.Focused is not null;
    }
}
