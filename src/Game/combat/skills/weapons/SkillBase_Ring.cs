using System.Numerics;

namespace HVT;

/// <summary>Base of skills that fire projectiles in all directions. Each volley starts at a random angle.</summary>
public abstract class SkillBase_Ring : SkillBase_Shoot
{
    private readonly EndPositionGetter _posGetter = new();

    /// <summary>Distance at which thrown projectiles land. Has no effect on projectiles that fly straight on.</summary>
    protected virtual float TargetDistance => 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector ??= Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
    }

    protected override Vector2 CalcEndPos(int index) => Object.Position + _posGetter.GetEndPos(index, projCount) * TargetDistance;
}

/// <summary>Distributes the projectiles of a volley evenly on a circle.</summary>
public sealed class EndPositionGetter
{
    private float _rndAngle;

    public Vector2 GetEndPos(int index, int projCount)
    {
        if (index == 0)
            _rndAngle = GlobalRandom.Range(0f, 360f);
        return Util.AngleToVector(_rndAngle + (float)index / projCount * 360);
    }
}
