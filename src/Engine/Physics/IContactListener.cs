namespace Emberwatch.Engine;

/// <summary>
/// A component that is notified of contacts between triggers and other colliders. Receives the contacts of its own
/// object and of children whose nearest <see cref="Body"/> is on this object. Called only during the physics step,
/// even while the component is disabled. Listeners may create, disable and destroy objects.
/// </summary>
public interface IContactListener
{
    /// <summary>Two colliders started to touch, at least one of them a trigger. Also called if they overlap from the start.</summary>
    void OnContactBegin(Collider other) { }

    /// <summary>The colliders separated, or one of them was disabled, deactivated or destroyed.</summary>
    void OnContactEnd(Collider other) { }
}
