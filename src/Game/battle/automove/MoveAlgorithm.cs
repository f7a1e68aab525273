using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Controls the hero's movement outside of boss fights. The returned directions can have any length.</summary>
public abstract class MoveAlgorithm
{
    public const float WALL_DIST = 1.3f;

    protected PC Player { get; private set; } = null!;

    public static MoveAlgorithm? CreateAlgorithm(EMoveAlgorithm value) => value switch
    {
        EMoveAlgorithm.Level0 => new MoveLevel0(),
        EMoveAlgorithm.Level1 => new MoveLevel1(),
        EMoveAlgorithm.Level2 => new MoveLevel2(),
        EMoveAlgorithm.Level3 => new MoveLevel3(),
        EMoveAlgorithm.Cumtom1 => new MoveCustom1(),
        _ => null,
    };

    public abstract Vector2 CalcMovedirection(Vector2 heroPosition);

    public virtual void Init(PC hero) => Player = hero;

    /// <summary>Called when another algorithm takes over, or when the autopilot is removed.</summary>
    public virtual void End() { }
}

/// <summary>The hero moves down to the next wall and stays there until all monsters are dead.</summary>
public sealed class MoveLevel0 : MoveAlgorithm
{
    private bool lookDirectionUp;

    public override Vector2 CalcMovedirection(Vector2 heroPosition)
    {
        if (Game.Current.allMonsters.Count == 0)
            return HeroSurroundings.GetDirectionToNextNode(heroPosition);
        if (!HeroSurroundings.IsWall(Player, -Vector2.UnitY, WALL_DIST))
        {
            lookDirectionUp = false;
            return -Vector2.UnitY;
        }
        if (!lookDirectionUp)
        {
            lookDirectionUp = true;
            Player.SetVelocity(Vector2.UnitY);
        }
        return Vector2.Zero;
    }
}

/// <summary>The hero moves upward until a wall blocks the way, then a bit to the right, then upward again.</summary>
public sealed class MoveLevel1 : MoveAlgorithm
{
    private const float SidestepDistance = 5;

    private bool moveRight;
    private float rightMoveStartPosX;

    public override Vector2 CalcMovedirection(Vector2 heroPosition)
    {
        if (moveRight)
        {
            if (heroPosition.X - rightMoveStartPosX > SidestepDistance || HeroSurroundings.IsWall(Player, Vector2.UnitX, WALL_DIST))
                moveRight = false;
            return Vector2.UnitX;
        }
        if (HeroSurroundings.IsWall(Player, Vector2.UnitY, WALL_DIST))
            (moveRight, rightMoveStartPosX) = (true, heroPosition.X);
        return Vector2.UnitY;
    }
}

/// <summary>The hero follows the path of the map.</summary>
public sealed class MoveLevel2 : MoveAlgorithm
{
    public override Vector2 CalcMovedirection(Vector2 heroPosition) => HeroSurroundings.GetDirectionToNextNode(heroPosition);
}

/// <summary>The hero follows the path. If a monster hits him, he runs away from it for some seconds.</summary>
public sealed class MoveLevel3 : MoveAlgorithm
{
    private const float FleeTime = 5; // seconds

    private bool currentDamaged;
    private float damagedTime;
    private Handle<Damageable> monster;

    public override void Init(PC hero)
    {
        base.Init(hero);
        Game.HeroHit += OnHeroHit;
    }

    public override void End() => Game.HeroHit -= OnHeroHit;

    public override Vector2 CalcMovedirection(Vector2 heroPosition)
    {
        if (currentDamaged && Time.Now - damagedTime < FleeTime && monster.Get() is { IsDead: false } attacker)
            return heroPosition - attacker.Position;
        currentDamaged = false;
        return HeroSurroundings.GetDirectionToNextNode(heroPosition);
    }

    private void OnHeroHit(AttackResultData hit)
    {
        if (hit.defencer == Player)
            (currentDamaged, damagedTime, monster) = (true, Time.Now, hit.attacker);
    }
}

/// <summary>The hero runs away from the nearest monster. Without monsters, he follows the path.</summary>
public sealed class MoveCustom1 : MoveAlgorithm
{
    public override Vector2 CalcMovedirection(Vector2 heroPosition) => HeroSurroundings.GetDirectionAwayFromNearestMonster(Player) ?? HeroSurroundings.GetDirectionToNextNode(heroPosition);
}
