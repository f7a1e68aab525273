using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Moves the bodies by one physics step. Instead of simulating forces, it pushes overlapping bodies apart in a few
/// iterations, lighter ones further, and moves them out of walls after each iteration.
/// </summary>
internal static class Solver
{
    private const int Rounds = 3;

    // Part of an overlap that one iteration resolves. Resolving all of it at once makes dense crowds jitter.
    private const float Firmness = 0.6f;

    // Bodies that would move further in one step do so in several substeps, or they could tunnel through walls.
    private const float LongestMove = 0.2f;

    private static readonly List<Collider> s_solids = [], s_near = [];
    private static Vector2[] s_starts = [], s_moves = [], s_shifts = [], s_shifted = new Vector2[4];
    private static float[] s_yields = [];
    private static Pair[] s_pairs = new Pair[256];
    private static Obstacle[] s_obstacles = new Obstacle[64];
    private static int s_pairCount, s_obstacleCount;

    public static readonly List<Body> Bodies = [];

    /// <summary>Two bodies that can push each other. <see cref="Between"/> is their offset before the step.</summary>
    private struct Pair
    {
        public int First, Second;
        public Vector2 Between;
        public float Reach;
        public Collider? FirstShape, SecondShape; // null if both are circles
    }

    private struct Obstacle
    {
        public int Body, Other;
        public Collider Shape, Wall;
    }

    public static void Step()
    {
        if (Bodies.Count == 0)
        {
            ForgetScene();
            return;
        }
        var parts = TakeIn();
        FindNeighbours();
        for (var part = 0; part < parts; part++)
        {
            for (var i = 0; i < Bodies.Count; i++)
                s_shifts[i] += s_moves[i] / parts;
            HoldBack();
        }
        for (var round = 0; round < Rounds && s_pairCount > 0; round++)
        {
            PushApart();
            HoldBack();
        }
        for (var i = 0; i < Bodies.Count; i++)
        {
            if (s_shifts[i] != Vector2.Zero)
                Bodies[i].Object.Position = s_starts[i] + s_shifts[i];
            Bodies[i].NoteStep(s_starts[i]);
        }
    }

    /// <summary>Clears the reused buffers: their references would keep a finished battle in memory.</summary>
    private static void ForgetScene()
    {
        if (s_solids.Count == 0)
            return;
        s_solids.Clear();
        s_near.Clear();
        Array.Clear(s_pairs);
        Array.Clear(s_obstacles);
    }

