using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>A 2D camera, centered on its object. Never rotated.</summary>
public sealed class Camera : Component
{
    /// <summary>Screen pixels per world unit at the default zoom.</summary>
    public const float PixelsPerUnit = 80;

    private static readonly List<Camera> s_cameras = [];

    /// <summary>The active camera. If there are several, the one that was enabled first.</summary>
    public static Camera? Main => s_cameras.Count > 0 ? s_cameras[0] : null;

    /// <summary>Half the visible height, in world units.</summary>
    public float Size { get; set; } = Screen.Height / PixelsPerUnit / 2;

    public float Aspect => Screen.Width / Screen.Height;

    /// <summary>Shifts the view without moving the camera's object. For camera shake.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>Lower left corner of the visible area, in world space.</summary>
    public Vector2 Min => Center - HalfSize;
    public Vector2 Max => Center + HalfSize;

    public Vector2 ToScreen(Vector2 worldPosition) => (worldPosition - Center) * Zoom + Screen.Size / 2;

    public Vector2 ToWorld(Vector2 screenPosition) => (screenPosition - Screen.Size / 2) / Zoom + Center;

    /// <summary>Transform from world space to screen space, as seen by the main camera.</summary>
    internal static Matrix3x2 ViewMatrix
    {
        get
        {
            var zoom = Main?.Zoom ?? PixelsPerUnit;
            var translation = Screen.Size / 2 - (Main?.Center ?? Vector2.Zero) * zoom;
            return new Matrix3x2(zoom, 0, 0, zoom, translation.X, translation.Y);
        }
    }

    private Vector2 Center => Object.RenderPosition + Offset;

    private Vector2 HalfSize => new(Size * Aspect, Size);

    private float Zoom => Screen.Height / 2 / Size;

    internal override void OnEnableInternal() => s_cameras.Add(this);

    internal override void OnDisableInternal() => s_cameras.Remove(this);
}
