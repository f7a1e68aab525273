using System.Numerics;

namespace HVT;

/// <summary>The look of a character: its model, which way it faces, and the circle that its body fills.</summary>
public class CharacterView : Component
{
    private AnchorRotationWithFlip? _lookable;

    public SceneObject? Model { get; private set; }

    public CircleCollider? circleColl { get; private set; }

    public float Radius => circleColl is null ? 0 : circleColl.Radius;

    public bool ColliderEnabled => circleColl is { Enabled: true };

    protected override void OnCreate() => circleColl = Object.Get<CircleCollider>();

    /// <summary>Faces a direction: turns or mirrors, as the model's own settings say, else only mirrors.</summary>
    public virtual void LookAt(Vector2 direction)
    {
        if (_lookable is not null)
            _lookable.LookAt(direction);
        else if (Model.Alive())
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

    /// <summary>Hands the model back; <see cref="Model"/> goes on pointing at it until the next one.</summary>
    public void DestroyModel()
    {
        if (Model.Alive())
            ResourceManager.Destroy(Model);
        _lookable = null;
    }
}
