using System.Numerics;
using Bramwick.ActionTool;

namespace HVT;

/// <summary>
/// A weapon's look that the hero holds: it puts the drawing into his hand and lets its clips move him. Nothing is drawn
/// here but what hangs below.
/// </summary>
public sealed class HeldWeapon : RendererBase
{
    private PC? _hero;
    private SceneObject? _model;
    private RigView? _rig;
    private Animator? _animator;
    private string _playing = "";

    /// <summary>The drawing: "Weapons/whip".</summary>
    public string weapon = "";

    /// <summary>Of the hero's movement; a second weapon needs one of its own.</summary>
    public int layer = 1;

    public override Vector2 ProjFirePosition => _rig is not null && _rig.TryGetAnchor("muzzle", out var place) ? place : base.ProjFirePosition;

    public override void PlayAnimation(AnimationPlayInfo info)
    {
        _playing = info.AnimationName;
        Hold();
        _animator?.Play(_playing, layer);
    }

    /// <summary>The hero trades places with his friend, who needs the weapon too.</summary>
    protected override void OnUpdate() => Hold();

    private void Hold()
    {
        _hero ??= Object.GetInParents<PC>();
        if (_hero?.view?.Model is not { } model || model == _model)
            return;
        _model = model;
        _rig = model.GetInChildren<RigView>();
        _animator = model.GetInChildren<Animator>();
        if (_rig is not null && !_rig.Weapon.Contains(weapon))
            _rig.Weapon = _rig.Weapon.Length == 0 ? weapon : $"{_rig.Weapon}+{weapon}";
        if (_playing.Length > 0)
            _animator?.Play(_playing, layer);
    }

    protected override void OnDisable()
    {
        if (_model.Alive() && _rig.Alive() && !Object.Active)
        {
            _animator?.Stop(layer);
            _rig.Weapon = string.Join('+', _rig.Weapon.Split('+').Where(it => it != weapon));
        }
        (_hero, _model, _rig, _animator) = (null, null, null, null);
    }
}

/// <summary>Has what one sees of a blow, drawn for a reach of one.</summary>
public abstract class SwingView : Component
{
    public SceneObject eff = null!;
}

public sealed class WhipView : SwingView;

public sealed class AxeView : SwingView;

public sealed class KnifeView : SwingView
{
    public BoxCollider hitCollider = null!;
}

/// <summary>Shows where a gun aims; only in battle.</summary>
public interface IWeaponWithGuide
{
    void SetGuideEnable(bool enable);
}

/// <summary>A long gun that turns to its aim.</summary>
public sealed class SniperView : Component, IWeaponWithGuide
{
    public SceneObject anchor = null!;
    public SceneObject firePos = null!;
    public SceneObject? obj_guide;

    public void SetGuideEnable(bool enable) => obj_guide?.SetActive(enable);
}

/// <summary>One of two pistols: it lies across or points up and down.</summary>
public sealed class PistolView : Component, IWeaponWithGuide
{
    public enum ELookDirection { Horizontal = 0, Vertical = 1 }

    private ELookDirection _dir = (ELookDirection)(-1);

    public SceneObject horizontal = null!;
    public SceneObject vertical = null!;
    public SceneObject firePos_horizontal = null!;
    public SceneObject firePos_vertical = null!;
    public Animator pistol_anchor_horizontal = null!;
    public Animator pistol_anchor_vertical = null!;
    public SceneObject? guide_horizontal;
    public SceneObject? guide_vertical;
    public string horizontalAttackAnimName = "weapon_pistol_att";
    public string verticalAttackAnimName = "weapon_pistol_att";
    public string horizontalIdleAnimName = "weapon_pistol_idle";
    public string verticalIdleAnimName = "weapon_pistol_idle";

    protected override void OnCreate() => LookAt(ELookDirection.Horizontal);

    public void LookAt(ELookDirection dir)
    {
        if (dir == _dir)
            return;
        _dir = dir;
        horizontal.SetActive(dir == ELookDirection.Horizontal);
        vertical.SetActive(dir == ELookDirection.Vertical);
        Play(horizontalIdleAnimName, verticalIdleAnimName);
    }

    public void Shot(Vector2 direction) => Play(horizontalAttackAnimName, verticalAttackAnimName);

    private void Play(string across, string upright)
    {
        if (_dir == ELookDirection.Vertical)
            pistol_anchor_vertical.Play(upright);
        else
            pistol_anchor_horizontal.Play(across);
    }

    public Vector2 GetFirePosition() => (_dir == ELookDirection.Vertical ? firePos_vertical : firePos_horizontal).Position;

    public void SetGuideEnable(bool enable)
    {
        guide_horizontal?.SetActive(enable);
        guide_vertical?.SetActive(enable);
    }
}

/// <summary>Faces left or right and knows one blow.</summary>
public sealed class SkillWeaponView_frontHit : Component
{
    private Animator? _anim;

    protected override void OnCreate() => _anim = Object.GetInChildren<Animator>();

    public void LookAt(Vector2 direction) => Object.SetFlipX(direction);

    public void TriggerActivate() => _anim?.Play("Activate");
}

/// <summary>A weapon whose template does everything itself.</summary>
public sealed class WeaponView : Component;
