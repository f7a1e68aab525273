namespace HVT;

/// <summary>Total damage and health of a hero.</summary>
internal readonly record struct HeroStats(float Damage, float Health)
{
    /// <summary>
    /// Returns the hero's strength relative to the design target: 1 = on target. Damage and health have the same weight.
    /// </summary>
    public float GetRatio(ProgressPlan plan) => MathF.Sqrt(Damage / plan.Damage * (Health / plan.Health));
}
