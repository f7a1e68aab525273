using System.Numerics;

namespace HVT;

/// <summary>Anything that has a place on the battlefield.</summary>
public abstract class GameObjectBase : Component
{
    public Vector2 Position => Object.Position;
}