    private static int TakeIn()
    {
        var count = Bodies.Count;
        if (s_starts.Length < count)
        {
            s_starts = new Vector2[count * 2];
            s_moves = new Vector2[count * 2];
            s_shifts = new Vector2[count * 2];
            s_yields = new float[count * 2];
        }
        var furthest = 0f;
        for (var i = 0; i < count; i++)
        {
            var body = Bodies[i];
            body.Index = i;
            s_starts[i] = body.Object.Position;
            s_moves[i] = body.Type == BodyType.Static ? Vector2.Zero : body.Velocity * Time.Step;
            s_shifts[i] = Vector2.Zero;
            s_yields[i] = body.Type == BodyType.Dynamic ? 1 / Math.Max(body.Mass, 1e-3f) : 0;
            furthest = Math.Max(furthest, s_moves[i].LengthSquared());
        }
        return Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(furthest) / LongestMove), 1, 16);
    }

    private static void FindNeighbours()
    {
        s_pairCount = s_obstacleCount = 0;
        s_solids.Clear();
        PhysicsWorld.Solids.CollectAll(s_solids);
        foreach (var it in s_solids)
        {
            // Search twice as far as the body moves: if two approach each other, the faster one then finds the slower one.
            var move = it.Body is { } body ? Vector2.Abs(s_moves[body.Index]) : Vector2.Zero;
            it.StepMargin = move * 2 + new Vector2(0.05f);
            it.Mark = 0;
        }
        foreach (var it in s_solids)
        {
            if (it.Body is not { Type: BodyType.Dynamic } body)
                continue;
            it.Mark = 1;
            s_near.Clear();
            PhysicsWorld.Solids.Collect(it.Min - it.StepMargin, it.Max + it.StepMargin, s_near);
            foreach (var other in s_near)
            {
                var otherBody = other.Body;
                if (otherBody == body || !PhysicsWorld.Meet(it, other))
                    continue;
                if (otherBody is not { Type: BodyType.Dynamic })
                {
                    if (other is TileCollider tiles && !tiles.IsNear(it.Min - it.StepMargin, it.Max + it.StepMargin))
                        continue;
                    Add(new Obstacle { Body = body.Index, Other = otherBody?.Index ?? -1, Shape = it, Wall = other });
                }
                else if (other.Mark == 0 || !Reaches(other, it))
                    Add(it, body.Index, other, otherBody.Index);
            }
        }
    }

    /// <summary>Whether the search around <paramref name="it"/> has already found the other collider.</summary>
    private static bool Reaches(Collider it, Collider other)
    {
        var (min, max) = (it.Min - it.StepMargin, it.Max + it.StepMargin);
        return other.Min.X <= max.X && other.Max.X >= min.X && other.Min.Y <= max.Y && other.Max.Y >= min.Y;
    }

    private static void Add(Collider it, int body, Collider other, int otherBody)
    {
        if (s_pairCount == s_pairs.Length)
            Array.Resize(ref s_pairs, s_pairCount * 2);
        ref var pair = ref s_pairs[s_pairCount++];
        (pair.First, pair.Second) = (body, otherBody);
        var round = it.Outline.Length == 1 && other.Outline.Length == 1;
        (pair.FirstShape, pair.SecondShape) = round ? (null, null) : (it, other);
        if (!round)
            return;
        pair.Between = it.Outline[0] - other.Outline[0];
        pair.Reach = it.Rounding + other.Rounding;
    }

    private static void Add(Obstacle obstacle)
    {
        if (s_obstacleCount == s_obstacles.Length)
            Array.Resize(ref s_obstacles, s_obstacleCount * 2);
        s_obstacles[s_obstacleCount++] = obstacle;
    }

    private static void PushApart()
    {
        for (var i = 0; i < s_pairCount; i++)
        {
            ref readonly var pair = ref s_pairs[i];
            var shift = s_shifts[pair.First] - s_shifts[pair.Second];
            Vector2 push;
            if (pair.FirstShape is null)
            {
                var apart = pair.Between + shift;
                var squared = apart.LengthSquared();
                if (squared >= pair.Reach * pair.Reach)
                    continue;
                var distance = MathF.Sqrt(squared);
                push = distance > Geometry.Tiny ? apart * ((pair.Reach - distance) / distance) : pair.Reach * SideOf(pair);
            }
            else
            {
                if (!pair.SecondShape!.PushesOut(Shifted(pair.FirstShape.Outline, shift), pair.FirstShape.Rounding, out var normal, out var depth))
                    continue;
                push = normal * depth;
            }
            var (first, second) = (s_yields[pair.First], s_yields[pair.Second]);
            push *= Firmness / (first + second);
            s_shifts[pair.First] += push * first;
            s_shifts[pair.Second] -= push * second;
        }
    }

    /// <summary>Push direction for bodies at the same position. Varies, so that a pile of them spreads to all sides.</summary>
    private static Vector2 SideOf(in Pair pair)
    {
        const float golden = 2.3999632f;
        var (sin, cos) = MathF.SinCos(pair.First + pair.Second * golden);
        return new Vector2(cos, sin);
    }

    /// <summary>Moves bodies out of obstacles and removes the part of their velocity that points into them.</summary>
    private static void HoldBack()
    {
        for (var i = 0; i < s_obstacleCount; i++)
        {
            ref readonly var it = ref s_obstacles[i];
            // Repeat, because in a corner the way out of one wall can lead into the next.
            for (var tries = 0; tries < 4; tries++)
            {
                var shift = s_shifts[it.Body] - (it.Other < 0 ? Vector2.Zero : s_shifts[it.Other]);
                if (!it.Wall.PushesOut(Shifted(it.Shape.Outline, shift), it.Shape.Rounding, out var normal, out var depth))
                    break;
                s_shifts[it.Body] += normal * depth;
                var body = Bodies[it.Body];
                var into = Vector2.Dot(body.Velocity, normal);
                if (into < 0)
                    body.Velocity -= normal * into;
                into = Vector2.Dot(s_moves[it.Body], normal);
                if (into < 0)
                    s_moves[it.Body] -= normal * into;
            }
        }
    }

    private static ReadOnlySpan<Vector2> Shifted(ReadOnlySpan<Vector2> outline, Vector2 shift)
    {
        if (s_shifted.Length < outline.Length)
            s_shifted = new Vector2[outline.Length];
        for (var i = 0; i < outline.Length; i++)
            s_shifted[i] = outline[i] + shift;
        return s_shifted.AsSpan(0, outline.Length);
    }
}
