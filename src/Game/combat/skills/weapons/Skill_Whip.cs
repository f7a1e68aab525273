using System.Collections;
using System.Numerics;
using Bramwick.ActionTool;

namespace HVT;

/// <summary>Hits the half circle above the hero, then a small area in front of him.</summary>
public sealed class Skill_Whip : SkillBase_Swing<WhipView, DamageRangeAngleAffector>
{
    private const float FrontHitDistance = 2.5f;

    private DamageRangeAffector frontAffector = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        frontAffector = GetOrCreateChild<DamageRangeAffector>("FrontAffector");
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        affector.DamageTag |= EDamageTagFlag.Projectile;
        (affector.Front, affector.angle) = (Vector2.UnitY, 180);
        var level = Info!.GetLevelData(Level);
        (frontAffector.DamageRate, frontAffector.Radius) = (level.DamageRate2, level.attack_value2 * 0.01f);
    }

    protected override IEnumerator Action()
    {
        StartSwing();
        var (firstHitTime, secondHitTime) = (markers[0].Data.Time, markers[1].Data.Time);
        if (weaponActor.FindEventWithTag(EEventTag.DamageEffect) is { } effect)
        {
            // The animation would play the hit effect at the hero's hand. Let the second hit play it instead, where it lands.
            frontAffector.effect = effect.GetEffectPrefab();
            effect.Disabled = true;
        }

        yield return Wait.Seconds(firstHitTime);
        HitTargets();

        yield return Wait.Seconds(secondHitTime - firstHitTime);
        frontAffector.Initialize(activator!, this);
        frontAffector.Affect(activator!.Position + new Vector2(Hero.Movement.Front.X >= 0 ? FrontHitDistance : -FrontHitDistance, 0));
    }
}
