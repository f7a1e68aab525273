using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>
/// Base of skills with a two-handed gun, which aims at the nearest monster in the half circle in front of the hero. With a
/// narrower angle, the gun would find no targets while he runs away.
/// </summary>
public abstract class SkillBase_Gun : SkillBase_Shoot
{
    private const float AimAngle = 180; // degrees, full opening angle
    private const float AimRange = 12;

    private Actor? _actor;
    private SniperView weapon = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        var searcher = Object.GetOrAdd<TargetSearcher_Angle>();
        (searcher.angle, searcher.radius) = (AimAngle, AimRange);
        targetSearcher = searcher;
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        if (_actor is not null)
            return;
        _actor = new SceneObject("actor", Object).Add<Actor>();
        _actor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(info.res_weapon));
        weapon = _actor.Renderer!.Object.GetInChildren<SniperView>(includeInactive: true)
            ?? throw new InvalidOperationException($"skill {Key}: \"{info.res_weapon}\" has no {nameof(SniperView)}.");
        launcher.firePos = weapon.firePos;
        _actor.PlayLoopAction("idle");
    }

    public override void Tick(float step)
    {
        ((TargetSearcher_Angle)targetSearcher!).front = Hero.Movement.Front;
        base.Tick(step);
    }

    protected override void FireProjectile(int index)
    {
        targetSearcher!.Search();
        var target = targetSearcher.CurrentTargetOrNull?.Position;
        var aim = target - Hero.Position ?? Hero.Movement.Front;
        weapon.AimAt(aim);
        var (from, end) = ProjectileLauncher.GetShotPath(Hero.Position, launcher.GetFirePos(), target, aim);
        Fire(from, end, aim);
    }

    protected virtual void Fire(Vector2 from, Vector2 end, Vector2 aim) => launcher.Fire(CreateProjectile(), from, end);

    protected override int GetProjectileCount() => projCount + ExtraBulletCount;

    protected override void OnProjectileCreate(Projectile projectile) => _actor!.PlayAction("Attack");
}
