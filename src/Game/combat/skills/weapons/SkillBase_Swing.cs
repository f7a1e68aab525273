using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Base of skills with a melee weapon. The event markers of its "Attack" animation define when it hits.</summary>
public abstract class SkillBase_Swing<TView, TAffector> : CoolTimeSkill, IHasRange
    where TView : MeleeWeaponView
    where TAffector : DamageAreaAffector, new()
{
    // Event markers of the attack animation. The list is static, so read it right after calling StartSwing.
    protected static readonly List<CustomMarkerEvent> markers = [];

    private TView? _view;
    private Action? _playIdleAnimation;

    /// <summary>Replaces the weapon's swing effect. Used by evolved skills.</summary>
    public SceneObject? customSwingEffect;

    private SceneObject? SwingEffect => customSwingEffect ?? _view?.eff;

    protected Actor weaponActor { get; private set; } = null!;

    protected TAffector affector { get; private set; } = null!;

    protected CharacterBase Hero => (CharacterBase)activator!;

    protected override void OnCreate()
    {
        base.OnCreate();
        weaponActor = Object.GetOrAdd<Actor>();
        affector = GetOrCreateChild<TAffector>("Affector");
        _playIdleAnimation = () => weaponActor.PlayLoopAction("idle");
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        weaponActor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(info.res_weapon));
        _view = weaponActor.Renderer!.Object.Get<TView>() ?? throw new InvalidOperationException($"skill {Key}: \"{info.res_weapon}\" has no {typeof(TView).Name}.");
        InitView(_view);
        _playIdleAnimation!();
    }

    protected virtual void InitView(TView view) { }

    /// <summary>Hides the swing effect. Otherwise, it would be visible again when the hero revives.</summary>
    protected override void OnDisable() => SwingEffect?.SetActive(false);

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

    /// <summary>Starts the attack animation and reads its event <see cref="markers"/>.</summary>
    protected void StartSwing()
    {
        SoundController.Instance.PlaySoundByKey(Info!.attack_sound);
        weaponActor.PlayAction("Attack", _playIdleAnimation);
        weaponActor.GetMarkers(markers);
        var effect = SwingEffect!;
        effect.LocalScale = new Vector2(affector.GetRadius());
        effect.SetActive(false); // deactivate the effect first, so that it restarts
        effect.SetActive(true);
    }

    protected void HitTargets()
    {
        affector.Initialize(activator!, this);
        affector.Affect(activator!.Position);
    }

    protected T GetOrCreateChild<T>(string name) where T : Component, new() => (Object.FindChild(name) ?? new SceneObject(name, Object)).GetOrAdd<T>();
}
