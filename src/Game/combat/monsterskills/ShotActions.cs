/*
 * Launches monster projectiles in three patterns: volleys along a direction, missiles that land on
 * a ring, and projectiles that orbit the monster. A skill first assigns the affector, table key,
 * counts and, except for orbits, the launcher, then triggers the attack. Volleys also need
 * SetFront and ring missiles SetTarget beforehand, so the aim stays fixed while the attack runs.
 * The projectiles of one attack share a single affector.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Fires volleys of a monster's projectiles.</summary>
public sealed class MonsterAction_MultiShot
{
    /// <summary>
    /// Offset from the shooter to the aim point, not a unit vector: its length affects how far from
    /// the muzzle the projectiles are aimed.
    /// </summary>
    private Vector2 m_front = Vector2.One;
    private int m_projectileKey;

    public ProjectileLauncher launcher = null!;
    public DamageAffector affector = null!;
    public int deg = 180; // spread angle of a volley in degrees
    public int projectileCountPerShot = 5;
    public float interval = 0.5f; // seconds between volleys
    public int projCount = 1; // number of volleys, despite the name
    public EMultiShotAngleType AngleType;

    /// <summary>
    /// Includes the wait after the last volley, as both coroutines do: 3 volleys at 0.5 s give 1.5
    /// s, though the last starts at 1 s.
    /// </summary>
    public float Duration => interval * projCount;

    public Vector2 Front => m_front;

    public void SetFront(Vector2 front) => m_front = front;

    public void Setup(int projectileKey) => m_projectileKey = projectileKey;

    public void Shot(Damageable shooter)
    {
        var monster = (MonsterController)shooter;
        var from = MonsterActionUtil.GetMuzzlePosition(monster, launcher);
        // Calculate the direction from the muzzle, where the projectiles start, instead of the center of the body.
        var front = shooter.Position + m_front - from;
        // An aim point almost at the muzzle gives no usable direction, so the monster's movement
        // direction replaces it.
        if (front.Length() < 0.1f)
            front = monster.Movement.Front;
        for (var i = 0; i < projectileCountPerShot; i++)
        {
            // With Uniform, 5 projectiles and 180 degrees, the rotations are -90, -45, 0, 45 and
            // 90.
            var direction = MonsterActionUtil.GetShotDirection(AngleType, front, i, projectileCountPerShot, deg);
            var projectile = Table.Projectile[m_projectileKey].CreateProjectile(from);
            (projectile.Shooter, projectile.HitAffector) = (shooter, affector);
            affector.Initialize(shooter, null);
            launcher.Fire(projectile, from, from + direction);
        }
    }

    /// <summary>Plays an animation for each volley. The projectiles are fired at the animation's event marker.</summary>
    public IEnumerator ShootCo(MonsterController monster, MonsterSkillAnimator anim)
    {
        for (var left = projCount; left > 0; left--)
        {
            // Only the animator's action fires, so it must lead to Shot. The returned duration is
            // ignored; interval alone sets the pace.
            anim.PlayAnim(monster);
            yield return Wait.Seconds(interval);
        }
    }

    /// <summary>
    /// Calls Shot directly, without animations. The first volley is fired at once.
    /// </summary>
    public IEnumerator ShootCo(Damageable shooter)
    {
        for (var left = projCount; left > 0; left--)
        {
            Shot(shooter);
            yield return Wait.Seconds(interval);
        }
    }
}

/// <summary>Fires missiles that land in a circle around a position.</summary>
public sealed class MonsterAction_MultiMissile
{
    private Vector2 m_targetPos;
    private float m_radius;
    private int m_projectileKey;

    public ProjectileLauncher launcher = null!;
    public DamageRangeAffector affector = null!;
    public int projectileCountPerShot = 5;

    public void SetTarget(Vector2 targetPos, float radius) => (m_targetPos, m_radius) = (targetPos, radius);

    public void Setup(int projectileKey) => m_projectileKey = projectileKey;

    public void Shot(MonsterController monster)
    {
        var row = Table.Projectile[m_projectileKey];
        var from = MonsterActionUtil.GetMuzzlePosition(monster, launcher);
        affector.Initialize(monster, null);
        affector.effect = ResourceManager.LoadAsset<Template>(row.eff_path);
        for (var i = 0; i < projectileCountPerShot; i++)
        {
            // The full circle leaves equal gaps: 5 missiles are rotated by -180, -108, -36, 36 and
            // 108 degrees. A single missile isn't rotated and lands beyond the target, as seen
            // from the monster.
            var direction = MonsterActionUtil.GetShotDirection(EMultiShotAngleType.Uniform, m_targetPos - monster.Position, i, projectileCountPerShot, 360);
            var missile = row.CreateProjectile(from);
            missile.Shooter = monster;
            missile.HitAffector = missile.EndAffector = affector;
            launcher.Fire(missile, from, m_targetPos + Util.NormalizeOrZero(direction) * m_radius);
        }
    }
}

/// <summary>Creates projectiles that orbit a monster for some time.</summary>
public sealed class MonsterAction_SpinProjectile
{
    private readonly OrbitingProjectiles _projectiles = new();

    public DamageTargetAffector affector = null!;
    public int projCount;
    public float duration; // seconds
    public int projKey;
    public float range;

    public void Activate(MonsterController monster)
    {
        affector.Initialize(monster, null);
        for (var i = 0; i < projCount; i++)
        {
            var projectile = Table.Projectile[projKey].CreateProjectile(monster.Position);
            (projectile.Shooter, projectile.HitAffector, projectile.destroyTime) = (monster, affector, duration);
            _projectiles.Add(projectile);
            // The table row must produce a projectile with this mover type, or the cast throws.
            var mover = (DefenceStatueMove)projectile.mover;
            (mover.Center, mover.Radius) = (monster, range);
            // Spreads the projectiles evenly, e.g. 4 at 0, 90, 180 and 270 degrees.
            mover.SetPosition(i * 360f / projCount);
        }
    }

    /// <summary>
    /// Ends the orbit early, which matters when duration is practically endless.
    /// </summary>
    public void DestroyAllProjectiles() => _projectiles.DestroyAll();
}
