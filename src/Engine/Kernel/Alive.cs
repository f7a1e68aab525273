using System.Diagnostics.CodeAnalysis;

namespace Emberwatch.Engine;

public static class AliveExtensions
{
    /// <summary>Whether the reference is usable: neither null nor destroyed.</summary>
    public static bool IsAlive([NotNullWhen(true)] this SceneObject? target) => target is { IsDestroyed: false };

    /// <inheritdoc cref="IsAlive(SceneObject?)"/>
    public static bool IsAlive([NotNullWhen(true)] this Component? target) => target is { IsDestroyed: false } && target.Object is not { IsDestroyed: true };
}

/// <summary>
/// A reference that can be kept for longer than a frame, even to a component of a pooled object. <see cref="Get"/> returns
/// null once the object has been destroyed or reused.
/// </summary>
public readonly record struct Handle<T>(T? Target, int Generation) where T : Component
{
    public Handle(T? target) : this(target, target is null ? 0 : target.Object.Generation) { }

    public T? Get() => Target.IsAlive() && Target.Object.Generation == Generation ? Target : null;

    public static implicit operator Handle<T>(T? target) => new(target);
}
