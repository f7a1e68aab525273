using Bramwick;

namespace HVT;

/// <summary>
/// Who hears a key: the line that is being typed; else what lies on top; else the game. Everything that covers the game
/// carries a <see cref="BackButton"/>, so the newest one tells what that is. A press is heard once, whatever it opens or closes.
/// </summary>
public static class Keyboard
{
    private static readonly HashSet<Key> s_heard = [];
    private static bool s_typed; // the key that ends a line is still for that line

    static Keyboard()
    {
        _ = Input.Pointer; // the keys of the frame are read first
        Loop.On(Phase.Input, BeginFrame);
        BeginFrame();
    }

    public static bool IsTyping => s_typed || InputField.Focused is not null;

    /// <summary>Whether the keys are for this one.</summary>
    public static bool Reaches(Component listener)
    {
        if (IsTyping)
            return false;
        var (top, at) = (BackButton.Peek(), listener.Object);
        while (top is not null && at is not null && at != top)
            at = at.Parent;
        return at is not null;
    }

    /// <summary>The key went down, and it is for this one.</summary>
    public static bool Pressed(Key key, Component listener) => Input.Down(key) && Reaches(listener) && s_heard.Add(key);

    /// <summary>As <see cref="Pressed(Key, Component)"/>, for who comes before all but a line.</summary>
    public static bool Pressed(Key key) => Input.Down(key) && !IsTyping && s_heard.Add(key);

    /// <summary>The back key went down, and nothing that lies over the scene wanted it. A line has no use for it.</summary>
    public static bool LeavesScene() => Input.Down(Key.Escape) && s_heard.Add(Key.Escape) && !BackButton.Back();

    private static void BeginFrame()
    {
        s_heard.Clear();
        s_typed = InputField.Focused is not null;
    }
}
