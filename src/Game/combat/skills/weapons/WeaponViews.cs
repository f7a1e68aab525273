using System.Numerics;
using Bramwick.ActionTool;

namespace HVT;

/// <summary>
/// The visual of a weapon that the hero holds. It attaches the weapon to the hero's rig, which draws it, and plays
/// attack animations on the hero's animator.
/// </summary>
public sealed class HeldWeapon : RendererBase
{
    private PC? _hero;
    private SceneObject? _model;
    private RigView? _rig;
    private Animator? _animator;
    private string _playing = "";
    private Vector2? _aim;

    /// <summary>Name of the weapon's drawing, e.g. "Weapons/whip".</summary>
    public string weapon = "";

    /// <summary>Animation layer of the hero's animator. Two weapons at the same time need different layers.</summary>
    public int layer = 1;

    /// <summary>
    /// Whether the arm points in the direction of the last shot or, without one, in the hero's facing direction.
    /// </summary>
    public bool aims;

    /// <summary>Direction of the last shot. The arm keeps pointing there until this is set to null.</summary>
    public Vector2? Aim
    {
        get => _aim;
        set
        {
            _aim = value;
            Turn();
        }
    }

    /// <summary>The direction in which the weapon points.</summary>
    public Vector2 Way => _aim ?? _hero?.Movement.Front ?? Vector2.UnitX;

    /// <summary>The rig of the hero who holds the weapon. Null if there is none.</summary>
    public RigView? Rig => _rig.Alive() ? _rig : null;

    /// <summary>1 if the hero faces right, otherwise -1.</summary>
    public int Facing => Rig?.Object.WorldScale.X < 0 ? -1 : 1;

    public override Vector2 ProjFirePosition => _rig is not null && _rig.TryGetAnchor("muzzle", out var place) ? place : base.ProjFirePosition;

    public override void PlayAnimation(AnimationPlayInfo info)
    {
        _playing = info.AnimationName;
        Hold();
        _animator?.Play(_playing, layer);
    }

    /// <summary>Checks in every frame whether the heroes were switched, because the new one needs the weapon too.</summary>
    protected override void OnUpdate()
    {
        Hold();
        Turn();
    }

    private void Turn()
    {
        if (!aims || _hero is null || Rig is not { } rig)
            return;
        var way = _aim is { } shot ? new Vector2(shot.X * Facing, shot.Y) : new Vector2(MathF.Abs(_hero.Movement.Front.X), _hero.Movement.Front.Y);
        rig.Turn("armFront", Util.SignedAngle(way));
    }

    private void Hold()
    {
        _hero ??= Object.GetInParents<PC>();
        if (_hero?.view?.Model is not { } model || model == _model)
            return;
        LetGo();
        _model = model;
        _rig = model.GetInChildren<RigView>();
        _animator = model.GetInChildren<Animator>();
        if (_rig is not null && !_rig.Weapon.Contains(weapon))
            _rig.Weapon = _rig.Weapon.Length == 0 ? weapon : $"{_rig.Weapon}+{weapon}";
        if (_playing.Length > 0)
            _animator?.Play(_playing, layer);
    }

    /// <summary>Removes the weapon from the hero's hand.</summary>
    private void LetGo()
    {
        if (Rig is not { } rig)
            return;
        _animator?.Stop(layer);
        rig.Turn("armFront", 0);
        rig.Turn("armBack", 0);
        rig.Weapon = string.Join('+', rig.Weapon.Split('+').Where(it => it != weapon));
    }

    protected override void OnDisable()
    {
        if (!Object.Active)
            LetGo();
        (_hero, _model, _rig, _animator) = (null, null, null, null);
    }
}

/// <summary>The visual of a melee weapon. Its swing effect is drawn with a radius of 1.</summary>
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

/// <summary>A weapon with an aiming line, which is only visible in battle.</summary>
public interface IWeaponWithGuide
{
    void SetGuideEnable(bool enable);
}

/// <summary>The visual of a two-handed gun.</summary>
public sealed class SniperView : Component, IWeaponWithGuide
{
    private const float Rest = 0.35f; // seconds after a shot until the gun follows the hero's facing direction again

    private HeldWeapon _held = null!;
    private float _rest;

    public SceneObject anchor = null!;
    public SceneObject firePos = null!;
    public SceneObject? obj_guide;

    public void SetGuideEnable(bool enable) => obj_guide?.SetActive(enable);

    public void AimAt(Vector2 way)
    {
        (_held.Aim, _rest) = (way, Rest);
        Follow();
    }

    protected override void OnCreate() => _held = Object.Get<HeldWeapon>()!;

    protected override void OnUpdate()
    {
        _rest -= Time.Delta;
        if (_rest <= 0)
            _held.Aim = null;
    }

    protected override void OnLateUpdate() => Follow();

    private void Follow()
    {
        anchor.Position = firePos.Position = _held.ProjFirePosition;
        anchor.SetRotationWithFlip(_held.Way);
    }
}

/// <summary>The visual of one of two pistols. The arm that holds it points in the direction of fire.</summary>
public sealed class PistolView : Component, IWeaponWithGuide
{
    public enum ELookDirection { Horizontal = 0, Vertical = 1 }

    private ELookDirection _dir = (ELookDirection)(-1);
    private HeldWeapon _held = null!;
    private Vector2 _aim;

    /// <summary>Default direction of this pistol. In vertical mode, the right one points up and the left one down.</summary>
    public Vector2 side = Vector2.UnitX;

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

    protected override void OnCreate()
    {
        _held = Object.Get<HeldWeapon>()!;
        LookAt(ELookDirection.Horizontal);
    }

    public void LookAt(ELookDirection dir)
    {
        if (dir == _dir)
            return;
        _dir = dir;
        _aim = dir == ELookDirection.Vertical ? new Vector2(0, side.X) : side;
        horizontal.SetActive(dir == ELookDirection.Horizontal);
        vertical.SetActive(dir == ELookDirection.Vertical);
        Play(horizontalIdleAnimName, verticalIdleAnimName);
    }

    public void Shot(Vector2 direction)
    {
        _aim = direction;
        Reach();
        Play(horizontalAttackAnimName, verticalAttackAnimName);
    }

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

    protected override void OnLateUpdate() => Reach();

    /// <summary>Rotates the arm on this pistol's side. When the hero turns around, this is the other arm.</summary>
    private void Reach()
    {
        if (_held.Rig is not { } rig)
            return;
        var front = side.X * _held.Facing > 0;
        // In the default pose, the front arm points 62 degrees below the facing direction, the back arm 122 degrees.
        var angle = Util.SignedAngle(new Vector2(_aim.X * _held.Facing, _aim.Y));
        rig.Turn(front ? "armFront" : "armBack", angle + (front ? 62 : 122));
        if (rig.TryGetAnchor(front ? "weapon" : "weaponBack", out var hand))
            Object.Position = hand;
        Object.SetRotationWithFlip(_aim);
    }
}

/// <summary>A weapon that faces left or right and has one attack animation. Currently unused.</summary>
public sealed class SkillWeaponView_frontHit : Component
{
    private Animator? _anim;

    protected override void OnCreate() => _anim = Object.GetInChildren<Animator>();

    public void LookAt(Vector2 direction) => Object.SetFlipX(direction);

    public void TriggerActivate() => _anim?.Play("Activate");
}

/// <summary>A weapon whose template needs no code. Currently unused.</summary>
public sealed class WeaponView : Component;
