using System.Numerics;

namespace HVT.AutoMove;

/// <summary>What the strategies know of the field around the hero.</summary>
internal static class Feeler
{
    private const float Sight = 10;

    /// <summary>How far it is to a wall, or the given distance when none stands so near.</summary>
    public static float ToWall(PC hero, Vector2 way, float atMost, float none) =>
        PhysicsWorld.RayCast(hero.Position, way, atMost, Layer.WallLayer, out var hit) ? hit.Distance : none;

    public static bool IsWall(PC hero, Vector2 way, float distance) => ToWall(hero, way, distance, float.MaxValue) < float.MaxValue;

    public static Vector2 ToNextNode(Vector2 hero)
    {
        var map = Game.Current.CurrentMap;
        return map.GetNearestNode(hero) is { } nearest ? (map.GetNextNodeOrNull(nearest) ?? nearest).position - hero : Vector2.Zero;
    }

    /// <summary>Away from the nearest creature, along the wall where one stands in the way. Null when nobody is near.</summary>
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
