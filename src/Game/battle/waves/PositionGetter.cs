using System.Numerics;

namespace HVT;

/// <summary>A rule that determines the spawn position of each monster in a group.</summary>
public abstract class PositionGetterBase
{
    /// <summary>Whether <see cref="GetPos"/> returns random positions. The caller then tries again if a position is blocked.</summary>
    public virtual bool IsRandom => false;

    public abstract Vector2 GetPos(Vector2 center, int index, int total);

    /// <summary>Returns a random angle in degrees relative to the hero's movement: mostly ahead, rarely behind.</summary>
    public static float GetBiasedAngle()
    {
        var u = GlobalRandom.Range(0f, 1f);
        var angle = u * u * u * 180;
        return GlobalRandom.Range(-1f, 1f) >= 0 ? angle : -angle;
    }

    public static Vector2 GetRandomDirection() => Util.AngleToVector(GlobalRandom.Range(0f, 360f));

    /// <summary>Calculates a random direction, mostly ahead of the hero. Returns false if the hero isn't moving.</summary>
    protected static bool TryGetDirectionAhead(out Vector2 direction)
    {
        var movement = Game.Current.CurPlayer.Movement;
        direction = movement.IsMoving ? movement.Front.Rotate(GetBiasedAngle()) : default;
        return movement.IsMoving;
    }
}

public sealed class PositionGetter_Circle(float radius) : PositionGetterBase
{
    public override Vector2 GetPos(Vector2 center, int index, int total) => center + Util.AngleToVector(index * 360f / total) * radius;
}

public class PositionGetter_Random(float radius) : PositionGetterBase
{
    protected readonly float radius = radius;

    public override bool IsRandom => true;

    public override Vector2 GetPos(Vector2 center, int index, int total) => center + GetRandomDirection() * radius;
}

public sealed class PositionGetter_Random_biasedAngle(float radius) : PositionGetter_Random(radius)
{
    public override Vector2 GetPos(Vector2 center, int index, int total) =>
        TryGetDirectionAhead(out var ahead) ? center + ahead * radius : base.GetPos(center, index, total);
}

/// <summary>Places all monsters of a group close together, one unit apart, around a random position.</summary>
public class PositionGetter_RandomPoint(float spawnDist = 10) : PositionGetterBase
{
    protected const float _monsterRadius = 0.5f;
    private const int CACHE_HEX_POS_COUNT = 50;
    private const float _height = 0.8660254f; // height of an equilateral triangle with sides of length 1

    private static readonly Vector2[] s_hexPositions = new Vector2[CACHE_HEX_POS_COUNT];
    private static int s_cachedCount;

    protected Vector2 _firstSpawnPos;

    public override Vector2 GetPos(Vector2 center, int index, int total)
    {
        if (index == 0)
            _firstSpawnPos = center + GetRandomDirection() * spawnDist;
        return GetClusterPosition(index);
    }

    protected Vector2 GetClusterPosition(int index) => _firstSpawnPos + CalcHexPosition(index) * (2 * _monsterRadius);

    /// <summary>Returns a position on a hexagonal grid with a spacing of 1, counted in a spiral from the center.</summary>
    public static Vector2 CalcHexPosition(int index)
    {
        if (index >= CACHE_HEX_POS_COUNT)
            return CalcSpiralPosition(index);
        for (; s_cachedCount <= index; s_cachedCount++)
            s_hexPositions[s_cachedCount] = CalcSpiralPosition(s_cachedCount);
        return s_hexPositions[index];
    }

    private static Vector2 CalcSpiralPosition(int index)
    {
        if (index == 0)
            return Vector2.Zero;
        var ring = 1;
        while (3 * ring * (ring + 1) < index)
            ring++;
        var steps = index - (3 * ring * (ring - 1) + 1);
        var place = new Vector2(ring, 0);
        ReadOnlySpan<Vector2> sides = [new(-0.5f, _height), new(-1, 0), new(-0.5f, -_height), new(0.5f, -_height), new(1, 0), new(0.5f, _height)];
        foreach (var side in sides)
        {
            var sideSteps = Math.Min(steps, ring);
            place += side * sideSteps;
            steps -= sideSteps;
        }
        return place;
    }
}

public sealed class PositionGetter_RandomPoint_biasesAngle(float spawnDist) : PositionGetter_RandomPoint(spawnDist)
{
    private const float MovingSpawnDistance = 10; // distance from the hero while he moves; while he stands still, it is spawnDist

    public override bool IsRandom => true;

    public override Vector2 GetPos(Vector2 center, int index, int total)
    {
        if (index > 0)
            return GetClusterPosition(index);
        if (!TryGetDirectionAhead(out var ahead))
            return base.GetPos(center, 0, total);
        return _firstSpawnPos = center + ahead * MovingSpawnDistance;
    }
}

/// <summary>Uses a spawn position marked on the map. Only maps of normal stages have them.</summary>
public sealed class PositionGetter_PositionMarker(ESpawnPosition position) : PositionGetterBase
{
    public EMapPosition monsterSpawnPos { get; } = position switch
    {
        ESpawnPosition.pos_spawn1 => EMapPosition.Position1,
        ESpawnPosition.pos_spawn2 => EMapPosition.Position2,
        ESpawnPosition.pos_spawn3 => EMapPosition.Position3,
        _ => EMapPosition.PlayerStartPosition,
    };

    public override Vector2 GetPos(Vector2 center, int index, int total) =>
        Game.Current.GetMarkerPosition(monsterSpawnPos) ?? Wave.positionGetterFallback.GetPos(center, index, total);
}
