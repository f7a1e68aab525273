/*
 * Keeps a single ball in play, which outlives the use that created it. Action spawns it and stores
 * it in durian; the other methods reach it through that handle and do nothing to it once it is
 * gone. Level, scale and speed changes are stored and also applied to a flying ball, so a new ball
 * starts with the same values. Meanwhile, ReturnStuckBall checks once per second whether the ball
 * is stuck and brings it back to the activator.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>A ball that never stops bouncing off walls.</summary>
public sealed class Skill_Shovel : Skill, IHasSpeed, IBulletScale, IReturnableSkill
{
    private const int MaxStuckTime = 3; // seconds; a ball that is stuck in a wall for longer returns to the hero

    private DamageTargetAffector damageAffector = null!;
    private Handle<Projectile> durian;
    private float range = 1;
    private float rangeInc;
    private float speed = 1;
    private float speedInc;

    protected override void OnCreate()
    {
        base.OnCreate();
        damageAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        StartCoroutine(ReturnStuckBall());
    }

    /// <summary>False while the previous ball still exists: there can only be one.</summary>
    public override bool CanActivate() => durian.Get() is null;

    /// <summary>
    /// Hands a ball that is already flying over to the new user, so that its hits count as his.
    /// </summary>
    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        if (durian.Get() is { } ball)
            ball.Shooter = user;
        damageAffector.Initialize(user, this);
    }

    public override void OnLevelChanged()
    {
        var level = Info!.GetLevelData(Level);
        damageAffector.Setup(Info, level, EDamageTagFlag.Projectile);
        range = level.attack_value1 * 0.01f;
        // The base size has changed, so the stored bonus is applied again, which also resizes an
        // existing ball.
        ApplyScaleIncrement(rangeInc);
    }

    public void ApplyScaleIncrement(float value)
    {
        rangeInc = value;
        if (durian.Get() is { } ball)
            ball.Object.LocalScale = new Vector2(range * (1 + rangeInc));
    }

    public void ApplySpeedIncrement(float value)
    {
        speedInc = value;
        // Calculates from the remembered base speed, so repeated calls don't build up: base 10
        // gives 12 with a bonus of 0.2 and 15 with 0.5.
        if (durian.Get() is { } ball)
            ball.mover.Speed = speed * (1 + speedInc);
    }

    public void SetProjectilePosition(Vector2 position)
    {
        if (durian.Get() is { } ball)
            ball.Object.Position = position;
    }

    public void ReturnTo(Vector2 heroPosition) => SetProjectilePosition(heroPosition);

    public override void OnRemoved() => durian.Get()?.Destroy();

    protected override IEnumerator Action()
    {
        if (durian.Get() is not null)
            yield break;
        var from = Object.Position;
        var ball = Table.Projectile[Info!.projectile_key].CreateProjectile(from);
        // Must be set before the two Apply calls below, because they find the ball through this
        // handle.
        durian = ball;
        (ball.Shooter, ball.HitAffector, ball.destroyByTime) = (activator, damageAffector, false);
        ball.Object.SetParent(IngameManager.Instance.PlayerParent);
        // Has to be read before ApplySpeedIncrement overwrites the mover's speed with the
        // increased value.
        speed = ball.mover.Speed;
        ApplyScaleIncrement(rangeInc);
        ApplySpeedIncrement(speedInc);
        // Starts along a random diagonal: 45, 135, 225 or 315 degrees.
        ball.mover.Setup(from, from + Util.AngleToVector(45 + 90 * GlobalRandom.Range(0, 4)));
        ball.mover.Tick(0);
    }

    private IEnumerator ReturnStuckBall()
    {
        for (var stuckTime = 0; ;)
        {
            yield return Wait.Seconds(1);
            if (durian.Get() is not { } ball)
                continue;
            var place = ball.Object.Position;
            // Counts checks in a row; a single check in the open resets it to 0. The ball returns
            // when the count reaches 4, the first value above MaxStuckTime.
            stuckTime = !Game.Current.CanSpawn(place) || Game.Current.CurrentMap.IsWall(place) ? stuckTime + 1 : 0;
            if (stuckTime <= MaxStuckTime)
                continue;
            SetProjectilePosition(activator!.Position);
            stuckTime = 0;
        }
    }
}
