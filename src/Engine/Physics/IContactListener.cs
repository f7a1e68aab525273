namespace Emberwatch.Engine;

/// <summary>
/// A component that hears of contacts between triggers and other colliders: those of its own object, and those of
/// children whose nearest <see cref="Body"/> sits on this object. Called only in the physics step, also while the
/// component is disabled. It may destroy, disable and make whatever it likes.
/// </summary>
public interface IContactListener
{
    /// <summary>Two colliders touch, at least one of them a trigger. Comes as well for what was inside already.</summary>
    void ContactBegin(Collider other) { }

    /// <summary>They parted, or one of them was switched off, deactivated or destroyed.</summary>
    void ContactEnd(Collider other) { }
}
