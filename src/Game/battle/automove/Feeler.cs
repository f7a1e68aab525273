using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Queries about the hero's surroundings, shared by the movement algorithms.</summary>
internal static class Feeler
{
    private const float Sight = 10;

    /// <summary>
    /// Returns the distance to the next wall, or <paramref name="none"/> if there is no wall within <paramref
    /// name="atMost"/>.
    /// </summary>
    public static float ToWall(PC hero, Vector2 way, float atMost, float none) =>
        PhysicsWorld.RayCast(hero.Position, way, atMost, Layer.WallLayer, out var hit) ? hit.Distance : none;

    public static bool IsWall(PC hero, Vector2 way, float distance) => ToWall(hero, way, distance, float.MaxValue) < float.MaxValue;

    public static Vector2 ToNextNode(Vector2 hero)
    {
        var map = Game.Current.CurrentMap;
        return map.GetNearestNode(hero) is { } nearest ? (map.GetNextNodeOrNull(nearest) ?? nearest).position - hero : Vector2.Zero;
    }

    /// <summary>Returns the direction away from the nearest monster (along a wall if necessary), or null without one.</summary>
    public static Vector2? AwayFromNearest(PC hero)
    {
        if (TargetSearcher.CalcNeartest(hero.Position, TargetSearcher.CalcTargets(hero.Position, Sight, Layer.MonsterLayer)) is not { } monster)
            return null;
        var away = hero.Position - monster.Position;
        if (!IsWall(hero, away, MoveAlgorithm.WALL_DIST))
            return away;
        var (right, left) = (away.Rotate(90), away.Rotate(-90));
        return ToWall(hero, right, Sight, 9999) > ToWall(hero, left, Sight, 999) ? right : left;
    }
}
