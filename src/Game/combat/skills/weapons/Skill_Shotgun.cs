namespace HVT;

/// <summary>A fan of pellets.</summary>
public sealed class Skill_Shotgun : SkillBase_Gun
{
    private const float Fan = 90;
    private const float Close = 1.6f; // a little further than the muzzle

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
        var way = CalcEndPos(index) - Hero.Position;
        // Who stands closer than the muzzle is struck from the body, or the pellets would begin behind him.
        var (aim, from) = (Util.Toward(way), way.Length() < Close ? Hero.Position : launcher.GetFirePos());
        for (var pellet = 0; pellet < projCountPerShot; pellet++)
        {
            var pelletWay = MonsterActionUtil.GetShotDirection(AngleType, aim, pellet, projCountPerShot, Fan);
            launcher.Fire(CreateProjectile(), from, from + pelletWay);
        }
    }
}
