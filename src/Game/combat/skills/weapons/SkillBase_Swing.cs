using System.Collections;
using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Swings a held weapon and strikes at the marked moments of its "Attack".</summary>
public abstract class SkillBase_Swing : CoolTimeSkill, IHasRange
{
    // Read right after an action has begun.
    protected static readonly List<CustomMarkerEvent> markers = [];

    private Action? _rest;

    /// <summary>What one sees of the blow, in place of the weapon's own: evolved skills burn brighter.</summary>
    public SceneObject? swing;

    protected Actor weaponActor { get; private set; } = null!;

    protected CharacterBase Hero => (CharacterBase)activator!;

    protected override void OnCreate()
    {
        base.OnCreate();
        weaponActor = Object.GetOrAdd<Actor>();
        _rest = () => weaponActor.PlayLoopAction("idle");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        weaponActor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(info.res_weapon));
        _rest!();
    }

    public override void Tick(float step)
    {
        Object.SetFlipX(Hero.Movement.Front);
        base.Tick(step);
    }

    public abstract void ApplyRangeIncrement(float value);

    /// <summary>Begins the blow; its moments are in <see cref="markers"/>.</summary>
    protected void BeginSwing()
    {
        SoundController.Instance.PlaySoundByKey(Info!.attack_sound);
        weaponActor.PlayAction("Attack", _rest);
        weaponActor.GetMarkers(markers);
    }

    protected void ShowSwing(SwingView view, float reach)
    {
        var shown = swing ?? view.eff;
        shown.LocalScale = new Vector2(reach);
        shown.SetActive(false); // its parts begin anew
        shown.SetActive(true);
    }

    protected T View<T>() where T : class => weaponActor.Renderer?.Object.GetInChildren<T>(includeInactive: true)
        ?? throw new InvalidOperationException($"skill {Key}: \"{Info!.res_weapon}\" has no {typeof(T).Name}.");

    protected T Part<T>(string name) where T : Component, new() => (Object.Child(name) ?? new SceneObject(name, Object)).GetOrAdd<T>();
}

/// <summary>A lash over the whole upper half, then a burst in front.</summary>
public sealed class Skill_Whip : SkillBase_Swing
{
    private const float FrontDistance = 2.5f;

    private DamageRangeAngleAffector affector = null!;
    private DamageRangeAffector frontAffector = null!;
    private WhipView _view = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Part<DamageRangeAngleAffector>("Affector");
        frontAffector = Part<DamageRangeAffector>("FrontAffector");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        _view = View<WhipView>();
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        (affector.DamageRate, affector.Ailment, affector.DamageTag) = (level.DamageRate, Info.dot_damage, EDamageTagFlag.Projectile | EDamageTagFlag.Weapon);
        (affector.Radius, affector.Front, affector.angle) = (level.attack_value1 * 0.01f, Vector2.UnitY, 180);
        (frontAffector.DamageRate, frontAffector.Radius) = (level.DamageRate2, level.attack_value2 * 0.01f);
    }

    public override void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        BeginSwing();
        var (lash, burst) = (markers[0].Data.Time, markers[1].Data.Time);
        ShowSwing(_view, affector.GetRadius());
        if (weaponActor.FindEventWithTag(EEventTag.DamageEffect) is { } effect)
        {
            // It belongs where the burst lands, not where the hand is.
            frontAffector.effect = effect.GetEffectPrefab();
            effect.Disabled = true;
        }

        yield return Wait.Seconds(lash);
        affector.Initialize(activator!, this);
        affector.Affect(activator!.Position);

        yield return Wait.Seconds(burst - lash);
        frontAffector.Initialize(activator!, this);
        frontAffector.Affect(activator!.Position + new Vector2(Hero.Movement.Front.X >= 0 ? FrontDistance : -FrontDistance, 0));
    }
}

/// <summary>A heavy blow up and forward.</summary>
public sealed class Skill_Axe : SkillBase_Swing
{
    private DamageRangeAngleAffector affector = null!;
    private AxeView _view = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Part<DamageRangeAngleAffector>("Affector");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        _view = View<AxeView>();
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        (affector.DamageRate, affector.Ailment, affector.DamageTag) = (level.DamageRate, Info.dot_damage, EDamageTagFlag.Weapon);
        affector.Radius = level.attack_value1 * 0.01f;
    }

    public override void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        BeginSwing();
        var blow = markers[0].Data.Time;
        ShowSwing(_view, affector.GetRadius());
        yield return Wait.Seconds(blow);
        affector.Initialize(activator!, this);
        (affector.Front, affector.angle) = (new Vector2(Hero.Movement.Front.X >= 0 ? 1 : -1, 1), 90);
        affector.Affect(activator!.Position);
    }
}

/// <summary>Quick cuts at whoever the blade's box touches.</summary>
public sealed class Skill_Knife : SkillBase_Swing
{
    private DamageColliderAffector affector = null!;
    private KnifeView _view = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Part<DamageColliderAffector>("Affector");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        _view = View<KnifeView>();
        affector.Collider = _view.hitCollider;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        (affector.DamageRate, affector.Ailment, affector.DamageTag) = (level.DamageRate, Info.dot_damage, EDamageTagFlag.Weapon);
        affector.Radius = level.attack_value1 * 0.01f;
    }

    public override void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        affector.UpdateColliderSize();
        BeginSwing();
        var cut = markers[0].Data.Time;
        ShowSwing(_view, affector.GetRadius());
        yield return Wait.Seconds(cut);
        affector.Initialize(activator!, this);
        affector.Affect(activator!.Position);
    }
}
