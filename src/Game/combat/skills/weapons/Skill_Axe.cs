using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Hits all enemies in a quarter circle, from straight ahead to above the hero.</summary>
public sealed class Skill_Axe : SkillBase_Swing<AxeView, DamageRangeAngleAffector>
{
    protected override IEnumerator Action()
    {
        StartSwing();
        yield return Wait.Seconds(markers[0].Data.Time);
        (affector.Front, affector.angle) = (new Vector2(Hero.Movement.Front.X >= 0 ? 1 : -1, 1), 90);
        HitTargets();
    }
}
