using System.Numerics;

namespace HVT;

/// <summary>Waits at the edge of the view and shows the way to a place far beyond it: who walks towards it gets there.</summary>
public sealed class IngamePositionGuideArrow : Component
{
    private const float Turn = 8; // share of a turn that is made in a second, at its beginning

    private Signposts? _signposts;
    private Vector2 _way; // of length one; zero while it is hidden

    /// <summary>Room that it leaves to the edges of the view, in units of the world.</summary>
    public Borders padding;

    /// <summary>Turns towards the place.</summary>
    public SceneObject obj_arrow = null!;
    public SceneObject obj_icon = null!;

    /// <summary>How far beyond the edge the place has to be, in units of the world.</summary>
    public float Radius = 5;

    public Vector2 TargetPosition { get; set; }

    /// <summary>Where it tells the player to go; the place itself once that is near enough to be seen.</summary>
    public Vector2 ShownWay => _way == default ? TargetPosition : Object.Position;

    public void SetRenderActive(bool active)
    {
        obj_arrow.SetActive(active);
        obj_icon.SetActive(active);
    }

    /// <summary>After the camera has moved.</summary>
    protected override void OnLateUpdate()
    {
        if (Game.Current is not { IsGameEnd: false } run || run.GameState == EGameState.Boss)
        {
            Hide();
            return;
        }
        // The gate stays shut until its guardian falls, and nothing else tells where that is.
        var (target, radius) = run.LivingBoss is { } guardian ? (guardian.Position, 0) : (TargetPosition, Radius);
        var camera = IngameManager.Instance.Cam;
        var (middle, min, max) = (camera.Object.Position, camera.GetMin() + new Vector2(padding.Left, padding.Bottom), camera.GetMax() - new Vector2(padding.Right, padding.Top));
        if ((target - middle).Length() - (Vector2.Clamp(target, min, max) - middle).Length() <= radius)
        {
            Hide();
            return;
        }
        _signposts ??= new Signposts(run.CurrentMap);
        var hero = run.CurPlayer.Object.SeenPosition;
        var way = Util.Toward(_signposts.Next(hero, target) - hero);
        _way = _way == default ? way : Util.Toward(Vector2.Lerp(_way, way, 1 - MathF.Exp(-Turn * Time.Delta)));
        Object.Position = Edge(Vector2.Clamp(hero, min, max), _way, min, max);
        obj_arrow.Rotation = Util.SignedAngle(_way);
        SetRenderActive(true);
    }

    private void Hide()
    {
        _way = default;
        SetRenderActive(false);
    }

    /// <summary>Where a way that begins in an area leaves it.</summary>
    private static Vector2 Edge(Vector2 from, Vector2 way, Vector2 min, Vector2 max)
    {
        var edges = new Vector2(way.X > 0 ? max.X : min.X, way.Y > 0 ? max.Y : min.Y);
        var steps = Vector2.Abs(edges - from) / Vector2.Max(Vector2.Abs(way), new Vector2(1e-6f));
        return from + way * Math.Min(steps.X, steps.Y);
    }
}
