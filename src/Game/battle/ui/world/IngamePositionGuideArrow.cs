using System.Numerics;

namespace HVT;

/// <summary>Arrow at the edge of the view that leads the player to a distant target, around walls if necessary.</summary>
public sealed class IngamePositionGuideArrow : Component
{
    private const float TurnRate = 8; // rate of exponential smoothing, per second

    private GuideArrowPathfinder? _pathfinder;
    private Vector2 _direction; // direction with a length of 1; zero while the arrow is hidden

    /// <summary>Minimum distance from the edges of the view, in units.</summary>
    public Borders padding;

    /// <summary>The part that rotates toward the target.</summary>
    public SceneObject obj_arrow = null!;
    public SceneObject obj_icon = null!;

    /// <summary>The arrow is only visible if the target is at least this many units outside the view.</summary>
    public float Radius = 5;

    public Vector2 TargetPosition { get; set; }

    /// <summary>The position the player should walk to: the arrow or, while the arrow is hidden, the target itself.</summary>
    public Vector2 GuidePosition => _direction == default ? TargetPosition : Object.Position;

    public void SetRenderActive(bool active)
    {
        obj_arrow.SetActive(active);
        obj_icon.SetActive(active);
    }

    /// <summary>Updates the arrow after the camera has moved.</summary>
    protected override void OnLateUpdate()
    {
        if (Game.Current is not { IsGameEnd: false } run || run.GameState == EGameState.Boss)
        {
            Hide();
            return;
        }
        // Point to a living guardian first: the gate of the boss room only opens when the guardian dies.
        var (target, radius) = run.LivingBoss is { } guardian ? (guardian.Position, 0) : (TargetPosition, Radius);
        var camera = IngameManager.Instance.Cam;
        var (center, min, max) = (camera.Object.Position, camera.GetMin() + new Vector2(padding.Left, padding.Bottom), camera.GetMax() - new Vector2(padding.Right, padding.Top));
        if ((target - center).Length() - (Vector2.Clamp(target, min, max) - center).Length() <= radius)
        {
            Hide();
            return;
        }
        _pathfinder ??= new GuideArrowPathfinder(run.CurrentMap);
        var hero = run.CurPlayer.Object.RenderPosition;
        var direction = Util.NormalizeOrZero(_pathfinder.GetNextWaypoint(hero, target) - hero);
        _direction = _direction == default ? direction : Util.NormalizeOrZero(Vector2.Lerp(_direction, direction, 1 - MathF.Exp(-TurnRate * Time.Delta)));
        Object.Position = GetEdgePoint(Vector2.Clamp(hero, min, max), _direction, min, max);
        obj_arrow.Rotation = Util.SignedAngle(_direction);
        SetRenderActive(true);
    }

    private void Hide()
    {
        _direction = default;
        SetRenderActive(false);
    }

    /// <summary>Returns the point where a ray that starts inside a rectangle leaves it.</summary>
    private static Vector2 GetEdgePoint(Vector2 from, Vector2 direction, Vector2 min, Vector2 max)
    {
        var edges = new Vector2(direction.X > 0 ? max.X : min.X, direction.Y > 0 ? max.Y : min.Y);
        var steps = Vector2.Abs(edges - from) / Vector2.Max(Vector2.Abs(direction), new Vector2(1e-6f));
        return from + direction * Math.Min(steps.X, steps.Y);
    }
}
