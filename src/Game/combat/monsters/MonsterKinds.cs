using System.Numerics;

namespace HVT;

/// <summary>A boss. Doesn't stop in front of the hero, and doesn't flash when hit.</summary>
public sealed class BossMonster : MonsterController
{
    protected override void UpdateMove()
    {
        var offset = Player.Position - Position;
        if (!IsPlayerInMeleeAttackRange())
            SetVelocity(Util.NormalizeOrZero(offset) * Movement.MoveSpeed);
        view!.LookAt(offset);
    }

    protected override void FlashWhite() { }
}

/// <summary>An indestructible hedge. It flashes when hit.</summary>
public sealed class WallMonster : MonsterController
{
    public override void Init(int key, int level)
    {
        base.Init(key, level);
        Actor.PlayLoopAction("idle");
    }

    protected override bool CanMove() => false;

    protected override void UpdateSkill(float step) { }

    public override void TakeDamage(int damage) => FlashWhite();

    public override void SetVelocity(Vector2 velocity) { }

    public override void SetVelocity_(Vector2 velocity) { }
}

/// <summary>A destructible obstacle that can't move.</summary>
public sealed class ObstacleMonster : MonsterController
{
    protected override bool CanMove() => false;

    public override void SetVelocity(Vector2 velocity) { }

    public override void SetVelocity_(Vector2 velocity) { }
}

/// <summary>An indestructible obstacle that can't be pushed.</summary>
public sealed class BlockMonster : MonsterController
{
    protected override bool CanMove() => false;

    public override void TakeDamage(int damage) { }

    public override void SetVelocity(Vector2 velocity) { }

    public override void SetVelocity_(Vector2 velocity) { }
}
