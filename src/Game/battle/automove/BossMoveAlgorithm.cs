using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Autopilot that moves the hero during a boss fight.</summary>
public abstract class BossMoveAlgorithm
{
    protected PC Player { get; private set; } = null!;

    protected Vector2 DirectionAwayFromBoss => Player.Position - Game.Current.LivingBoss!.Position;

    public static BossMoveAlgorithm? CreateAlgorithm(EBossMoveAlgorithm value) => value switch
    {
        EBossMoveAlgorithm.Level1 => new BossMoveLevel1(),
        EBossMoveAlgorithm.Level2 => new BossMoveLevel2(),
        EBossMoveAlgorithm.Custom1 => new BossMoveCustom1(),
        _ => null,
    };

    public abstract Vector2 CalcMovedirection();

    public virtual void Init(PC hero) => Player = hero;
}

/// <summary>Autopilot for boss fights: moves the hero in circles around the boss, in the direction with more free space.</summary>
public sealed class BossMoveLevel1 : BossMoveAlgorithm
{
    private const float WallCheckDistance = 4;

    private bool lastMoveLeft; // despite the name, true if the hero last moved to the right

    public override Vector2 CalcMovedirection()
    {
        // Right and left as seen by the hero when he faces the boss.
        var (right, left) = (DirectionAwayFromBoss.Rotate(90), DirectionAwayFromBoss.Rotate(-90));
        var (toRight, toLeft) = (HeroSurroundings.GetDistanceToWall(Player, right, WallCheckDistance, 9999), HeroSurroundings.GetDistanceToWall(Player, left, WallCheckDistance, 9999));
        if (toRight != toLeft)
            lastMoveLeft = toRight > toLeft;
        return lastMoveLeft ? right : left;
    }
}

/// <summary>Autopilot for boss fights: moves the hero away from the boss, in the direction with the greatest distance to a wall.</summary>
public sealed class BossMoveLevel2 : BossMoveAlgorithm
{
    private const int DirectionCount = 9;

    public override Vector2 CalcMovedirection()
    {
        var (away, bestAngle, bestDistance) = (DirectionAwayFromBoss, 0f, float.MinValue);
        for (var i = 0; i < DirectionCount; i++)
        {
            var angle = i * 22.5f - 90;
            var distance = HeroSurroundings.GetDistanceToWall(Player, away.Rotate(angle), 10, 9999);
            if (distance > bestDistance || (distance == bestDistance && MathF.Abs(angle) < MathF.Abs(bestAngle)))
                (bestAngle, bestDistance) = (angle, distance);
        }
        return away.Rotate(bestAngle);
    }
}

/// <summary>Autopilot for boss fights: moves the hero away from the nearest monster.</summary>
public sealed class BossMoveCustom1 : BossMoveAlgorithm
{
    public override Vector2 CalcMovedirection() => HeroSurroundings.GetDirectionAwayFromNearestMonster(Player) ?? Vector2.Zero;
}
