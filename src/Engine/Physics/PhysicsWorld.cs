namespace Emberwatch.Engine;

/// <summary>
/// Moves bodies, reports contacts and answers spatial queries. Queries use the current positions of all objects and
/// return the nearest collider first; of equally distant ones, the one activated first.
/// </summary>
public static partial class PhysicsWorld
{
    public const int AllLayers = -1;

    private static readonly SpatialIndex s_solids = new(), s_triggers = new();
    private static readonly List<Collider> s_changed = [];
    private static readonly int[] s_meets = new int[32];

    static PhysicsWorld()
    {
        Array.Fill(s_meets, AllLayers);
        Loop.On(Phase.Physics, Step);
        // Interpolate positions before OnUpdate (objects may follow a body) and after OnLateUpdate (game code may move a body).
        Loop.On(Phase.Stepped, ShowBetweenSteps);
        Loop.On(Phase.Layout, ShowBetweenSteps);
    }

    /// <summary>Sets whether colliders of two layers block each other and report contacts. By default all layers do.</summary>
    public static void SetContact(int layer, int other, bool meet)
    {
        s_meets[layer] = meet ? s_meets[layer] | 1 << other : s_meets[layer] & ~(1 << other);
        s_meets[other] = meet ? s_meets[other] | 1 << layer : s_meets[other] & ~(1 << layer);
    }

    internal static SpatialIndex Solids => s_solids;

    internal static SpatialIndex Triggers => s_triggers;

    internal static bool Meet(Collider one, Collider other) => (s_meets[one.Object.Layer] >> other.Object.Layer & 1) != 0;

    /// <summary>Bit mask of the layers that this layer collides with.</summary>
    internal static int MetBy(int layer) => s_meets[layer];

    internal static void Add(Collider it)
    {
        it.Refresh();
        it.Index = it.IsTrigger ? s_triggers : s_solids;
        it.Node = it.Index.Add(it, it.Min, it.Max);
        it.Changed = false;
    }

    internal static void Remove(Collider it)
    {
        ContactKeeper.Leave(it);
        it.Index!.Remove(it.Node);
        it.Index = null;
    }

    internal static void Add(Body body) => Solver.Bodies.Add(body);

    internal static void Remove(Body body) => Solver.Bodies.Remove(body);

    internal static void NoteChanged(Collider it) => s_changed.Add(it);

    /// <summary>Updates the spatial index with all colliders that have moved since the last call.</summary>
    internal static void CatchUp()
    {
        if (s_changed.Count == 0)
            return;
        foreach (var it in s_changed)
        {
            if (it.Index is null || !it.Changed)
                continue;
            it.Refresh();
            it.Index.Move(it.Node, it.Min, it.Max);
        }
        s_changed.Clear();
    }

    private static void ShowBetweenSteps()
    {
        var left = 1 - Loop.StepFraction;
        foreach (var body in Solver.Bodies)
            body.ShowBetweenSteps(left);
    }

    private static void Step()
    {
        CatchUp();
        Solver.Step();
        CatchUp();
        ContactKeeper.Step();
    }
}
