namespace HVT;

/// <summary>
/// Damage over time on a hero or monster, every 0.5 seconds. Each type of ailment has its own component, which is only
/// enabled while the ailment is active.
/// </summary>
public abstract class AilmentInvoker : Component
{
    protected const float _ailmentTick = 0.5f;

    protected readonly List<Application> applications = [];
    private float _ailmentTimer;

    /// <summary>One stack of the ailment, added by a hit.</summary>
    /// <param name="Source">The skill that hit. The damage statistics count the ailment's damage for this skill.</param>
    public readonly record struct Application(float Timer, int Damage, float Duration, Handle<Damageable> Invoker, object? Source = null);

    public Damageable Damageable { get; private set; } = null!;

    public static void AddAilment<T>(Damageable target, Application application) where T : AilmentInvoker, new() =>
        target.Object.GetOrAdd<T>().AddApplication(application);

    protected override void OnCreate() => Damageable = Object.Get<Damageable>()!;

    protected override void OnEnable()
    {
        applications.Clear();
        _ailmentTimer = 0;
        OnEnableAilment();
    }

    /// <summary>Disables the component, so that the ailment doesn't continue when the pooled object is reused.</summary>
    protected override void OnDisable()
    {
        OnDisableAilment();
        Enabled = false;
    }

    public void AddApplication(Application application)
    {
        Enabled = true;
        applications.Add(application);
        OnApplicationAdded(application);
    }

    public void RemoveApplication(int index)
    {
        var application = applications[index];
        applications.RemoveAt(index);
        OnApplicationRemoved(application);
        if (applications.Count == 0)
            Enabled = false;
    }

    public void Clear()
    {
        for (var i = applications.Count - 1; i >= 0; i--)
            OnApplicationRemoved(applications[i]);
        applications.Clear();
    }

    protected override void OnUpdate() => UpdateAilmentInvoke();

    protected void UpdateAilmentInvoke()
    {
        _ailmentTimer += Time.Delta;
        if (_ailmentTimer <= _ailmentTick)
            return;
        _ailmentTimer -= _ailmentTick;
        InvokeAilment();
    }

    protected abstract void InvokeAilment();

    protected virtual void OnApplicationAdded(Application application) { }

    protected virtual void OnApplicationRemoved(Application application) { }

    protected virtual void OnEnableAilment() { }

    protected virtual void OnDisableAilment() { }
}

/// <summary>An ailment whose stacks expire. The ailment ends when its target dies.</summary>
public abstract class TimedAilment : AilmentInvoker
{
    protected override void OnUpdate()
    {
        if (Damageable.IsDead)
        {
            Clear();
            Enabled = false;
            return;
        }
        for (var i = applications.Count - 1; i >= 0; i--)
        {
            var application = applications[i] with { Timer = applications[i].Timer + Time.Delta };
            if (application.Duration <= application.Timer)
                RemoveApplication(i);
            else
                applications[i] = application;
        }
        if (applications.Count == 0)
            Enabled = false;
        UpdateAilmentInvoke();
    }
}

/// <summary>
/// An ailment that doesn't stack: only the strongest hit deals damage over time. If that hit expires before the others, its
/// damage continues until the next hit or the end of the ailment.
/// </summary>
/// <remarks>
/// No ailment may derive from another: <see cref="AilmentInvoker.AddAilment{T}"/> would mistake the derived ailment for
/// its base class.
/// </remarks>
public abstract class NonStackingAilment : TimedAilment
{
    private Application highestDamage;
    private SceneObject? eff;

    protected abstract string EffectPath { get; }

    protected override void OnApplicationAdded(Application application)
    {
        highestDamage = default;
        for (var i = 0; i < applications.Count; i++)
            if (applications[i].Damage > highestDamage.Damage)
                highestDamage = applications[i];
    }

    protected override void InvokeAilment()
    {
        if (highestDamage.Damage != 0)
            Game.Current.AttackAilment(highestDamage.Invoker.Get(), Damageable, new AttackData(_ailmentTick, highestDamage.Damage, highestDamage.Source));
    }

    protected override void OnEnableAilment() => eff = Effects.PlayAttached(EffectPath, Object);

    protected override void OnDisableAilment()
    {
        ResourceManager.Destroy(eff);
        eff = null;
    }
}

public sealed class Ignite : NonStackingAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_fire_00";
}

public sealed class Thunder : NonStackingAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_spark_00";
}

public sealed class Poison : NonStackingAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_poison_00";
}

public sealed class Dark : NonStackingAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_dark_00";
}

/// <summary>Damage over time while the hero is in the magnetic field. Continues if he dies and revives there.</summary>
public sealed class Magnetic : AilmentInvoker
{
    /// <summary>Seconds after a revival in which the magnetic field deals no damage, so that the hero can leave it.</summary>
    private const float GracePeriod = 8;

    private int damage;
    private float _graceEndTime;
    private SceneObject? eff;

    public void RemoveApplication()
    {
        if (applications.Count > 0)
            RemoveApplication(0);
    }

    public void StartGracePeriod() => _graceEndTime = Time.Now + GracePeriod;

    protected override void OnApplicationAdded(Application application) => damage = application.Damage;

    protected override void InvokeAilment()
    {
        if (Time.Now < _graceEndTime)
            return;
        var damageReduction = Damageable is CharacterBase hero ? hero.Status.GetValue(EStat.DecDmgFromMagnet) : 0;
        Game.Current.AttackAilment(null, Damageable, new AttackData(_ailmentTick, (int)MathF.Round(damage * (1 - damageReduction))));
    }

    protected override void OnEnableAilment() => eff = Effects.PlayAttached("Effect/Common/fx_dot_spark_00", Object);

    protected override void OnDisableAilment()
    {
        ResourceManager.Destroy(eff);
        eff = null;
    }
}
