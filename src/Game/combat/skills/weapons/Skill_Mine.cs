/*
 * Each use places projCount mines at once, at offsets that _posGetter supplies and
 * PlacementDistance scales. The mines are created by action_mine, which deals damage through the
 * affector built in OnCreate, so level data and range bonuses only have to be set on that
 * affector.
 */
using System.Collections;

namespace HVT;

/// <summary>Places mines in a circle around the hero.</summary>
public sealed class Skill_Mine : CoolTimeSkill, IHasRange
{
    private const float PlacementDistance = 3;

    private readonly EndPositionGetter _posGetter = new();
    private readonly SkillAction_Triggerable action_mine = new();
    private DamageRangeAffector affector = null!;
    private int projCount = 1;

    public Template? explodeEffect;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.Add<DamageRangeAffector>();
        affector.effect = explodeEffect;
        action_mine.damageAffector = affector;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        affector.Setup(Info, level);
        // The level data holds hundredths: a value of 250 gives a radius of 2.5.
        affector.Radius = level.attack_value2 * 0.01f;
        (projCount, action_mine.projKey) = (level.attack_value1, Info.projectile_key);
    }

    public void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        // Must come before the loop, so that the mines of this use are tied to the current
        // activator.
        affector.Initialize(activator!, this);
        for (var index = 0; index < projCount; index++)
            action_mine.Activate(Object.Position + _posGetter.GetEndPos(index, projCount) * PlacementDistance);
        yield break;
    }
}
