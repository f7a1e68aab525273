using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>A drone that follows its owner.</summary>
public sealed class Drone : Component
{
    private Body _body = null!;

    public SceneObject? firePos;

    public Damageable? Activator { get; set; }

    public Vector2 Offset { get; set; }

    protected override void OnCreate()
    {
        _body = Object.GetOrAdd<Body>(); // moves smoothly, because bodies are interpolated between physics steps
        _body.Type = BodyType.Kinematic;
    }

    /// <summary>Follows the owner smoothly: each physics step covers 5 % of the remaining distance.</summary>
    protected override void OnPhysicsStep()
    {
        if (Activator is not null)
            _body.Velocity = (Activator.Position + Offset - Object.Position) * (0.05f / Time.PhysicsStep);
    }

    public void LookAt(Vector2 direction) => Object.SetFlipX(direction);
}

/// <summary>Base of skills with a drone. After each cooldown, the drone acts several times at regular intervals.</summary>
public abstract class SkillBase_Drone : CoolTimeSkill, IHasDuration
{
    private float duration = 1;

    public Template drone = null!;
    public Vector2 offset;

    protected int ActionsPerSecond { get; set; } = 1;

    protected Drone _drone { get; private set; } = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _drone = drone.Create(Object).Get<Drone>()!;
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        ApplyDurationIncrement(0);
        _drone.Offset = offset;
        _drone.Object.SetParent(IngameManager.Instance.PlayerParent);
    }

    public void ApplyDurationIncrement(float value) => duration = Info!.GetDuration(value);

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        if (_drone.Activator is null)
            _drone.Object.Position = user.Position + offset; // place a new drone next to its owner
        _drone.Activator = user;
    }

    public override void OnRemoved() => ResourceManager.Destroy(_drone.Object);

    protected override IEnumerator Action()
    {
        var interval = 1f / ActionsPerSecond;
        for (var timer = 0f; duration >= timer;)
        {
            yield return Wait.Seconds(interval);
            timer += interval;
            PerformAction();
        }
    }

    protected abstract void PerformAction();
}
