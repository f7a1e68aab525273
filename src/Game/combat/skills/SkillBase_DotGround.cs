using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Base of skills with a permanent damage area around the hero.</summary>
public abstract class SkillBase_DotGround : Skill, IHasRange
{
    public DOTGround dotGround = null!;
    public DamageTargetAffector damageAffector = null!;
    protected float rangeInc;

    /// <summary>Always false: the damage area is permanent, so there is nothing to activate.</summary>
    public override bool CanActivate() => false;

    public override void Setup(SkillInfo info)
    {
        dotGround.Affector = damageAffector;
        base.Setup(info);
    }

    public override void Tick(float step) => dotGround.Object.Position = activator!.Position;

    public override void OnLevelChanged()
    {
        damageAffector.Setup(Info!, Info!.GetLevelData(Level));
        UpdateSize();
    }

    public virtual void ApplyRangeIncrement(float value)
    {
        rangeInc = value;
        UpdateSize();
    }

    private void UpdateSize() => dotGround.Object.LocalScale = new Vector2(Info!.GetLevelData(Level).attack_value1 * 0.01f * (1 + rangeInc));

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(99999);
    }
}
