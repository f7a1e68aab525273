using System.Numerics;

namespace HVT;

/// <summary>Anything that has a position on the battlefield.</summary>
public abstract class GameObjectBase : Component
{
    public Vector2 Position => Object.Position;
}
