using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// The transform of a scene object. X points right, y up. Angles are in degrees, counter-clockwise. A negative x scale mirrors
/// the object.
/// </summary>
public sealed partial class SceneObject
{
    private Vector2 _localPosition;
    private Vector2 _localScale = Vector2.One;
    private float _localRotation;
    private Matrix3x2 _worldMatrix = Matrix3x2.Identity;
    private bool _isMatrixDirty = true;

    /// <summary>
    /// Called at the first change of the transform after <see cref="WorldMatrix"/> was read. Further changes aren't reported
    /// until it is read again.
    /// </summary>
    internal Action? TransformChanged;

    public Vector2 LocalPosition
    {
        get => _localPosition;
        set
        {
            if (_localPosition == value)
                return;
            _localPosition = value;
            MarkMatrixDirty();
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
            MarkMatrixDirty();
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
            MarkMatrixDirty();
        }
    }

    /// <summary>Matrix from local to world space.</summary>
    public Matrix3x2 WorldMatrix
    {
        get
        {
            if (!_isMatrixDirty)
                return _worldMatrix;
            _worldMatrix = LocalMatrix;
            if (Parent is not null)
                _worldMatrix *= Parent.WorldMatrix;
            _isMatrixDirty = false;
            return _worldMatrix;
        }
    }

    public Vector2 Position
    {
        get => Parent is null ? _localPosition : WorldMatrix.Translation;
        set => LocalPosition = Parent is null ? value : Parent.ToLocal(value);
    }

    /// <summary>The part of <see cref="LocalPosition"/> that comes from an animation (<see cref="SequenceStep.Move"/>).</summary>
    internal Vector2 AnimationOffset { get; set; }

    /// <summary>
    /// Offset from <see cref="Position"/> at which the object and its descendants are drawn. Physics sets it in every frame to
    /// interpolate between two physics steps.
    /// </summary>
    public Vector2 RenderOffset { get; set; }

    /// <summary>Position at which the object is drawn. Cameras must follow this position, or moving bodies would jitter.</summary>
    public Vector2 RenderPosition
    {
        get
        {
            var position = Position;
            for (var ancestor = this; ancestor is not null; ancestor = ancestor.Parent)
                position += ancestor.RenderOffset;
            return position;
        }
    }

    public float Rotation
    {
        get => Parent is null ? _localRotation : Parent.Rotation + _localRotation * Parent.MirrorSign;
        set => LocalRotation = Parent is null ? value : (value - Parent.Rotation) * Parent.MirrorSign;
    }

    /// <summary>Product of all scales up to the root. Inexact if a rotated object has a non-uniformly scaled ancestor.</summary>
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
            var parentScale = Parent.WorldScale;
            LocalScale = new Vector2(parentScale.X == 0 ? 0 : value.X / parentScale.X, parentScale.Y == 0 ? 0 : value.Y / parentScale.Y);
        }
    }

    /// <summary>-1 if the object is mirrored in world space, otherwise +1.</summary>
    public float MirrorSign => WorldScale is var scale && scale.X * scale.Y < 0 ? -1 : 1;

    public Vector2 ToWorld(Vector2 local) => Vector2.Transform(local, WorldMatrix);

    public Vector2 ToLocal(Vector2 world) =>
        Matrix3x2.Invert(WorldMatrix, out var inverse) ? Vector2.Transform(world, inverse) : Vector2.Zero;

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

    /// <summary>Marks the world matrices of this object and its descendants as dirty.</summary>
    private void MarkMatrixDirty()
    {
        if (_isMatrixDirty)
            return;
        _isMatrixDirty = true;
        TransformChanged?.Invoke();
        for (var i = 0; i < _children.Count; i++)
            _children[i].MarkMatrixDirty();
    }
}
