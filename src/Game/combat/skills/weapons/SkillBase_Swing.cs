using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Swings a held weapon and strikes at the marked moments of its "Attack".</summary>
public abstract class SkillBase_Swing<TView, TAffector> : CoolTimeSkill, IHasRange
    where TView : SwingView
    where TAffector : DamageAreaAffector, new()
{
    // Read right after an action has begun.
    protected static readonly List<CustomMarkerEvent> markers = [];

    private TView? _view;
    private Action? _rest;

    /// <summary>What one sees of the blow, in place of the weapon's own: evolved skills burn brighter.</summary>
    public SceneObject? swing;

    private SceneObject? Swing => swing ?? _view?.eff;

    protected Actor weaponActor { get; private set; } = null!;

    protected TAffector affector { get; private set; } = null!;

    protected CharacterBase Hero => (CharacterBase)activator!;

    protected override void OnCreate()
    {
        base.OnCreate();
        weaponActor = Object.GetOrAdd<Actor>();
        affector = Part<TAffector>("Affector");
        _rest = () => weaponActor.PlayLoopAction("idle");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        weaponActor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(info.res_weapon));
        _view = weaponActor.Renderer!.Object.Get<TView>() ?? throw new InvalidOperationException($"skill {Key}: \"{info.res_weapon}\" has no {typeof(TView).Name}.");
        Hold(_view);
        _rest!();
    }

    protected virtual void Hold(TView view) { }

    /// <summary>The last blow must not be seen again when the hero gets up.</summary>
    protected override void OnDisable() => Swing?.SetActive(false);

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        affector.Setup(Info, level);
        affector.Radius = level.attack_value1 * 0.01f;
    }

    public void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    public override void Tick(float step)
    {
        Object.SetFlipX(Hero.Movement.Front);
        base.Tick(step);
    }

    /// <summary>Begins the blow; its moments are in <see cref="markers"/>.</summary>
    protected void BeginSwing()
    {
        SoundController.Instance.PlaySoundByKey(Info!.attack_sound);
        weaponActor.PlayAction("Attack", _rest);
        weaponActor.GetMarkers(markers);
        var shown = Swing!;
        shown.LocalScale = new Vector2(affector.GetRadius());
        shown.SetActive(false); // its parts begin anew
        shown.SetActive(true);
    }

    protected void Strike()
    {
        affector.Initialize(activator!, this);
        affector.Affect(activator!.Position);
    }

    protected T Part<T>(string name) where T : Component, new() => (Object.Child(name) ?? new SceneObject(name, Object)).GetOrAdd<T>();
}
