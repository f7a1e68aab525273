/*
 * PerformAction searches for a target around the drone, turns the drone toward it and fires one
 * nail from the launcher. The level data supplies damage, fire rate and search radius. The speed
 * and scale bonuses are only stored and take effect on nails fired later, while the range bonus
 * changes the search radius at once.
 */
namespace HVT;

/// <summary>A drone that fires nails at the nearest monster.</summary>
public sealed class Skill_Nailgun : SkillBase_Drone, IHasSpeed, IHasRange, IBulletScale
{
    private ProjectileLauncher launcher = null!;
    private DamageTargetAffector affector = null!;
    private TargetSearcher_NearestMonster targetSearcher = null!;
    private float _searchRadius;
    private float _rangeIncrement;
    private float _speedIncrement;
    private float _scaleIncrement;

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
        (ActionsPerSecond, _searchRadius) = (level.attack_value1, level.attack_value2 * 0.01f);
        // The base radius has just changed, so the stored bonus has to be applied again. A level
        // value of 500 with a bonus of 0.2 gives 5 * 1.2 = 6.
        ApplyRangeIncrement(_rangeIncrement);
    }

    public void ApplyRangeIncrement(float value)
    {
        _rangeIncrement = value;
        targetSearcher.Radius = _searchRadius * (1 + value);
    }

    public void ApplySpeedIncrement(float value) => _speedIncrement = value;

    public void ApplyScaleIncrement(float value) => _scaleIncrement = value;

    protected override void PerformAction()
    {
        targetSearcher.Search();
        // Without a monster in reach, the drone neither turns nor fires in this action.
        if (targetSearcher.CurrentTargetOrNull is not { } target)
            return;
        var place = target.Position;
        _drone.LookAt(place - _drone.Object.Position);
        var nail = Table.Projectile[Info!.projectile_key].CreateProjectile(launcher.GetFirePos());
        (nail.Shooter, nail.HitAffector) = (activator, affector);
        // Multiplies the nail's own scale and speed. Each nail is newly created, so the bonuses
        // don't build up from shot to shot.
        nail.Object.LocalScale *= 1 + _scaleIncrement;
        nail.mover.Speed *= 1 + _speedIncrement;
        affector.Initialize(activator!, this);
        launcher.Fire(nail, place);
    }
}
