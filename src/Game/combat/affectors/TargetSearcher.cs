using System.Numerics;

namespace HVT;

/// <summary>Selects the target of a hero's skill. The static methods find all targets in an area, for any attacker.</summary>
public abstract class TargetSearcher : Component
{
    private const int MaxTargets = 50;

    // Shared result buffers, valid until the next query. A monster's death can cause another query at any time.
    private static readonly List<Damageable> _cachedMosnters = [];
    private static readonly List<Collider> _cachedColl = new(MaxTargets);
    private static readonly Stack<List<Damageable>> s_pooledLists = new();

    public Damageable? CurrentTargetOrNull { get; protected set; }

    public abstract void Search();

    /// <summary>Finds targets in a circle, nearest first. Copy the list with <see cref="RentCopy"/> before damaging them.</summary>
    public static List<Damageable> CalcTargets(Vector2 point, float radius, int layerMask)
    {
        PhysicsWorld.OverlapCircle(point, radius, layerMask, _cachedColl, MaxTargets);
        return CollectDamageables();
    }

    /// <summary>Finds targets that overlap a collider. Copy the list with <see cref="RentCopy"/> before damaging them.</summary>
    public static List<Damageable> CalcTargets(Collider collider, int layerMask)
    {
        PhysicsWorld.Overlap(collider, layerMask, _cachedColl, MaxTargets);
        return CollectDamageables();
    }

    private static List<Damageable> CollectDamageables()
    {
        _cachedMosnters.Clear();
        for (var i = 0; i < _cachedColl.Count; i++)
            if (GetDamageable(_cachedColl[i]) is { } target)
                _cachedMosnters.Add(target);
        return _cachedMosnters;
    }

    /// <summary>Returns the target that a collider belongs to. Null for walls, projectiles and damage areas.</summary>
    public static Damageable? GetDamageable(Collider collider) => collider.Object is { Tag: "damageable" } sceneObject ? sceneObject.Get<Damageable>() : null;

    /// <summary>Copies a query result into a pooled list. Return the list with <see cref="ReturnCopy"/> after use.</summary>
    public static List<Damageable> RentCopy(List<Damageable> result)
    {
        var copy = s_pooledLists.TryPop(out var pooledList) ? pooledList : [];
        copy.AddRange(result);
        return copy;
    }

    public static void ReturnCopy(List<Damageable> copy)
    {
        copy.Clear();
        s_pooledLists.Push(copy);
    }

    public static Damageable? CalcNeartest(Vector2 point, List<Damageable> targets)
    {
        Damageable? nearest = null;
        var minDistance = float.MaxValue;
        for (var i = 0; i < targets.Count; i++)
            if (Vector2.DistanceSquared(targets[i].Position, point) is var distance && distance < minDistance)
                (nearest, minDistance) = (targets[i], distance);
        return nearest;
    }

    /// <summary>Whether a target's body overlaps a cone. Always true if the body covers the tip of the cone.</summary>
    /// <param name="angle">Full opening angle in degrees.</param>
    public static bool IsInAngle(Vector2 center, Vector2 front, float angle, Damageable target)
    {
        var radius = target is CharacterBase character ? character.Radius : 0;
        var to = target.Position - center;
        var distance = to.Length();
        if (distance <= radius)
            return true;
        return Util.AngleBetween(front, to) - MathF.Asin(radius / distance) * Util.RadToDeg <= angle * 0.5f;
    }

    /// <summary>Removes the targets outside a cone from a query result.</summary>
    public static void RemoveOutsideCone(List<Damageable> targets, Vector2 center, Vector2 front, float angle)
    {
        for (var i = targets.Count - 1; i >= 0; i--)
            if (!IsInAngle(center, front, angle, targets[i]))
                targets.RemoveAt(i);
    }
}

public sealed class TargetSearcher_NearestMonster : TargetSearcher
{
    public float Radius = 8;

    public override void Search() => CurrentTargetOrNull = CalcNeartest(Object.Position, CalcTargets(Object.Position, Radius, Layer.MonsterLayer));
}

public sealed class TargetSearcher_RandomMonster : TargetSearcher
{
    public int Radius = 8;

    public override void Search()
    {
        var targets = CalcTargets(Object.Position, Radius, Layer.MonsterLayer);
        CurrentTargetOrNull = targets.Count > 0 ? targets.SelectRandom() : null;
    }
}

public sealed class TargetSearcher_Angle : TargetSearcher
{
    public float angle = 90; // degrees, full opening angle
    public float radius = 8;
    public Vector2 front = Vector2.UnitX;

    public void SetFront(Vector2 direction) => front = direction;

    public override void Search()
    {
        var targets = CalcTargets(Object.Position, radius, Layer.MonsterLayer);
        RemoveOutsideCone(targets, Object.Position, front, angle);
        CurrentTargetOrNull = CalcNeartest(Object.Position, targets);
    }
}

/// <summary>Currently unused.</summary>
public sealed class TargetSearcher_None : TargetSearcher
{
    public override void Search() => CurrentTargetOrNull = null;
}
