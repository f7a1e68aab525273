/*
 * Tick decides from the hero's facing direction which side each pistol covers, and Action fires a
 * series of shots that switches between the pistols. Shoot does the work for one shot: it searches
 * for a target on that pistol's side, poses the pistol, then creates and launches the bullet. Both
 * pistols share one damage affector and the speed and scale bonuses. OnLevelChanged must run
 * before the first Tick, because it creates the pistols.
 */
using System.Collections;
using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Two pistols that fire alternately. Each pistol aims at the monsters on its side.</summary>
public sealed class Skill_Pistol : CoolTimeSkill, IHasSpeed, IBulletScale
{
    private const float projInterval = 0.2f;

    private PistolView pistol_left = null!;
    private PistolView pistol_right = null!;
    private Actor? weaponActor_left;
    private Actor? weaponActor_right;
    private int projCount = 1;
    private float bulletScaleIncrement;
    private float speedIncrement;
    private int dir; // number of shots, despite the name; the left pistol fires the odd ones

    public ProjectileLauncher launcher_left = null!;
    public ProjectileLauncher launcher_right = null!;
    public DamageTargetAffector affector = null!;
    public TargetSearcher_Angle targetSearcher_left = null!;
    public TargetSearcher_Angle targetSearcher_right = null!;

    private CharacterBase Hero => (CharacterBase)activator!;

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        // The pistols are created at the first level only, and later levels reuse them. Both
        // fields are set together, so checking the left one is enough.
        if (weaponActor_left is null)
        {
            (weaponActor_left, pistol_left) = CreatePistol("leftActor", Info!.res_weapon);
            (weaponActor_right, pistol_right) = CreatePistol("rightActor", Info.res_weapon2);
        }
        var level = Info!.GetLevelData(Level);
        affector.Setup(Info, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
    }

    private (Actor, PistolView) CreatePistol(string name, string description)
    {
        var actor = new SceneObject(name, Object).Add<Actor>();
        actor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(description));
        return (actor, actor.Renderer!.Object.Get<PistolView>() ?? throw new InvalidOperationException($"skill {Key}: \"{description}\" has no {nameof(PistolView)}."));
    }

    public override void Tick(float step)
    {
        var front = Hero.Movement.Front;
        // A tie counts as vertical: front (1, 1) is vertical, (1, 0.5) horizontal. When vertical,
        // the right pistol covers the upper side and the left one the lower side.
        var isVertical = MathF.Abs(front.X) <= MathF.Abs(front.Y);
        targetSearcher_right.front = isVertical ? Vector2.UnitY : Vector2.UnitX;
        targetSearcher_left.front = -targetSearcher_right.front;
        pistol_left.LookAt(isVertical ? PistolView.ELookDirection.Vertical : PistolView.ELookDirection.Horizontal);
        pistol_right.LookAt(isVertical ? PistolView.ELookDirection.Vertical : PistolView.ELookDirection.Horizontal);
        // Comes last, so that anything the base does in this tick already sees the new search
        // directions and poses.
        base.Tick(step);
    }

    public void ApplySpeedIncrement(float value) => speedIncrement = value;

    public void ApplyScaleIncrement(float value) => bulletScaleIncrement = value;

    protected override IEnumerator Action()
    {
        // The cast drops the fraction of the bonus: 1.9 adds one bullet.
        var count = projCount + (int)Hero.Status.GetValue(EStat.WeaponAdditionalBullet);
        for (var i = 0; i < count; i++)
        {
            yield return Wait.Seconds(projInterval);
            // The counter isn't reset between uses. After a series of three (left, right, left),
            // the next one starts with the right pistol.
            if (++dir % 2 == 1)
                Shoot(targetSearcher_left, pistol_left, launcher_left);
            else
                Shoot(targetSearcher_right, pistol_right, launcher_right);
        }
    }

    private void Shoot(TargetSearcher_Angle searcher, PistolView gun, ProjectileLauncher launcher)
    {
        searcher.Search();
        var target = searcher.CurrentTargetOrNull?.Position;
        // Without a target, the subtraction yields null and the pistol points straight to its own
        // side. This call must precede GetFirePosition below, because it moves and turns the
        // pistol.
        gun.Shot(target - Hero.Position ?? searcher.front);
        var (from, end) = ProjectileLauncher.GetShotPath(Hero.Position, gun.GetFirePosition(), target, searcher.front);
        var bullet = Table.Projectile[Info!.projectile_key].CreateProjectile(from);
        bullet.Object.LocalScale *= 1 + bulletScaleIncrement;
        (bullet.Shooter, bullet.HitAffector) = (activator, affector);
        bullet.mover.Speed *= 1 + speedIncrement;
        affector.Initialize(activator!, this);
        launcher.Fire(bullet, from, end);
    }
}
