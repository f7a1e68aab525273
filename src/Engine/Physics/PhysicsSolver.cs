using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Moves the bodies by one physics step. Instead of simulating forces, it pushes overlapping bodies apart in a few
/// iterations, lighter ones further, and moves them out of walls after each iteration.
/// </summary>
internal static class PhysicsSolver
{
    private const int IterationCount = 3;

    // Fraction of an overlap that one iteration resolves. Resolving all of it at once makes dense crowds jitter.
    private const float CorrectionFactor = 0.6f;

    // Bodies that move further than this in one physics step are moved in several substeps, or they could tunnel through walls.
    private const float MaxSubstepDistance = 0.2f;

    private static readonly List<Collider> s_solids = [], s_nearbyColliders = [];
    private static Vector2[] s_startPositions = [], s_plannedMoves = [], s_displacements = [], s_shiftedOutline = new Vector2[4];
    private static float[] s_inverseMasses = [];
    private static Pair[] s_pairs = new Pair[256];
    private static Obstacle[] s_obstacles = new Obstacle[64];
    private static int s_pairCount, s_obstacleCount;

    public static readonly List<Body> Bodies = [];

    /// <summary>Two bodies that can push each other.</summary>
    private struct Pair
    {
        public int First, Second; // indices in the list Bodies
        public Vector2 Offset; // from the second circle's center to the first's, before the step; unused unless both bodies are circles
        public float RadiusSum;
        public Collider? FirstCollider, SecondCollider; // null for two circles, which only need Offset and RadiusSum
    }

    private struct Obstacle
    {
        public int Body, OtherBody; // indices in the list Bodies; OtherBody is -1 if the wall has no body
        public Collider BodyCollider, Wall;
    }

    public static void Step()
    {
        if (Bodies.Count == 0)
        {
            ReleaseReferences();
            return;
        }
        var substeps = PrepareSubsteps();
        FindNeighbors();
        for (var substep = 0; substep < substeps; substep++)
        {
            for (var i = 0; i < Bodies.Count; i++)
                s_displacements[i] += s_plannedMoves[i] / substeps;
            ResolveObstacleCollisions();
        }
        for (var iteration = 0; iteration < IterationCount && s_pairCount > 0; iteration++)
        {
            SeparateBodies();
            ResolveObstacleCollisions();
        }
        for (var i = 0; i < Bodies.Count; i++)
        {
            if (s_displacements[i] != Vector2.Zero)
                Bodies[i].Object.Position = s_startPositions[i] + s_displacements[i];
            Bodies[i].RecordStep(s_startPositions[i]);
        }
    }

    /// <summary>
    /// Clears the buffers that are reused in each step. Otherwise, they would keep the colliders of a finished battle in memory.
    /// </summary>
    private static void ReleaseReferences()
    {
        if (s_solids.Count == 0)
            return;
        s_solids.Clear();
        s_nearbyColliders.Clear();
        Array.Clear(s_pairs);
        Array.Clear(s_obstacles);
    }

