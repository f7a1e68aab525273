/*
 * With each action the drone heals its activator at the heal rate of the current level and turns
 * toward him; the same level data sets how many actions it performs per second.
 */
namespace HVT;

/// <summary>A drone that heals the hero.</summary>
public sealed class Skill_Drone_Heal : SkillBase_Drone
{
    private HealAffector affector = null!;

    public Template healEffect = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.Add<HealAffector>();
        affector.effect = healEffect;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        (ActionsPerSecond, affector.HealRate) = (level.attack_value1, level.DamageRate);
    }

    protected override void PerformAction()
    {
        affector.Initialize(activator!, this);
        affector.Affect(activator!);
        // Target minus own position gives the direction from the drone to the activator.
        _drone.LookAt(activator!.Position - _drone.Object.Position);
    }
}
