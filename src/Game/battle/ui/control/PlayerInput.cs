using System.Numerics;

namespace HVT;

/// <summary>Where the thumb pushes the joystick.</summary>
public static class PlayerInput
{
    /// <summary>Pixels from where the thumb came down; zero while it is up or has not moved.</summary>
    public static Vector2 move_joystick { get; set; }
}

/// <summary>Walks the hero by joystick or keys, and leads shortcuts to the open pop-up.</summary>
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

    /// <summary>One a frame, so that two keys at once don't answer two questions.</summary>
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
