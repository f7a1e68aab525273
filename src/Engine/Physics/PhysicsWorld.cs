namespace Emberwatch.Engine;

/// <summary>
/// Moves bodies, reports contacts and answers spatial queries. Queries use the current positions of all objects and
/// return the nearest collider first; of equally distant ones, the one activated first.
/// </summary>
public static partial class PhysicsWorld
{
    public const int AllLayers = -1;

    private static readonly SpatialIndex s_solids = new(), s_triggers = new();
    private static readonly List<Collider> s_movedColliders = [];
    private static readonly int[] s_collisionMasks = new int[32];

    static PhysicsWorld()
    {
        Array.Fill(s_collisionMasks, AllLayers);
        GameLoop.AddCallback(FramePhase.Physics, Step);
        // Interpolate before OnUpdate, because objects may follow a body, and again after OnLateUpdate: game code may move a body.
        GameLoop.AddCallback(FramePhase.AfterPhysics, InterpolateBodies);
        GameLoop.AddCallback(FramePhase.Layout, InterpolateBodies);
    }

    /// <summary>Sets whether colliders on two layers block each other and report contacts. By default, all layers do.</summary>
    public static void SetLayerCollision(int layer, int other, bool canCollide)
    {
        s_collisionMasks[layer] = canCollide ? s_collisionMasks[layer] | 1 << other : s_collisionMasks[layer] & ~(1 << other);
        s_collisionMasks[other] = canCollide ? s_collisionMasks[other] | 1 << layer : s_collisionMasks[other] & ~(1 << layer);
    }

    internal static SpatialIndex Solids => s_solids;

    internal static SpatialIndex Triggers => s_triggers;

    internal static bool CanCollide(Collider one, Collider other) => (s_collisionMasks[one.Object.Layer] >> other.Object.Layer & 1) != 0;

    /// <summary>Bit mask of the layers that this layer collides with.</summary>
    internal static int GetCollisionMask(int layer) => s_collisionMasks[layer];

    internal static void Add(Collider collider)
    {
        collider.Refresh();
        collider.Index = collider.IsTrigger ? s_triggers : s_solids;
        collider.Node = collider.Index.Add(collider, collider.Min, collider.Max);
        collider.IsDirty = false;
    }

    internal static void Remove(Collider collider)
    {
        ContactManager.EndContacts(collider);
        collider.Index!.Remove(collider.Node);
        collider.Index = null;
    }

    internal static void Add(Body body) => PhysicsSolver.Bodies.Add(body);

    internal static void Remove(Body body) => PhysicsSolver.Bodies.Remove(body);

    internal static void QueueSync(Collider collider) => s_movedColliders.Add(collider);

    /// <summary>Updates the spatial index with all colliders that have moved since the last call.</summary>
    internal static void SyncTransforms()
    {
        if (s_movedColliders.Count == 0)
            return;
        foreach (var collider in s_movedColliders)
        {
            if (collider.Index is null || !collider.IsDirty)
                continue;
            collider.Refresh();
            collider.Index.Move(collider.Node, collider.Min, collider.Max);
        }
        s_movedColliders.Clear();
    }

    private static void InterpolateBodies()
    {
        var remainingFraction = 1 - GameLoop.StepFraction;
        foreach (var body in PhysicsSolver.Bodies)
            body.InterpolatePosition(remainingFraction);
    }

    private static void Step()
    {
        SyncTransforms();
        PhysicsSolver.Step();
        SyncTransforms();
        ContactManager.Step();
    }
}
