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
    private static readonly Key[] s_shortcutKeys = [Key.Z, Key.X, Key.C];

    public void Update()
    {
        if (Input.WasAnyKeyPressed && !Pointer.AreClicksBlocked)
            SendShortcut();
        var direction = PlayerInput.move_joystick;
        if (direction.LengthSquared() < 1e-10f)
            direction = GetKeyboardDirection();
        Game.Current.CurPlayer.SetMoveDirection(direction);
    }

    /// <summary>Sends one pressed shortcut key to the open window. A second one in this frame could reach the next window.</summary>
    private static void SendShortcut()
    {
        foreach (var key in s_shortcutKeys)
            if (Input.WasKeyPressed(key))
            {
                InputManager.Instance.Event(key);
                return;
            }
    }

    private static Vector2 GetKeyboardDirection()
    {
        var direction = Vector2.Zero;
        if (Keyboard.IsTyping)
            return direction;
        if (Input.IsKeyHeld(Key.W) || Input.IsKeyHeld(Key.Up))
            direction.Y++;
        if (Input.IsKeyHeld(Key.S) || Input.IsKeyHeld(Key.Down))
            direction.Y--;
        if (Input.IsKeyHeld(Key.A) || Input.IsKeyHeld(Key.Left))
            direction.X--;
        if (Input.IsKeyHeld(Key.D) || Input.IsKeyHeld(Key.Right))
            direction.X++;
        return direction;
    }
}
