using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>A heavy blow up and forward.</summary>
public sealed class Skill_Axe : SkillBase_Swing<AxeView, DamageRangeAngleAffector>
{
    protected override IEnumerator Action()
    {
        BeginSwing();
        yield return Wait.Seconds(markers[0].Data.Time);
        (affector.Front, affector.angle) = (new Vector2(Hero.Movement.Front.X >= 0 ? 1 : -1, 1), 90);
        Strike();
    }
}
