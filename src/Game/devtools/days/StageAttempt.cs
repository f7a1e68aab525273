namespace HVT;

/// <summary>An attempt to clear the next stage. Worker processes send it as JSON.</summary>
/// <param name="Seed">Seed of the simulated player.</param>
/// <param name="Weapon">Equipment group of the weapon.</param>
internal sealed record StageAttempt(int Seed, int Day, int Stage, bool IsWon, float Damage, float Health, int Weapon)
{
    public float StatsRatio => new HeroStats(Damage, Health).GetRatio(ProgressPlan.ForStage(Stage));
}
