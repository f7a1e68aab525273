namespace Emberwatch.Engine;

/// <summary>
/// A component that is notified of contacts between triggers and other colliders. Receives the contacts of its own
/// object and of children whose nearest <see cref="Body"/> is on this object. Called only during the physics step,
/// even while the component is disabled. Listeners may create, disable and destroy objects.
/// </summary>
public interface IContactListener
{
    /// <summary>
    /// Called when two colliders start to touch, or overlap when they are enabled. At least one of them is a trigger.
    /// </summary>
    void OnContactBegin(Collider other) { }

    /// <summary>Called when the colliders separate, or when one of them is disabled, deactivated or destroyed.</summary>
    void OnContactEnd(Collider other) { }
}
