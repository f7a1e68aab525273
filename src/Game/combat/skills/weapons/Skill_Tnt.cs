/*
 * One area affector serves for both the hit and the end of the flight, so the explosion has the
 * same damage and radius in both cases.
 */
namespace HVT;

/// <summary>Throws dynamite that explodes when it hits a monster or lands.</summary>
public sealed class Skill_Tnt : SkillBase_Ring
{
    private DamageRangeAffector _blastAffector = null!;

    public Template explodeEffect = null!;

    protected override float TargetDistance => 8;

    protected override void OnCreate()
    {
        // Assigned before base.OnCreate, so that the base already finds both affectors in place.
        hitAffector = endAffector = _blastAffector = Object.GetOrAdd<DamageRangeAffector>();
        base.OnCreate();
        _blastAffector.effect = explodeEffect;
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        // The base goes first, so that the tag and radius set below replace any values it sets.
        base.UpdateLevelData(level);
        (_blastAffector.DamageTag, _blastAffector.Radius) = (EDamageTagFlag.None, level.attack_value2 * 0.01f);
    }

    public override void ApplyRangeIncrement(float value)
    {
        base.ApplyRangeIncrement(value);
        _blastAffector.RangeIncrement = value;
    }
}
