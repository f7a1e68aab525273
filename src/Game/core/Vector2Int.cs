namespace Bramwick.Core;

/// <summary>A pair of integers: a grid cell, or a range from x to y.</summary>
public readonly record struct Vector2Int(int x, int y);
