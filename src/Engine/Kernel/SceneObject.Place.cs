using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Where an object is. x to the right, y up, degrees counter-clockwise; a negative x scale mirrors.</summary>
public sealed partial class SceneObject
{
    private Vector2 _localPosition;
    private Vector2 _localScale = Vector2.One;
    private float _localRotation;
    private Matrix3x2 _world = Matrix3x2.Identity;
    private bool _moved = true; // a new object has yet to learn where its parent is

    /// <summary>Called at the first change of place since <see cref="World"/> was last asked for.</summary>
    internal Action? PlaceChanged;

    /// <summary>Grows with each change of this object's place in the world.</summary>
    public int PlaceVersion { get; private set; }

    public Vector2 LocalPosition
    {
        get => _localPosition;
        set
        {
            if (_localPosition == value)
                return;
            _localPosition = value;
            MarkMoved();
        }
    }

    public float LocalRotation
    {
        get => _localRotation;
        set
        {
            if (_localRotation == value)
                return;
            _localRotation = value;
            MarkMoved();
        }
    }

    public Vector2 LocalScale
    {
        get => _localScale;
        set
        {
            if (_localScale == value)
                return;
            _localScale = value;
            MarkMoved();
        }
    }

    /// <summary>From this object's own space to the world.</summary>
    public Matrix3x2 World
    {
        get
        {
            if (!_moved)
                return _world;
            _world = LocalMatrix;
            if (Parent is not null)
                _world *= Parent.World;
            _moved = false;
            return _world;
        }
    }

    public Vector2 Position
    {
        get => Parent is null ? _localPosition : World.Translation;
        set => LocalPosition = Parent is null ? value : Parent.FromWorld(value);
    }

    /// <summary>How far movements have led it away from where it belongs; whichever comes next takes over there.</summary>
    internal Vector2 Moved { get; set; }

    /// <summary>
    /// How far from its place the object is shown, with all below it. Physics writes it each frame, for bodies move in
    /// steps and are seen between them.
    /// </summary>
    public Vector2 SeenOffset { get; set; }

    /// <summary>Where the object appears in this frame. A camera or a health bar that follows a moving body goes here, or it trembles.</summary>
    public Vector2 SeenPosition
    {
        get
        {
            var place = Position;
            for (var at = this; at is not null; at = at.Parent)
                place += at.SeenOffset;
            return place;
        }
    }

    public float Rotation
    {
        get => Parent is null ? _localRotation : Parent.Rotation + _localRotation * Parent.Handedness;
        set => LocalRotation = Parent is null ? value : (value - Parent.Rotation) * Parent.Handedness;
    }

    /// <summary>Own scale times that of all ancestors; exact while nothing between is turned and stretched at once.</summary>
    public Vector2 WorldScale
    {
        get => Parent is null ? _localScale : Parent.WorldScale * _localScale;
        set
        {
            if (Parent is null)
            {
                LocalScale = value;
                return;
            }
            var outer = Parent.WorldScale;
            LocalScale = new Vector2(outer.X == 0 ? 0 : value.X / outer.X, outer.Y == 0 ? 0 : value.Y / outer.Y);
        }
    }

    /// <summary>+1, or -1 where the object is seen in a mirror.</summary>
    public float Handedness => WorldScale is var scale && scale.X * scale.Y < 0 ? -1 : 1;

    /// <summary>Unit vector of this object's own x axis in the world.</summary>
    public Vector2 Right => Vector2.TransformNormal(Vector2.UnitX, World) is var axis && axis != Vector2.Zero ? Vector2.Normalize(axis) : Vector2.UnitX;

    public Vector2 ToWorld(Vector2 local) => Vector2.Transform(local, World);

    public Vector2 FromWorld(Vector2 world) =>
        Matrix3x2.Invert(World, out var back) ? Vector2.Transform(world, back) : Vector2.Zero;

    internal Matrix3x2 LocalMatrix
    {
        get
        {
            if (_localRotation == 0)
                return new Matrix3x2(_localScale.X, 0, 0, _localScale.Y, _localPosition.X, _localPosition.Y);
            var (sin, cos) = MathF.SinCos(_localRotation * (MathF.PI / 180));
            return new Matrix3x2(
                cos * _localScale.X, sin * _localScale.X,
                -sin * _localScale.Y, cos * _localScale.Y,
                _localPosition.X, _localPosition.Y);
        }
    }

    /// <summary>Everything below moved too. Stops at what is marked already: below it all is marked.</summary>
    private void MarkMoved()
    {
        PlaceVersion++;
        if (_moved)
            return;
        _moved = true;
        PlaceChanged?.Invoke();
        for (var i = 0; i < _children.Count; i++)
            _children[i].MarkMoved();
    }
}
