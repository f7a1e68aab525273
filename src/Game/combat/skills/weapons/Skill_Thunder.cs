/*
 * Each use makes projCount strikes, one every 0.3 seconds. For each strike, Action asks the
 * searcher for a random monster and lets the affector damage the area around it, so neighbours can
 * be hit too.
 */
using System.Collections;

namespace HVT;

/// <summary>Lightning that strikes random monsters near the hero.</summary>
public sealed class Skill_Thunder : CoolTimeSkill, IHasRange
{
    private const float projInterval = 0.3f;

    private DamageRangeAffector affector = null!;
    private TargetSearcher_RandomMonster targetSearcher = null!;
    private int projCount = 1;

    public Template explodeEffect = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        targetSearcher = Object.GetOrAdd<TargetSearcher_RandomMonster>();
        affector = Object.GetOrAdd<DamageRangeAffector>();
        affector.effect = explodeEffect;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        projCount = level.attack_value1;
        affector.Setup(Info, level);
        affector.Radius = level.attack_value2 * 0.01f;
    }

    public void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        for (var i = 0; i < projCount; i++)
        {
            // Searches again for each strike, because monsters may die or move during the wait.
            targetSearcher.Search();
            if (targetSearcher.CurrentTargetOrNull is { } target)
            {
                affector.Initialize(activator!, this);
                affector.Affect(target.Position);
            }
            // Also waits when no target was found: with projCount 3, a use takes 0.9 seconds in
            // either case, and the missed strike isn't made up for.
            yield return Wait.Seconds(projInterval);
        }
    }
}
