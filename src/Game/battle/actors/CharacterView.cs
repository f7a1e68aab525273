using System.Numerics;

namespace HVT;

/// <summary>Visual part of a character: its model, and the collider that defines its size.</summary>
public class CharacterView : Component
{
    private AnchorRotationWithFlip? _lookable;

    public SceneObject? Model { get; private set; }

    public CircleCollider? circleColl { get; private set; }

    public float Radius => circleColl is null ? 0 : circleColl.Radius;

    public bool ColliderEnabled => circleColl is { Enabled: true };

    protected override void OnCreate() => circleColl = Object.Get<CircleCollider>();

    /// <summary>Makes the model face a direction: rotates it if it supports that, otherwise mirrors it.</summary>
    public virtual void LookAt(Vector2 direction)
    {
        if (_lookable is not null)
            _lookable.LookAt(direction);
        else if (Model.IsAlive())
            Util.SetFlipX(Model, direction);
    }

    public void SetColliderEnable(bool enable)
    {
        if (circleColl is not null)
            circleColl.Enabled = enable;
    }

    public void SetModel(SceneObject model)
    {
        Model = model;
        _lookable = model.GetInChildren<AnchorRotationWithFlip>(includeInactive: true);
    }

    /// <summary>Returns the model to its pool. <see cref="Model"/> still refers to it until the next model is set.</summary>
    public void DestroyModel()
    {
        if (Model.IsAlive())
            ResourceManager.Destroy(Model);
        _lookable = null;
    }
}
