/*
 * Turns each call of Fire into projCountPerShot pellets that leave from the same point, with
 * directions spread over SpreadAngle around the aim.
 */
using System.Numerics;

namespace HVT;

/// <summary>Fires several pellets at once, spread over an angle.</summary>
public sealed class Skill_Shotgun : SkillBase_Gun
{
    private const float SpreadAngle = 90;

    private int projCountPerShot = 1;

    public EMultiShotAngleType AngleType = EMultiShotAngleType.Uniform;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        (projCount, projCountPerShot) = (level.attack_value1, level.attack_value2);
    }

    protected override void Fire(Vector2 from, Vector2 end, Vector2 aim)
    {
        // A zero aim stays zero instead of causing a division by zero. The parameter end isn't
        // used, since each pellet gets an end point from its own direction.
        aim = Util.NormalizeOrZero(aim);
        for (var pellet = 0; pellet < projCountPerShot; pellet++)
            launcher.Fire(CreateProjectile(), from, from + MonsterActionUtil.GetShotDirection(AngleType, aim, pellet, projCountPerShot, SpreadAngle));
    }
}
