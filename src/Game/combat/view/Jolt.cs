using System.Numerics;

namespace HVT;

/// <summary>Something heavy happens here: the picture jolts, and after the greatest blows the world hangs for a moment.</summary>
public sealed class Jolt : Component
{
    private const float Far = 11; // units from the hero; from there nobody feels it

    /// <summary>How far the picture moves, in units of the world.</summary>
    public float Strength { get; set; } = 0.1f;

    /// <summary>Real seconds.</summary>
    public float Seconds { get; set; } = 0.25f;

    /// <summary>Real seconds that the world hangs.</summary>
    public float Hang { get; set; }

    private bool _due;

    protected override void OnEnable() => _due = true;

    /// <summary>By now it is where it belongs.</summary>
    protected override void OnUpdate()
    {
        if (!_due)
            return;
        _due = false;
        if (IngameManager.GetInstanceOrNull() is not { Initialized: true } battle)
            return;
        var near = 1 - Vector2.Distance(Object.Position, battle.Cam.Object.Position) / Far;
        if (near <= 0)
            return;
        battle.Cam.Shake(Strength * near, Seconds);
        battle.Hang(Hang);
    }
}
