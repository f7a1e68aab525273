using System.Numerics;

namespace HVT;

/// <summary>State of the joystick.</summary>
public static class PlayerInput
{
    /// <summary>Offset of the knob in pixels. Zero while the joystick isn't used.</summary>
    public static Vector2 move_joystick { get; set; }
}

/// <summary>Moves the hero by joystick or keyboard, and sends shortcut keys to the open window.</summary>
public sealed class PlayerInputHandler : IPlayerInput
{
    private static readonly Key[] s_shortcuts = [Key.Z, Key.X, Key.C];

    public void Update()
    {
        if (Input.AnyKeyDown && !Pointer.Ignores)
            SendShortcut();
        var way = PlayerInput.move_joystick;
        if (way.LengthSquared() < 1e-10f)
            way = Keys();
        Game.Current.CurPlayer.SetMoveDirection(way);
    }

    /// <summary>Sends only one key per frame, so that two keys pressed together don't answer two windows.</summary>
    private static void SendShortcut()
    {
        foreach (var key in s_shortcuts)
            if (Input.Down(key))
            {
                InputManager.Instance.Event(key);
                return;
            }
    }

    private static Vector2 Keys()
    {
        var way = Vector2.Zero;
        if (Keyboard.IsTyping)
            return way;
        if (Input.Held(Key.W) || Input.Held(Key.Up))
            way.Y++;
        if (Input.Held(Key.S) || Input.Held(Key.Down))
            way.Y--;
        if (Input.Held(Key.A) || Input.Held(Key.Left))
            way.X--;
        if (Input.Held(Key.D) || Input.Held(Key.Right))
            way.X++;
        return way;
    }
}
