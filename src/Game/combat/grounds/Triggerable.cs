using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>A trap that triggers once, e.g. a mine.</summary>
public abstract class Triggerable : ObjectWithRenderer
{
    private const string BreakEffect = "Effect/Etc/Fx_MineBreak";

    protected bool m_triggered;
    private float m_timer;

    /// <summary>Whether the trap is destroyed when it triggers.</summary>
    public bool DestroyOnTrigger = true;

    /// <summary>Seconds until the trap triggers by itself.</summary>
    public float TriggerTime { get; set; }

    /// <summary>Visual effect that is played when the trap triggers. Reset when the pooled trap is reused.</summary>
    public Template? TriggerEffectTemplate { get; set; }

    protected override void OnEnable()
    {
        m_triggered = false;
        m_timer = 0;
        TriggerEffectTemplate = null;
        Init();
    }

    protected override void OnUpdate()
    {
        if (m_triggered)
            return;
        m_timer += Time.Delta;
        if (TriggerTime <= m_timer)
            Trigger();
        else
            UpdateController();
    }

    public void Trigger()
    {
        m_triggered = true;
        if (TriggerEffectTemplate is not null)
            PoolManager.Instance.PopGameObject(TriggerEffectTemplate, Object.Position);
        OnTrigger();
        Renderer?.Get<TriggerEvent>()?.Invoke();
        if (DestroyOnTrigger)
            Destroy();
    }

    /// <summary>Destroys a trap that was placed inside a wall, after a short delay in which the trap can still trigger.</summary>
    public void BreakByWall() => StartCoroutine(BreakAfterDelay());

    private IEnumerator BreakAfterDelay()
    {
        yield return Wait.Seconds(0.4f);
        Effects.Play(BreakEffect, Object.Position);
        Destroy();
    }

    protected virtual void UpdateController() { }

    protected virtual void Init() { }

    protected abstract void OnTrigger();
}

public class Triggerable_Affector : Triggerable
{
    public AffectorBase? Affector { get; set; }

    protected override void OnTrigger() => Affector?.Affect(Object.Position);
}

public sealed class Thorn : Triggerable_Affector
{
    private static readonly List<Thorn> s_activeThorns = [];

    public static bool ExistsNear(Vector2 position, float maxDistance)
    {
        foreach (var thorn in s_activeThorns)
            if (Vector2.DistanceSquared(thorn.Object.Position, position) < maxDistance * maxDistance)
                return true;
        return false;
    }

    protected override void Init() => s_activeThorns.Add(this);

    protected override void OnDisable() => s_activeThorns.Remove(this);
}

/// <summary>Part of a trap's visual that shows the blast radius. It has a radius of 1 in the template.</summary>
public sealed class BlastArea : Component;

/// <summary>Component of a trap's visual that raises an event when the trap triggers.</summary>
public sealed class TriggerEvent : Component
{
    public event Action? onTrigger;

    public void Invoke() => onTrigger?.Invoke();
}

/// <summary>A mine that explodes shortly after a target has come near.</summary>
public sealed class Mine : Triggerable_Affector, IContactListener
{
    private const float FuseTime = 0.2f;

    private readonly List<Damageable> m_targetsInRange = [];

    /// <summary>Warning light that is visible while the fuse burns.</summary>
    public SceneObject? objTwinkle;

    protected override void Init()
    {
        m_targetsInRange.Clear();
        objTwinkle?.SetActive(false);
    }

    public void OnContactBegin(Collider other)
    {
        if (TargetSearcher.GetDamageable(other) is { } target)
            m_targetsInRange.Add(target);
    }

    protected override void UpdateController()
    {
        if (m_targetsInRange.Count == 0)
            return;
        m_triggered = true;
        objTwinkle?.SetActive(true);
        StopAllCoroutines();
        StartCoroutine(TriggerAfterFuse());
    }

    private IEnumerator TriggerAfterFuse()
    {
        yield return Wait.Seconds(FuseTime);
        Trigger();
    }

    protected override void OnTrigger()
    {
        base.OnTrigger();
        objTwinkle?.SetActive(true);
        StopAllCoroutines();
    }

    /// <summary>Triggers the mine after the given time. Until then, its warning light blinks faster and faster.</summary>
    public void StartExplodeTimer(float seconds) => StartCoroutine(BlinkAndTrigger(seconds / 6.12f));

    private IEnumerator BlinkAndTrigger(float interval)
    {
        // The light blinks 7 times, each time 30 % faster. Together, this takes 6.12 times the first interval: the divisor in
        // StartExplodeTimer.
        for (var blink = 0; blink < 7; blink++, interval *= 0.7f)
        {
            objTwinkle?.SetActive(true);
            yield return Wait.Seconds(interval);
            objTwinkle?.SetActive(false);
            yield return Wait.Seconds(interval);
        }
        Trigger();
    }
}

/// <summary>Places traps of one type, which all use the same affector to deal damage.</summary>
public sealed class SkillAction_Triggerable
{
    public DamageRangeAffector damageAffector = null!;
    public int projKey;

    public SceneObject Activate(Vector2 position)
    {
        var trapObject = Table.Projectile[projKey].CreateObject();
        trapObject.Position = position;
        var trap = trapObject.Get<Triggerable_Affector>()!;
        trap.Affector = damageAffector;
        if (trap.Renderer?.GetInChildren<BlastArea>() is { } area)
            area.Object.WorldScale = new Vector2(damageAffector.GetRadius());
        if (Game.Current.CurrentMap.IsWall(position))
            trap.BreakByWall();
        return trapObject;
    }
}