    private static int PrepareSubsteps()
    {
        var count = Bodies.Count;
        if (s_startPositions.Length < count)
        {
            s_startPositions = new Vector2[count * 2];
            s_plannedMoves = new Vector2[count * 2];
            s_displacements = new Vector2[count * 2];
            s_inverseMasses = new float[count * 2];
        }
        var maxSquaredMove = 0f;
        for (var i = 0; i < count; i++)
        {
            var body = Bodies[i];
            body.Index = i;
            s_startPositions[i] = body.Object.Position;
            s_plannedMoves[i] = body.Type == BodyType.Static ? Vector2.Zero : body.Velocity * Time.PhysicsStep;
            s_displacements[i] = Vector2.Zero;
            s_inverseMasses[i] = body.Type == BodyType.Dynamic ? 1 / Math.Max(body.Mass, 1e-3f) : 0;
            maxSquaredMove = Math.Max(maxSquaredMove, s_plannedMoves[i].LengthSquared());
        }
        return Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(maxSquaredMove) / MaxSubstepDistance), 1, 16);
    }

    private static void FindNeighbors()
    {
        s_pairCount = s_obstacleCount = 0;
        s_solids.Clear();
        PhysicsWorld.Solids.GetAll(s_solids);
        foreach (var collider in s_solids)
        {
            // Search twice as far as the body moves: of two bodies that approach each other, at least the faster finds the other.
            var move = collider.Body is { } body ? Vector2.Abs(s_plannedMoves[body.Index]) : Vector2.Zero;
            collider.SearchMargin = move * 2 + new Vector2(0.05f);
            collider.VisitMark = 0;
        }
        foreach (var collider in s_solids)
        {
            if (collider.Body is not { Type: BodyType.Dynamic } body)
                continue;
            collider.VisitMark = 1;
            s_nearbyColliders.Clear();
            PhysicsWorld.Solids.Query(collider.Min - collider.SearchMargin, collider.Max + collider.SearchMargin, s_nearbyColliders);
            foreach (var other in s_nearbyColliders)
            {
                var otherBody = other.Body;
                if (otherBody == body || !PhysicsWorld.CanCollide(collider, other))
                    continue;
                if (otherBody is not { Type: BodyType.Dynamic })
                {
                    if (other is TileCollider tiles && !tiles.OverlapsSolidCell(collider.Min - collider.SearchMargin, collider.Max + collider.SearchMargin))
                        continue;
                    Add(new Obstacle { Body = body.Index, OtherBody = otherBody?.Index ?? -1, BodyCollider = collider, Wall = other });
                }
                else if (other.VisitMark == 0 || !IsInSearchArea(other, collider))
                    Add(collider, body.Index, other, otherBody.Index);
            }
        }
    }

    /// <summary>Whether the search around <paramref name="searcher"/> has already found the other collider.</summary>
    private static bool IsInSearchArea(Collider searcher, Collider other)
    {
        var (min, max) = (searcher.Min - searcher.SearchMargin, searcher.Max + searcher.SearchMargin);
        return other.Min.X <= max.X && other.Max.X >= min.X && other.Min.Y <= max.Y && other.Max.Y >= min.Y;
    }

    private static void Add(Collider collider, int body, Collider other, int otherBody)
    {
        if (s_pairCount == s_pairs.Length)
            Array.Resize(ref s_pairs, s_pairCount * 2);
        ref var pair = ref s_pairs[s_pairCount++];
        (pair.First, pair.Second) = (body, otherBody);
        var areCircles = collider.Outline.Length == 1 && other.Outline.Length == 1;
        (pair.FirstCollider, pair.SecondCollider) = areCircles ? (null, null) : (collider, other);
        if (!areCircles)
            return;
        pair.Offset = collider.Outline[0] - other.Outline[0];
        pair.RadiusSum = collider.CornerRadius + other.CornerRadius;
    }

    private static void Add(Obstacle obstacle)
    {
        if (s_obstacleCount == s_obstacles.Length)
            Array.Resize(ref s_obstacles, s_obstacleCount * 2);
        s_obstacles[s_obstacleCount++] = obstacle;
    }

    private static void SeparateBodies()
    {
        for (var i = 0; i < s_pairCount; i++)
        {
            ref readonly var pair = ref s_pairs[i];
            var shift = s_displacements[pair.First] - s_displacements[pair.Second];
            Vector2 push;
            if (pair.FirstCollider is null)
            {
                var offset = pair.Offset + shift;
                var squared = offset.LengthSquared();
                if (squared >= pair.RadiusSum * pair.RadiusSum)
                    continue;
                var distance = MathF.Sqrt(squared);
                push = distance > Geometry.Epsilon ? offset * ((pair.RadiusSum - distance) / distance) : pair.RadiusSum * GetFallbackDirection(pair);
            }
            else
            {
                if (!pair.SecondCollider!.TryGetPenetration(Shift(pair.FirstCollider.Outline, shift), pair.FirstCollider.CornerRadius, out var normal, out var depth))
                    continue;
                push = normal * depth;
            }
            var (first, second) = (s_inverseMasses[pair.First], s_inverseMasses[pair.Second]);
            push *= CorrectionFactor / (first + second);
            s_displacements[pair.First] += push * first;
            s_displacements[pair.Second] -= push * second;
        }
    }

    /// <summary>Push direction for bodies at the same position. Varies, so that a pile of them spreads to all sides.</summary>
    private static Vector2 GetFallbackDirection(in Pair pair)
    {
        const float goldenAngle = 2.3999632f;
        var (sin, cos) = MathF.SinCos(pair.First + pair.Second * goldenAngle);
        return new Vector2(cos, sin);
    }

    /// <summary>Moves bodies out of obstacles and removes the part of their velocity that points into them.</summary>
    private static void ResolveObstacleCollisions()
    {
        for (var i = 0; i < s_obstacleCount; i++)
        {
            ref readonly var obstacle = ref s_obstacles[i];
            // Repeat, because in a corner, moving out of one wall can lead into the other.
            for (var tries = 0; tries < 4; tries++)
            {
                var shift = s_displacements[obstacle.Body] - (obstacle.OtherBody < 0 ? Vector2.Zero : s_displacements[obstacle.OtherBody]);
                if (!obstacle.Wall.TryGetPenetration(Shift(obstacle.BodyCollider.Outline, shift), obstacle.BodyCollider.CornerRadius, out var normal, out var depth))
                    break;
                s_displacements[obstacle.Body] += normal * depth;
                var body = Bodies[obstacle.Body];
                var inwardSpeed = Vector2.Dot(body.Velocity, normal);
                if (inwardSpeed < 0)
                    body.Velocity -= normal * inwardSpeed;
                inwardSpeed = Vector2.Dot(s_plannedMoves[obstacle.Body], normal);
                if (inwardSpeed < 0)
                    s_plannedMoves[obstacle.Body] -= normal * inwardSpeed;
            }
        }
    }

    private static ReadOnlySpan<Vector2> Shift(ReadOnlySpan<Vector2> outline, Vector2 shift)
    {
        if (s_shiftedOutline.Length < outline.Length)
            s_shiftedOutline = new Vector2[outline.Length];
        for (var i = 0; i < outline.Length; i++)
            s_shiftedOutline[i] = outline[i] + shift;
        return s_shiftedOutline.AsSpan(0, outline.Length);
    }
}
