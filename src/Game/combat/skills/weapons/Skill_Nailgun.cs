namespace HVT;

/// <summary>A drone that nails whoever is nearest.</summary>
public sealed class Skill_Nailgun : SkillBase_Drone
{
    private ProjectileLauncher launcher = null!;
    private DamageTargetAffector affector = null!;
    private TargetSearcher_NearestMonster targetSearcher = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.Add<DamageTargetAffector>();
        targetSearcher = _drone.Object.GetOrAdd<TargetSearcher_NearestMonster>();
        launcher = _drone.Object.GetOrAdd<ProjectileLauncher>();
        launcher.firePos = _drone.firePos;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        affector.Setup(Info, level, EDamageTagFlag.Projectile);
        (Rate, targetSearcher.Radius) = (level.attack_value1, level.attack_value2 * 0.01f);
    }

    protected override void Act()
    {
        targetSearcher.Search();
        if (targetSearcher.CurrentTargetOrNull is not { } target)
            return;
        var place = target.Position;
        _drone.LookAt(place - _drone.Object.Position);
        var nail = Table.Projectile[Info!.projectile_key].CreateProjectile(launcher.GetFirePos());
        (nail.Shooter, nail.HitAffector) = (activator, affector);
        affector.Initialize(activator!, this);
        launcher.Fire(nail, place);
    }
}
