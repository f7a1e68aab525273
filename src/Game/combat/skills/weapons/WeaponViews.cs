using System.Numerics;
using Bramwick.ActionTool;

namespace HVT;

/// <summary>
/// The visual of a weapon that the hero holds. Adds the weapon to the hero's rig, which draws it, and plays the weapon's
/// animations on the hero's animator.
/// </summary>
public sealed class HeldWeapon : RendererBase
{
    private PC? _hero;
    private SceneObject? _heroModel;
    private RigView? _heroRig;
    private Animator? _heroAnimator;
    private string _currentAnimation = "";
    private Vector2? _aimDirection;

    /// <summary>Name of the weapon's drawing, e.g. "Weapons/whip".</summary>
    public string weapon = "";

    /// <summary>Animation layer of the hero's animator. Two weapons at the same time need different layers.</summary>
    public int animationLayer = 1;

    /// <summary>Whether the hero's arm rotates toward the weapon's <see cref="Direction"/>.</summary>
    public bool rotatesArm;

    /// <summary>Direction of the last shot. Null if the weapon follows the hero's facing direction.</summary>
    public Vector2? AimDirection
    {
        get => _aimDirection;
        set
        {
            _aimDirection = value;
            RotateArm();
        }
    }

    /// <summary>The <see cref="AimDirection"/>, or the hero's facing direction if that is null.</summary>
    public Vector2 Direction => _aimDirection ?? _hero?.Movement.Front ?? Vector2.UnitX;

    /// <summary>The rig of the hero who holds the weapon, or null if the weapon isn't attached to a hero.</summary>
    public RigView? HeroRig => _heroRig.IsAlive() ? _heroRig : null;

    /// <summary>1 if the hero faces right, otherwise -1.</summary>
    public int FacingSign => HeroRig?.Object.WorldScale.X < 0 ? -1 : 1;

    public override Vector2 ProjFirePosition => _heroRig is not null && _heroRig.TryGetAnchor("muzzle", out var place) ? place : base.ProjFirePosition;

    public override void PlayAnimation(AnimationPlayInfo info)
    {
        _currentAnimation = info.AnimationName;
        AttachToHero();
        _heroAnimator?.Play(_currentAnimation, animationLayer);
    }

    /// <summary>Keeps the weapon attached to the current hero's rig, which changes when the player switches heroes.</summary>
    protected override void OnUpdate()
    {
        AttachToHero();
        RotateArm();
    }

    private void RotateArm()
    {
        if (!rotatesArm || _hero is null || HeroRig is not { } rig)
            return;
        var direction = _aimDirection is { } shot ? new Vector2(shot.X * FacingSign, shot.Y) : new Vector2(MathF.Abs(_hero.Movement.Front.X), _hero.Movement.Front.Y);
        rig.SetExtraRotation("armFront", Util.SignedAngle(direction));
    }

    private void AttachToHero()
    {
        _hero ??= Object.GetInParents<PC>();
        if (_hero?.view?.Model is not { } model || model == _heroModel)
            return;
        DetachFromHero();
        _heroModel = model;
        _heroRig = model.GetInChildren<RigView>();
        _heroAnimator = model.GetInChildren<Animator>();
        if (_heroRig is not null && !_heroRig.Weapon.Contains(weapon))
            _heroRig.Weapon = _heroRig.Weapon.Length == 0 ? weapon : $"{_heroRig.Weapon}+{weapon}";
        if (_currentAnimation.Length > 0)
            _heroAnimator?.Play(_currentAnimation, animationLayer);
    }

    /// <summary>Removes the weapon from the hero's hand.</summary>
    private void DetachFromHero()
    {
        if (HeroRig is not { } rig)
            return;
        _heroAnimator?.Stop(animationLayer);
        rig.SetExtraRotation("armFront", 0);
        rig.SetExtraRotation("armBack", 0);
        rig.Weapon = string.Join('+', rig.Weapon.Split('+').Where(it => it != weapon));
    }

    protected override void OnDisable()
    {
        if (!Object.Active)
            DetachFromHero();
        (_hero, _heroModel, _heroRig, _heroAnimator) = (null, null, null, null);
    }
}

