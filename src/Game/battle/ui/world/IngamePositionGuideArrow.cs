using System.Numerics;

namespace HVT;

/// <summary>Waits at the edge of the view and points to a place far beyond it.</summary>
public sealed class IngamePositionGuideArrow : Component
{
    /// <summary>Room that it leaves to the edges of the view, in units of the world.</summary>
    public Borders padding;

    /// <summary>Turns towards the place.</summary>
    public SceneObject obj_arrow = null!;
    public SceneObject obj_icon = null!;

    /// <summary>How far beyond the edge the place has to be, in units of the world.</summary>
    public float Radius = 5;

    public Vector2 TargetPosition { get; set; }

    public void SetRenderActive(bool active)
    {
        obj_arrow.SetActive(active);
        obj_icon.SetActive(active);
    }

    /// <summary>After the camera has moved.</summary>
    protected override void OnLateUpdate()
    {
        // a guardian that fell shows the way to who waits behind it
        if (Game.Current is not { IsGameEnd: false } run || run.LivingBoss is not null)
        {
            SetRenderActive(false);
            return;
        }
        var camera = IngameManager.Instance.Cam;
        var (middle, min, max) = (camera.Object.Position, camera.GetMin(), camera.GetMax());
        var edge = Vector2.Clamp(TargetPosition, min + new Vector2(padding.Left, padding.Bottom), max - new Vector2(padding.Right, padding.Top));
        var way = TargetPosition - middle;
        var far = way.Length() - (edge - middle).Length() >= Radius;
        SetRenderActive(far);
        if (!far)
            return;
        Object.Position = edge;
        obj_arrow.Rotation = Util.SignedAngle(way);
    }
}
