using System.Numerics;

namespace HVT;

/// <summary>Draws many static sprites as a single visual, but only those in view.</summary>
public sealed class StaticSpriteBatch : Visual
{
    private readonly record struct PlacedSprite(Sprite Sprite, Matrix3x2 Transform, Vector2 Center, float Radius, Color Color);

    private readonly List<PlacedSprite> _sprites = [];

    /// <summary>Adds a sprite in front of the previous ones. <see cref="SortBackToFront"/> can correct the order later.</summary>
    /// <param name="transform">Transform from sprite pixels, relative to the pivot, to the world.</param>
    public void Add(Sprite? sprite, Matrix3x2 transform, Color color)
    {
        if (sprite is null)
            return;
        var center = Vector2.Transform(sprite.Size / 2 - sprite.Pivot, transform);
        var radius = Vector2.Distance(center, Vector2.Transform(-sprite.Pivot, transform));
        _sprites.Add(new PlacedSprite(sprite, transform, center, radius, color));
    }

    public void SortBackToFront() => _sprites.Sort(static (one, other) => other.Transform.M32.CompareTo(one.Transform.M32));

    protected override void Draw(DrawList list)
    {
        if (Camera.Main is not { } camera)
            return;
        var (min, max) = (camera.Min, camera.Max);
        foreach (ref readonly var sprite in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(_sprites))
        {
            var (center, radius) = (sprite.Center, sprite.Radius);
            if (center.X + radius >= min.X && center.X - radius <= max.X && center.Y + radius >= min.Y && center.Y - radius <= max.Y)
                list.AddSprite(sprite.Sprite, sprite.Transform, sprite.Color, ColorEffects);
        }
    }
}

/// <summary>
/// Draws the walls. Wall cells next to a floor show a block, drawn over the front of the block behind it. All other
/// wall cells are filled with a pattern.
/// </summary>
public sealed class WallVisual : Visual
{
    private const float FrontHeight = 0.25f; // height of a block's front in cells; it covers part of the cell below

    private enum CellType : byte { None, Inner, Block, Variant }

    private readonly CellType[,] _cells;
    private readonly Vector2 _origin;
    private readonly Sprite? _blockSprite;
    private readonly Sprite? _innerSprite;
    private readonly Sprite?[] _variantSprites;
    private readonly Color _innerColor;

    public WallVisual(char[,] area, Vector2 origin, MapResourceData.WallTheme theme)
    {
        SortLayer = SortLayers.Wall;
        _origin = origin;
        _blockSprite = Assets.FindSprite(theme.sprite);
        _variantSprites = Array.ConvertAll(theme.variants, Assets.FindSprite);
        _innerSprite = theme.inner is { } inner ? Assets.FindSprite(inner.sprite) : null;
        _innerColor = theme.inner is { } tinted ? Color.Parse(tinted.tint) : Color.White;
        var (width, height) = (area.GetLength(0), area.GetLength(1));
        _cells = new CellType[width, height];
        for (var x = 0; x < width; x++)
            for (var y = 0; y < height; y++)
                if (area[x, y] == (char)ETileType.Wall)
                    _cells[x, y] = !IsNextToFloor(x, y) ? CellType.Inner
                        : _variantSprites.Length > 0 && theme.variantEvery > 0 && Hash(x, y) % (uint)theme.variantEvery == 0 ? CellType.Variant : CellType.Block;

        bool IsNextToFloor(int x, int y)
        {
            for (var i = Math.Max(0, x - 1); i <= Math.Min(width - 1, x + 1); i++)
                for (var j = Math.Max(0, y - 1); j <= Math.Min(height - 1, y + 1); j++)
                    if (area[i, j] is >= '1' and <= '8')
                        return true;
            return false;
        }
    }

    private static uint Hash(int x, int y) => (uint)(x * 73856093 ^ y * 19349663) * 2654435761 >> 8;

    protected override void Draw(DrawList list)
    {
        if (Camera.Main is not { } camera)
            return;
        var (min, max) = (camera.Min - _origin, camera.Max - _origin);
        var (left, right) = (Math.Max(0, (int)min.X - 1), Math.Min(_cells.GetLength(0) - 1, (int)max.X + 1));
        var (bottom, top) = (Math.Max(0, (int)min.Y - 1), Math.Min(_cells.GetLength(1) - 1, (int)max.Y + 1));
        DrawInnerCells(list, left, right, bottom, top);
        for (var y = top; y >= bottom; y--)
            for (var x = left; x <= right; x++)
                if (_cells[x, y] >= CellType.Block)
                    list.AddStretchedSprite(_cells[x, y] == CellType.Variant ? _variantSprites[Hash(y, x) % (uint)_variantSprites.Length] : _blockSprite,
                        new Rect(_origin.X + x, _origin.Y + y - FrontHeight, 1, 1 + FrontHeight), WorldMatrix, Color);
    }

    /// <summary>Draws adjacent cells of a row together, so that the pattern continues across them.</summary>
    private void DrawInnerCells(DrawList list, int left, int right, int bottom, int top)
    {
        if (_innerSprite is null)
            return;
        var size = _innerSprite.Size * SpriteRenderer.Scale;
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
            {
                var start = x;
                while (x <= right && _cells[x, y] == CellType.Inner)
                    x++;
                if (x == start)
                    continue;
                var corner = _origin + new Vector2(start, y);
                list.AddTiledSprite(_innerSprite, new Rect(corner.X, corner.Y, x - start, 1), WorldMatrix, _innerColor, spriteScale: SpriteRenderer.Scale, offset: -corner / size);
            }
    }
}
