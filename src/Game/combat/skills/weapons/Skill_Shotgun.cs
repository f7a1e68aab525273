namespace HVT;

/// <summary>A fan of pellets.</summary>
public sealed class Skill_Shotgun : SkillBase_Gun
{
    private const float Fan = 90;

    private int projCountPerShot = 1;

    public EMultiShotAngleType AngleType = EMultiShotAngleType.Uniform;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile | EDamageTagFlag.Weapon);
        (projCount, projCountPerShot) = (level.attack_value1, level.attack_value2);
    }

    protected override void FireProjectile(int index)
    {
        for (var pellet = 0; pellet < projCountPerShot; pellet++)
        {
            var way = MonsterActionUtil.GetShotDirection(AngleType, Hero.Movement.Front, pellet, projCountPerShot, Fan);
            launcher.Fire(CreateProjectile(), launcher.GetFirePos() + way);
        }
    }
}
