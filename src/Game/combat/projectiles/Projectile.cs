namespace HVT;

/// <summary>A projectile that hits what it touches. The <see cref="ProjectileMove"/> on the same object moves it.</summary>
public class Projectile : ObjectWithRenderer, IContactListener
{
    private const string BreakEffect = "Effect/Etc/Fx_MineBreak";

    private readonly List<Damageable> targetsInRange = []; // touched targets that haven't been hit yet
    private bool _hasFlightEnded;
    private int _currentPierce;
    private float destroyTimer;
    private (bool, float) _templateLifetime;
    private Handle<Damageable> _shooter;

    public bool destroyByTime = true;
    public float destroyTime = 10; // seconds

    /// <summary>Effect on each target that is hit, e.g. damage.</summary>
    public AffectorBase? HitAffector { get; set; }

    /// <summary>Effect at the position where the flight ends, e.g. an explosion.</summary>
    public AffectorBase? EndAffector { get; set; }

    /// <summary>The number of targets that the projectile can pass through. -1: no limit.</summary>
    public int PierceCount { get; set; }

    public bool DestroyOnHitWall { get; set; } = true;

    public ProjectileMove mover { get; private set; } = null!;

    /// <summary>The projectile only hits the shooter's enemies. Null if the shooter has returned to the object pool.</summary>
    public Damageable? Shooter { get => _shooter.Get(); set => _shooter = value; }

    /// <summary>Called after each hit. Reset when the pooled projectile is reused.</summary>
    public Action<Projectile>? onHit { get; set; }

    protected override void OnCreate()
    {
        mover = Object.Get<ProjectileMove>() ?? throw new InvalidOperationException($"{Object.Name} has no {nameof(ProjectileMove)}.");
        _templateLifetime = (destroyByTime, destroyTime);
    }

    protected override void OnEnable()
    {
        (destroyByTime, destroyTime) = _templateLifetime; // restore the template's values, which some skills overwrite
        destroyTimer = 0;
        _currentPierce = 0;
        _hasFlightEnded = false;
        targetsInRange.Clear();
        HitAffector = EndAffector = null;
        onHit = null;
    }

    public void OnContactBegin(Collider other)
    {
        if (!_hasFlightEnded && TargetSearcher.GetDamageable(other) is { } target)
            targetsInRange.Add(target);
    }

    protected override void OnUpdate()
    {
        if (Time.Delta == 0)
            return;
        var previousPosition = Object.Position;
        if (!_hasFlightEnded)
            mover.Tick(Time.Delta);
        if (!IsRunning)
            return; // the projectile was destroyed by its last bounce
        if (targetsInRange.Count > 0 && HitNextTarget())
            return;
        if (!_hasFlightEnded && ((DestroyOnHitWall && mover.CheckWallHit(previousPosition)) || mover is IMoveEnd { IsEnd: true }))
            EndFlight();
        if (_hasFlightEnded ? targetsInRange.Count == 0 : destroyByTime && (destroyTimer += Time.Delta) > destroyTime)
            Destroy();
    }

    /// <summary>Hits one of the touched targets: only one per frame. Returns true if this has destroyed the projectile.</summary>
    private bool HitNextTarget()
    {
        Damageable? target = null;
        var checkedCount = 0;
        for (; checkedCount < targetsInRange.Count && target is null; checkedCount++)
            if (!targetsInRange[checkedCount].IsDead && Shooter is { } shooter && shooter.Alignment.CanDamage(targetsInRange[checkedCount].Alignment))
                target = targetsInRange[checkedCount];
        targetsInRange.RemoveRange(0, checkedCount);
        if (target is null)
            return false;
        HitAffector?.Affect(target);
        onHit?.Invoke(this);
        if (!IsRunning)
            return true;
        if (PierceCount == -1 || ++_currentPierce <= PierceCount || target is IngameItem_Ruin)
            return false;
        Destroy();
        return true;
    }

    /// <summary>Ends the flight and hides the projectile. The object still exists until all touched targets have been hit.</summary>
    private void EndFlight()
    {
        _hasFlightEnded = true;
        if (EndAffector is not null)
            EndAffector.Affect(Object.Position);
        else if (mover.hitWall)
            Effects.Play(BreakEffect, Object.Position);
        ReleaseRenderer();
    }
}

/// <summary>A projectile that doesn't hit targets in flight, only where it lands. Currently unused.</summary>
public sealed class Projectile_FireStatue : Projectile
{
    private bool isEnd;

    protected override void OnEnable()
    {
        base.OnEnable();
        isEnd = false;
    }

    protected override void OnUpdate()
    {
        if (isEnd || Time.Delta == 0)
            return;
        mover.Tick(Time.Delta);
        if (mover is not IMoveEnd { IsEnd: true })
            return;
        isEnd = true;
        EndAffector?.Affect(Object.Position);
        ResourceManager.DestroyAfterTime(Object, 0.5f);
    }
}

/// <summary>The projectiles that orbit a character. Ignores projectiles that have returned to their pool.</summary>
public sealed class OrbitingProjectiles
{
    private readonly List<Handle<Projectile>> _projectiles = [];

    public int Count => _projectiles.Count;

    public void Add(Projectile projectile)
    {
        _projectiles.RemoveAll(static it => it.Get() is null);
        _projectiles.Add(projectile);
    }

    public void SetRadius(float radius)
    {
        for (var i = 0; i < _projectiles.Count; i++)
            if (_projectiles[i].Get() is { mover: DefenceStatueMove movement })
                movement.Radius = radius;
    }

    public void DestroyAll()
    {
        for (var i = _projectiles.Count - 1; i >= 0; i--)
            _projectiles[i].Get()?.Destroy();
        _projectiles.Clear();
    }
}
