namespace HVT;

/// <summary>Anything that flies or circles and strikes what it touches. Its mover on the same object says how it travels.</summary>
public class Projectile : Dressed, IContactListener
{
    private const string BreakEffect = "Effect/Etc/Fx_MineBreak";

    private readonly List<Damageable> targetsInRange = []; // touched and not yet struck
    private bool _arrived;
    private int _currentPierce;
    private float destroyTimer;
    private (bool, float) _written;
    private Handle<Damageable> _shooter;

    public bool destroyByTime = true;
    public float destroyTime = 10; // seconds

    /// <summary>What it does to whom it touches.</summary>
    public AffectorBase? HitAffector { get; set; }

    /// <summary>What it does where its way ends.</summary>
    public AffectorBase? EndAffector { get; set; }

    /// <summary>So many may be struck and it flies on; -1: all.</summary>
    public int PierceCount { get; set; }

    public bool DestroyOnHitWall { get; set; } = true;

    public ProjectileMove mover { get; private set; } = null!;

    /// <summary>Decides by its side who can be struck. Gone when its object serves another creature.</summary>
    public Damageable? Shooter { get => _shooter.Get(); set => _shooter = value; }

    /// <summary>After each hit of this flight.</summary>
    public Action<Projectile>? onHit { get; set; }

    protected override void OnCreate()
    {
        mover = Object.Get<ProjectileMove>() ?? throw new InvalidOperationException($"{Object.Name} has nothing that moves it.");
        _written = (destroyByTime, destroyTime);
    }

    protected override void OnEnable()
    {
        (destroyByTime, destroyTime) = _written; // some skills change them for a flight
        destroyTimer = 0;
        _currentPierce = 0;
        _arrived = false;
        targetsInRange.Clear();
        HitAffector = EndAffector = null;
        onHit = null;
    }

    public void ContactBegin(Collider other)
    {
        if (!_arrived && TargetSearcher.Of(other) is { } target)
            targetsInRange.Add(target);
    }

    protected override void OnUpdate()
    {
        if (Time.Delta == 0)
            return;
        var before = Object.Position;
        if (!_arrived)
            mover.Tick(Time.Delta);
        if (!Running)
            return; // its last bounce
        if (targetsInRange.Count > 0 && StrikeOne())
            return;
        if (!_arrived && ((DestroyOnHitWall && mover.MeetsWall(before)) || mover is IMoveEnd { IsEnd: true }))
            Arrive();
        if (_arrived ? targetsInRange.Count == 0 : destroyByTime && (destroyTimer += Time.Delta) > destroyTime)
            Destroy();
    }

    /// <summary>One target a frame; the others have their turn in the next ones, or a fast shot would spare most of a crowd. True: it has ended.</summary>
    private bool StrikeOne()
    {
        Damageable? struck = null;
        var looked = 0;
        for (; looked < targetsInRange.Count && struck is null; looked++)
            if (!targetsInRange[looked].IsDead && Shooter is { } shooter && shooter.Alignment.CanDamage(targetsInRange[looked].Alignment))
                struck = targetsInRange[looked];
        targetsInRange.RemoveRange(0, looked);
        if (struck is null)
            return false;
        HitAffector?.Affect(struck);
        onHit?.Invoke(this);
        if (!Running)
            return true;
        if (PierceCount == -1 || ++_currentPierce <= PierceCount || struck is IngameItem_Ruin)
            return false;
        Destroy();
        return true;
    }

    /// <summary>For the eyes it is gone; it stays until all that it touched are struck.</summary>
    private void Arrive()
    {
        _arrived = true;
        if (EndAffector is not null)
            EndAffector.Affect(Object.Position);
        else if (mover.hitWall)
            Effects.Play(BreakEffect, Object.Position);
        Undress();
    }
}

/// <summary>Strikes nobody on its way; leaves something where it comes down. Nobody uses it yet.</summary>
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

/// <summary>Guards and orbs that circle around their owner. Those that serve somebody else by now are passed over.</summary>
public sealed class Orbit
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
            if (_projectiles[i].Get() is { mover: DefenceStatueMove circling })
                circling.Radius = radius;
    }

    public void DestroyAll()
    {
        for (var i = _projectiles.Count - 1; i >= 0; i--)
            _projectiles[i].Get()?.Destroy();
        _projectiles.Clear();
    }
}
