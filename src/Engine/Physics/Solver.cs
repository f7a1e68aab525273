using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Moves bodies for one step. A crowd needs no forces: whoever overlaps is pushed apart by weight, a few rounds a step,
/// and walls have the last word.
/// </summary>
internal static class Solver
{
    private const int Rounds = 3;

    // Less than the whole overlap a round, or a tight crowd trembles.
    private const float Firmness = 0.6f;

    // Who moves further than this in a step goes in parts, so that no wall is jumped over.
    private const float LongestMove = 0.2f;

    private static readonly List<Collider> s_solids = [], s_near = [];
    private static Vector2[] s_starts = [], s_moves = [], s_shifts = [], s_shifted = new Vector2[4];
    private static float[] s_yields = [];
    private static Pair[] s_pairs = new Pair[256];
    private static Obstacle[] s_obstacles = new Obstacle[64];
    private static int s_pairCount, s_obstacleCount;

    public static readonly List<Body> Bodies = [];

    /// <summary>Two that can push each other. Between leads from the second to the first, as they stood at the start.</summary>
    private struct Pair
    {
        public int First, Second;
        public Vector2 Between;
        public float Reach;
        public Collider? FirstShape, SecondShape; // unless both are circles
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

    /// <summary>What is kept between steps to save allocations would hold on to a whole finished battle.</summary>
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
            // Of two that approach each other the faster one looks far enough for both.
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

    /// <summary>Whether the other one, which had its turn before, has found this one already.</summary>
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

    /// <summary>Of those who stand on one spot each leaves to a side of his own: a heap that leaves to one side becomes a line.</summary>
    private static Vector2 SideOf(in Pair pair)
    {
        const float golden = 2.3999632f;
        var (sin, cos) = MathF.SinCos(pair.First + pair.Second * golden);
        return new Vector2(cos, sin);
    }

    /// <summary>Takes everybody out of what gives no way, and their speed into it with that.</summary>
    private static void HoldBack()
    {
        for (var i = 0; i < s_obstacleCount; i++)
        {
            ref readonly var it = ref s_obstacles[i];
            // A corner has two sides, and a narrow place more.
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
