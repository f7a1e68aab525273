/*
 * Supplies the level's damage and projectile count to the gun base, and a blast radius if the hit
 * affector damages an area.
 */
namespace HVT;

/// <summary>Fires bullets that pierce many monsters.</summary>
public sealed class Skill_Sniper : SkillBase_Gun
{
    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
        if (hitAffector is DamageRangeAffector blast)
            blast.Radius = level.attack_value2 * 0.01f;
    }
}
