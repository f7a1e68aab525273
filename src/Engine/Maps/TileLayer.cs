namespace Emberwatch.Engine;

/// <summary>A tile that looks at its neighbours to choose its drawing.</summary>
public sealed class RuleTile
{
    /// <summary>Shown where a tile stands alone, and taken by others that should match the wall.</summary>
    public required string DefaultSprite { get; init; }
}

/// <summary>
/// Tiles on the <see cref="TileGrid"/> of its object or the nearest one above. A <see cref="TileCollider"/> beside it
/// makes them solid.
/// </summary>
public sealed class TileLayer : Component
{
    /// <summary>Puts one tile on many cells; neighbours are looked at once, at the end.</summary>
    public void SetTiles(IEnumerable<Cell> cells, RuleTile? tile) => throw new NotImplementedException();
}
