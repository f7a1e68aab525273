namespace Bramwick.Core;

/// <summary>A pair of whole numbers: a cell, or a range from x to y.</summary>
public readonly record struct Vector2Int(int x, int y);
