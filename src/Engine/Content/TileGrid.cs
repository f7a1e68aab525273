using System.Numerics;

namespace Emberwatch.Engine;

public readonly record struct Cell(int X, int Y);

/// <summary>A grid of cells in the world. The lower left corner of cell (0, 0) is the object's position.</summary>
public sealed class TileGrid : Component
{
    public Vector2 CellSize { get; set; } = Vector2.One;

    public Cell WorldToCell(Vector2 position)
    {
        var local = (position - Object.Position) / CellSize;
        return new Cell((int)MathF.Floor(local.X), (int)MathF.Floor(local.Y));
    }

    /// <summary>Returns the lower left corner of a cell.</summary>
    public Vector2 CellToWorld(Cell cell) => Object.Position + new Vector2(cell.X, cell.Y) * CellSize;

    public Vector2 GetCellCenter(Cell cell) => CellToWorld(cell) + CellSize / 2;
}
