using System.Numerics;

namespace Bramwick.Core;

public enum ERotateType
{
    None = 0,
    Normal = 1,
    FlipX = 2,
    RotateWithFlipX = 3,
}

/// <summary>Rotates a part of the object toward a target. The target is cleared each time the object is enabled.</summary>
public sealed class AnchorRotationWithFlip : Component
{
    [FromTemplate] private SceneObject _anchor = null!;
    [FromTemplate] private ERotateType _rotateType = ERotateType.None;

    public SceneObject? Target { get; set; }

    public void LookAt(Vector2 direction)
    {
        switch (_rotateType)
        {
            case ERotateType.None:
                break;
            case ERotateType.Normal:
                _anchor.LookAt2D(direction);
                break;
            case ERotateType.FlipX:
                _anchor.SetFlipX(direction);
                break;
            case ERotateType.RotateWithFlipX:
                _anchor.SetRotationWithFlip(direction);
                break;
            default:
                throw new InvalidOperationException($"{Object.GetFullPath()}: unknown rotation type {_rotateType}.");
        }
    }

    protected override void OnEnable() => Target = null;

    protected override void OnUpdate()
    {
        if (Target.IsAlive())
            LookAt(Target.Position - Object.Position);
    }
}
