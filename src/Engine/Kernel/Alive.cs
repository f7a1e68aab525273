using System.Diagnostics.CodeAnalysis;

namespace Emberwatch.Engine;

public static class AliveExtensions
{
    /// <summary>Whether the reference is usable: neither null nor destroyed.</summary>
    public static bool Alive([NotNullWhen(true)] this SceneObject? it) => it is { IsDestroyed: false };

    /// <inheritdoc cref="Alive(SceneObject?)"/>
    public static bool Alive([NotNullWhen(true)] this Component? it) => it is { IsDestroyed: false } && it.Object is not { IsDestroyed: true };
}

/// <summary>
/// A reference to a component of a pooled object that can be kept for longer than a frame. <see cref="Get"/> returns null
/// once the object has been destroyed or reused.
/// </summary>
public readonly record struct Handle<T>(T? Target, int Use) where T : Component
{
    public Handle(T? target) : this(target, target is null ? 0 : target.Object.UseNumber) { }

    public T? Get() => Target.Alive() && Target.Object.UseNumber == Use ? Target : null;

    public static implicit operator Handle<T>(T? target) => new(target);
}
