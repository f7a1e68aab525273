using System.Numerics;

namespace HVT;

/// <summary>Throws boomerangs in random directions.</summary>
public sealed class Skill_Boomerang : SkillBase_Shoot
{
    public float proj_dist = 5.4f;

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        endAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
        projScale = level.attack_value2 * 0.01f;
        if (hitAffector is DamageRangeAffector blast)
            blast.Radius = level.attack_value3 * 0.01f;
    }

    /// <summary>Applies the bonuses for range and speed. A faster boomerang flies the same distance in less time.</summary>
    protected override void OnProjectileCreate(Projectile projectile)
    {
        var mover = (BoomerangMove)projectile.mover;
        mover.distance *= 1 + rangeIncrement;
        mover.lifetime /= 1 + speedIncrement;
    }

    protected override Vector2 CalcEndPos(int index) => Object.Position + PositionGetterBase.GetRandomDirection() * proj_dist;
}