/// <summary>The visual of a melee weapon. Its swing effect is drawn with a radius of 1.</summary>
public abstract class MeleeWeaponView : Component
{
    public SceneObject eff = null!;
}

public sealed class WhipView : MeleeWeaponView;

public sealed class AxeView : MeleeWeaponView;

public sealed class KnifeView : MeleeWeaponView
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
    private const float AimHoldTime = 0.35f; // seconds for which the gun keeps its aim after a shot

    private HeldWeapon _weapon = null!;
    private float _aimTimeLeft;

    public SceneObject anchor = null!;
    public SceneObject firePos = null!;
    public SceneObject? obj_guide;

    public void SetGuideEnable(bool enable) => obj_guide?.SetActive(enable);

    public void AimAt(Vector2 direction)
    {
        (_weapon.AimDirection, _aimTimeLeft) = (direction, AimHoldTime);
        UpdateAnchors();
    }

    protected override void OnCreate() => _weapon = Object.Get<HeldWeapon>()!;

    protected override void OnUpdate()
    {
        _aimTimeLeft -= Time.Delta;
        if (_aimTimeLeft <= 0)
            _weapon.AimDirection = null;
    }

    protected override void OnLateUpdate() => UpdateAnchors();

    private void UpdateAnchors()
    {
        anchor.Position = firePos.Position = _weapon.ProjFirePosition;
        anchor.SetRotationWithFlip(_weapon.Direction);
    }
}

/// <summary>The visual of one of two pistols. The arm that holds it points in the direction of fire.</summary>
public sealed class PistolView : Component, IWeaponWithGuide
{
    public enum ELookDirection { Horizontal = 0, Vertical = 1 }

    private ELookDirection _dir = (ELookDirection)(-1);
    private HeldWeapon _weapon = null!;
    private Vector2 _aimDirection;

    /// <summary>Direction before the first shot: right or left. Up or down if the pistols are held vertically.</summary>
    public Vector2 defaultDirection = Vector2.UnitX;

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
        _weapon = Object.Get<HeldWeapon>()!;
        LookAt(ELookDirection.Horizontal);
    }

    public void LookAt(ELookDirection dir)
    {
        if (dir == _dir)
            return;
        _dir = dir;
        _aimDirection = dir == ELookDirection.Vertical ? new Vector2(0, defaultDirection.X) : defaultDirection;
        horizontal.SetActive(dir == ELookDirection.Horizontal);
        vertical.SetActive(dir == ELookDirection.Vertical);
        Play(horizontalIdleAnimName, verticalIdleAnimName);
    }

    public void Shot(Vector2 direction)
    {
        _aimDirection = direction;
        UpdateArm();
        Play(horizontalAttackAnimName, verticalAttackAnimName);
    }

    private void Play(string horizontalAnimation, string verticalAnimation)
    {
        if (_dir == ELookDirection.Vertical)
            pistol_anchor_vertical.Play(verticalAnimation);
        else
            pistol_anchor_horizontal.Play(horizontalAnimation);
    }

    public Vector2 GetFirePosition() => (_dir == ELookDirection.Vertical ? firePos_vertical : firePos_horizontal).Position;

    public void SetGuideEnable(bool enable)
    {
        guide_horizontal?.SetActive(enable);
        guide_vertical?.SetActive(enable);
    }

    protected override void OnLateUpdate() => UpdateArm();

    /// <summary>Turns the arm that holds this pistol in the aim direction. It is the other arm when the hero faces left.</summary>
    private void UpdateArm()
    {
        if (_weapon.HeroRig is not { } rig)
            return;
        var isFrontArm = defaultDirection.X * _weapon.FacingSign > 0;
        // Compensate for the default pose: the front arm points 62 degrees below the facing direction, the back arm 122 degrees.
        var angle = Util.SignedAngle(new Vector2(_aimDirection.X * _weapon.FacingSign, _aimDirection.Y));
        rig.SetExtraRotation(isFrontArm ? "armFront" : "armBack", angle + (isFrontArm ? 62 : 122));
        if (rig.TryGetAnchor(isFrontArm ? "weapon" : "weaponBack", out var hand))
            Object.Position = hand;
        Object.SetRotationWithFlip(_aimDirection);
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

/// <summary>A weapon visual without behavior. Currently unused.</summary>
public sealed class WeaponView : Component;
