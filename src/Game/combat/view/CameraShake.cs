using System.Numerics;

namespace HVT;

/// <summary>Shakes the camera when the object is enabled. Heavy hits also stop the game for a moment (hit stop).</summary>
public sealed class CameraShake : Component
{
    private const float MaxDistance = 11; // max. distance from the camera at which an object can shake it

    /// <summary>Maximum offset of the camera in world units.</summary>
    public float Strength { get; set; } = 0.1f;

    /// <summary>Duration of the camera shake in unscaled seconds.</summary>
    public float Duration { get; set; } = 0.25f;

    /// <summary>Duration of the hit stop in unscaled seconds.</summary>
    public float HitStopDuration { get; set; }

    private bool _isPending;

    protected override void OnEnable() => _isPending = true;

    /// <summary>Starts the shake. <see cref="OnEnable"/> would be too early: the object isn't at its final position yet.</summary>
    protected override void OnUpdate()
    {
        if (!_isPending)
            return;
        _isPending = false;
        if (IngameManager.GetInstanceOrNull() is not { Initialized: true } battle)
            return;
        var intensity = 1 - Vector2.Distance(Object.Position, battle.Cam.Object.Position) / MaxDistance;
        if (intensity <= 0)
            return;
        battle.Cam.Shake(Strength * intensity, Duration);
        battle.StartHitStop(HitStopDuration);
    }
}
