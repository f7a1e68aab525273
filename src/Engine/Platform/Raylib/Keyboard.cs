using Raylib_cs;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>Brings the window's keys to <see cref="Input"/>.</summary>
internal sealed class Keyboard
{
    private static readonly Dictionary<KeyboardKey, Key> s_keys = new()
    {
        [KeyboardKey.Backspace] = Key.Backspace, [KeyboardKey.Tab] = Key.Tab, [KeyboardKey.Enter] = Key.Return, [KeyboardKey.KpEnter] = Key.Return,
        [KeyboardKey.Escape] = Key.Escape, [KeyboardKey.Space] = Key.Space, [KeyboardKey.Delete] = Key.Delete,
        [KeyboardKey.Up] = Key.Up, [KeyboardKey.Down] = Key.Down, [KeyboardKey.Right] = Key.Right, [KeyboardKey.Left] = Key.Left,
        [KeyboardKey.Home] = Key.Home, [KeyboardKey.End] = Key.End,
        [KeyboardKey.LeftShift] = Key.Shift, [KeyboardKey.RightShift] = Key.Shift, [KeyboardKey.LeftControl] = Key.Control, [KeyboardKey.RightControl] = Key.Control,
        [KeyboardKey.LeftAlt] = Key.Alt, [KeyboardKey.RightAlt] = Key.Alt, [KeyboardKey.LeftSuper] = Key.Command, [KeyboardKey.RightSuper] = Key.Command,
    };

    private readonly List<KeyboardKey> _held = [];

    static Keyboard()
    {
        for (var i = 0; i < 26; i++)
            s_keys[KeyboardKey.A + i] = Key.A + i;
        for (var i = 0; i < 10; i++)
            s_keys[KeyboardKey.Zero + i] = Key.Alpha0 + i;
        for (var i = 0; i < 12; i++)
            s_keys[KeyboardKey.F1 + i] = Key.F1 + i;
    }

    public void Read()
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
            else if (Lib.IsKeyPressedRepeat(_held[i])) // a held backspace goes on deleting
            {
                Input.FeedKey(s_keys[_held[i]], false);
                Input.FeedKey(s_keys[_held[i]], true);
            }
        while (Lib.GetCharPressed() is var letter and > 0)
            if (System.Text.Rune.IsValid(letter))
                Input.FeedText(char.ConvertFromUtf32(letter));
    }
}
