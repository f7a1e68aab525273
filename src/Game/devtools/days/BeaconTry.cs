namespace HVT;

/// <summary>One battle for the next beacon of the road, as it is told to another process.</summary>
/// <param name="Seed">Of the month.</param>
/// <param name="Weapon">Its family.</param>
internal sealed record BeaconTry(int Seed, int Day, int Beacon, bool Won, float Damage, float Health, int Weapon)
{
    public float Strength => new HeroStrength(Damage, Health).ShareOf(SteadyPlan.OfStage(Beacon));
}
