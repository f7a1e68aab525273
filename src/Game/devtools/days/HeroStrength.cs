namespace HVT;

/// <summary>Levels, equipment and talents in two numbers.</summary>
internal readonly record struct HeroStrength(float Damage, float Health)
{
    /// <summary>1: as strong as the plan; damage counts as much as health.</summary>
    public float ShareOf(SteadyPlan plan) => MathF.Sqrt(Damage / plan.Damage * (Health / plan.Health));
}
