namespace Emberwatch.Engine;

/// <summary>The cells of a <see cref="TileLayer"/> as one solid thing without inner edges.</summary>
public sealed class TileCollider : Collider;
