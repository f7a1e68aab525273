using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Controls the hero's movement during a boss fight.</summary>
public abstract class BossMoveAlgorithm
{
    protected PC Player { get; private set; } = null!;

    protected Vector2 AwayFromBoss => Player.Position - Game.Current.LivingBoss!.Position;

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

/// <summary>Circles around the boss, on the side with more space.</summary>
public sealed class BossMoveLevel1 : BossMoveAlgorithm
{
    private const float Look = 4;

    private bool lastMoveLeft;

    public override Vector2 CalcMovedirection()
    {
        var (right, left) = (AwayFromBoss.Rotate(90), AwayFromBoss.Rotate(-90));
        var (toRight, toLeft) = (Feeler.ToWall(Player, right, Look, 9999), Feeler.ToWall(Player, left, Look, 9999));
        if (toRight != toLeft)
            lastMoveLeft = toRight > toLeft;
        return lastMoveLeft ? right : left;
    }
}

/// <summary>Runs away from the boss, in the direction with the greatest distance to a wall.</summary>
public sealed class BossMoveLevel2 : BossMoveAlgorithm
{
    private const int Ways = 9;

    public override Vector2 CalcMovedirection()
    {
        var (away, best, room) = (AwayFromBoss, 0f, float.MinValue);
        for (var i = 0; i < Ways; i++)
        {
            var angle = i * 22.5f - 90;
            var distance = Feeler.ToWall(Player, away.Rotate(angle), 10, 9999);
            if (distance > room || (distance == room && MathF.Abs(angle) < MathF.Abs(best)))
                (best, room) = (angle, distance);
        }
        return away.Rotate(best);
    }
}

/// <summary>Runs away from the nearest monster.</summary>
public sealed class BossMoveCustom1 : BossMoveAlgorithm
{
    public override Vector2 CalcMovedirection() => Feeler.AwayFromNearest(Player) ?? Vector2.Zero;
}
