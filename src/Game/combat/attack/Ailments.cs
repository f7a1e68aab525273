namespace HVT;

/// <summary>
/// Damage over time that sits on a fighter: made at the first ailment of its kind, switched on while it has
/// applications. One tick each half second, however long the frame.
/// </summary>
public abstract class AilmentInvoker : Component
{
    protected const float _ailmentTick = 0.5f;

    protected readonly List<Application> applications = [];
    private float _ailmentTimer;

    /// <summary>One hit that started the ailment.</summary>
    /// <param name="Source">The hero's skill that struck: what burns on is its work too.</param>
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

    /// <summary>Also when the fighter is put away: its next life begins without.</summary>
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
        var removed = applications[index];
        applications.RemoveAt(index);
        OnApplicationRemoved(removed);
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

/// <summary>Each application runs out by itself, and all of them with the victim.</summary>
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
            var aged = applications[i] with { Timer = applications[i].Timer + Time.Delta };
            if (aged.Duration <= aged.Timer)
                RemoveApplication(i);
            else
                applications[i] = aged;
        }
        if (applications.Count == 0)
            Enabled = false;
        UpdateAilmentInvoke();
    }
}

/// <summary>The strongest application sets the damage, the others only keep it burning; ending ones don't weaken it.</summary>
/// <remarks>None of the four derives from another: each sits beside the others and is looked for by its class.</remarks>
public abstract class BurningAilment : TimedAilment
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

    protected override void OnEnableAilment() => eff = Effects.PlayOn(EffectPath, Object);

    protected override void OnDisableAilment()
    {
        ResourceManager.Destroy(eff);
        eff = null;
    }
}

public sealed class Ignite : BurningAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_fire_00";
}

public sealed class Thunder : BurningAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_spark_00";
}

public sealed class Poison : BurningAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_poison_00";
}

public sealed class Dark : BurningAilment
{
    protected override string EffectPath => "Effect/Common/fx_dot_dark_00";
}

/// <summary>The Gloom's touch: lasts as long as the hero stands in it, even if he falls and gets up again.</summary>
public sealed class Magnetic : AilmentInvoker
{
    private const float TimeToLeave = 8; // seconds; who gets up in it finds its edge some way off

    private int damage;
    private float _hurtsAt;
    private SceneObject? eff;

    public void RemoveApplication()
    {
        if (applications.Count > 0)
            RemoveApplication(0);
    }

    public void LetLeave() => _hurtsAt = Time.Now + TimeToLeave;

    protected override void OnApplicationAdded(Application application) => damage = application.Damage;

    protected override void InvokeAilment()
    {
        if (Time.Now < _hurtsAt)
            return;
        var shielded = Damageable is CharacterBase hero ? hero.Status.GetValue(EStat.DecDmgFromMagnet) : 0;
        Game.Current.AttackAilment(null, Damageable, new AttackData(_ailmentTick, (int)MathF.Round(damage * (1 - shielded))));
    }

    protected override void OnEnableAilment() => eff = Effects.PlayOn("Effect/Common/fx_dot_spark_00", Object);

    protected override void OnDisableAilment()
    {
        ResourceManager.Destroy(eff);
        eff = null;
    }
}
