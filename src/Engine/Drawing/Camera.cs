using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The eye on the world: it looks at its object's position. Never turned.</summary>
public sealed class Camera : Component
{
    /// <summary>Pixels of the screen that a unit of the world takes at the usual zoom.</summary>
    public const float PixelsPerUnit = 80;

    private static readonly List<Camera> s_all = [];

    /// <summary>The oldest camera that is switched on.</summary>
    public static Camera? Main => s_all.Count > 0 ? s_all[0] : null;

    /// <summary>Half the height that can be seen, in units of the world.</summary>
    public float Size { get; set; } = Screen.Height / PixelsPerUnit / 2;

    /// <summary>Width of the picture against its height.</summary>
    public float Aspect => Screen.Width / Screen.Height;

    /// <summary>Moves the picture while the object stays: a jolt changes nothing for those who ask where the camera is.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>Corners of what can be seen.</summary>
    public Vector2 Min => Eye - Half;
    public Vector2 Max => Eye + Half;

    public Vector2 ToScreen(Vector2 world) => (world - Eye) * Zoom + Screen.Size / 2;

    public Vector2 ToWorld(Vector2 screen) => (screen - Screen.Size / 2) / Zoom + Eye;

    /// <summary>From the world to the screen, as the main camera sees it.</summary>
    internal static Matrix3x2 View
    {
        get
        {
            var zoom = Main?.Zoom ?? PixelsPerUnit;
            var at = Screen.Size / 2 - (Main?.Eye ?? Vector2.Zero) * zoom;
            return new Matrix3x2(zoom, 0, 0, zoom, at.X, at.Y);
        }
    }

    private Vector2 Eye => Object.SeenPosition + Offset;

    private Vector2 Half => new(Size * Aspect, Size);

    private float Zoom => Screen.Height / 2 / Size;

    internal override void Joined() => s_all.Add(this);

    internal override void Left() => s_all.Remove(this);
}
