using System.Collections;

namespace HVT;

/// <summary>Hits all enemies that touch the box collider of the blade.</summary>
public sealed class Skill_Knife : SkillBase_Swing<KnifeView, DamageColliderAffector>
{
    protected override void InitView(KnifeView view) => affector.Collider = view.hitCollider;

    protected override IEnumerator Action()
    {
        affector.UpdateColliderSize();
        StartSwing();
        yield return Wait.Seconds(markers[0].Data.Time);
        HitTargets();
    }
}
