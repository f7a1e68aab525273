using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>A long gun that points where the hero looks.</summary>
public abstract class SkillBase_Gun : SkillBase_Shoot
{
    private Actor? _actor;
    private SniperView weapon = null!;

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
        if (targetSearcher is TargetSearcher_Angle searcher)
            searcher.front = Hero.Movement.Front;
        weapon.anchor.SetRotationWithFlip(Hero.Movement.Front);
        base.Tick(step);
    }

    protected override int GetProjectileCount() => projCount + ExtraBullets;

    protected override void OnProjectileCreate(Projectile projectile) => _actor!.PlayAction("Attack");
}
