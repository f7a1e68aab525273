using System.Diagnostics.CodeAnalysis;

namespace Emberwatch.Engine;

public static class AliveExtensions
{
    /// <summary>The one test whether a reference still leads to something: not null and not destroyed.</summary>
    public static bool Alive([NotNullWhen(true)] this SceneObject? it) => it is { IsDestroyed: false };

    /// <inheritdoc cref="Alive(SceneObject?)"/>
    public static bool Alive([NotNullWhen(true)] this Component? it) => it is { IsDestroyed: false } && it.Object is not { IsDestroyed: true };
}

/// <summary>
/// A reference that knows which use of a pooled object it meant. Once the object was destroyed,
/// put back or handed to someone else, <see cref="Get"/> answers null.
/// </summary>
public readonly record struct Handle<T>(T? Target, int Use) where T : Component
{
    public Handle(T? target) : this(target, target is null ? 0 : target.Object.UseNumber) { }

    public T? Get() => Target.Alive() && Target.Object.UseNumber == Use ? Target : null;

    public static implicit operator Handle<T>(T? target) => new(target);
}
