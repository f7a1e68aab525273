namespace HVT;

/// <summary>Blades that roll away and bounce until their time is up.</summary>
public sealed class Skill_Saw : SkillBase_Ring
{
    protected override void OnProjectileCreate(Projectile projectile) =>
        (projectile.destroyByTime, projectile.destroyTime) = (true, Info!.duration_time.ToTime());
}
