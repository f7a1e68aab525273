namespace HVT;

/// <summary>Fires saw blades that bounce off walls until they expire.</summary>
public sealed class Skill_Saw : SkillBase_Ring, IHasDuration
{
    private float _durationIncrement;

    public void ApplyDurationIncrement(float value) => _durationIncrement = value;

    protected override void OnProjectileCreate(Projectile projectile) =>
        (projectile.destroyByTime, projectile.destroyTime) = (true, Info!.GetDuration(_durationIncrement));
}
