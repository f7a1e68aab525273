using System.Collections;

namespace HVT;

/// <summary>Quick cuts at whoever the blade's box touches.</summary>
public sealed class Skill_Knife : SkillBase_Swing<KnifeView, DamageColliderAffector>
{
    protected override void Hold(KnifeView view) => affector.Collider = view.hitCollider;

    protected override IEnumerator Action()
    {
        affector.UpdateColliderSize();
        BeginSwing();
        yield return Wait.Seconds(markers[0].Data.Time);
        Strike();
    }
}
