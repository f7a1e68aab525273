using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Queries about the hero's surroundings, shared by the movement algorithms.</summary>
internal static class HeroSurroundings
{
    private const float SightRange = 10;

    /// <summary>
    /// Returns the distance to the next wall, or <paramref name="defaultDistance"/> if there is no wall within <paramref
    /// name="maxDistance"/>.
    /// </summary>
    public static float GetDistanceToWall(PC hero, Vector2 direction, float maxDistance, float defaultDistance) =>
        PhysicsWorld.RayCast(hero.Position, direction, maxDistance, Layer.WallLayer, out var hit) ? hit.Distance : defaultDistance;

    public static bool IsWall(PC hero, Vector2 direction, float distance) => GetDistanceToWall(hero, direction, distance, float.MaxValue) < float.MaxValue;

    public static Vector2 GetDirectionToNextNode(Vector2 heroPosition)
    {
        var map = Game.Current.CurrentMap;
        return map.GetNearestNode(heroPosition) is { } nearest ? (map.GetNextNodeOrNull(nearest) ?? nearest).position - heroPosition : Vector2.Zero;
    }

    /// <summary>Returns the direction away from the nearest monster, along a wall if necessary. Null if there is no monster.</summary>
    public static Vector2? GetDirectionAwayFromNearestMonster(PC hero)
    {
        if (TargetSearcher.CalcNeartest(hero.Position, TargetSearcher.CalcTargets(hero.Position, SightRange, Layer.MonsterLayer)) is not { } monster)
            return null;
        var away = hero.Position - monster.Position;
        if (!IsWall(hero, away, MoveAlgorithm.WALL_DIST))
            return away;
        var (right, left) = (away.Rotate(90), away.Rotate(-90));
        // If there is no wall on either side, 9999 > 999 makes the hero turn right.
        return GetDistanceToWall(hero, right, SightRange, 9999) > GetDistanceToWall(hero, left, SightRange, 999) ? right : left;
    }
}
