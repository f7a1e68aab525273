using System.Numerics;

namespace HVT;

/// <summary>Keeps track of the tiles that cover the view. Removes tiles that are more than one tile away from the view.</summary>
public sealed class MapTileUpdator(Action<Vector2Int> onCreate, Action<Vector2Int> onDestroy)
{
    private readonly HashSet<Vector2Int> mapTiles = [];
    private readonly List<Vector2Int> _removedTiles = [];
    private (Vector2Int, Vector2Int) _visibleRange = (new(0, 0), new(-1, -1));

    /// <summary>Whether to keep tiles that are far away from the view.</summary>
    public bool dontDestroy { get; set; }

    public void Update(Vector2Int min, Vector2Int max)
    {
        if (_visibleRange == (min, max))
            return;
        _visibleRange = (min, max);
        if (!dontDestroy)
        {
            foreach (var tile in mapTiles)
                if (tile.x < min.x - 1 || tile.x > max.x + 1 || tile.y < min.y - 1 || tile.y > max.y + 1)
                    _removedTiles.Add(tile);
            foreach (var tile in _removedTiles)
            {
                mapTiles.Remove(tile);
                onDestroy(tile);
            }
            _removedTiles.Clear();
        }
        for (var x = min.x; x <= max.x; x++)
            for (var y = min.y; y <= max.y; y++)
                if (mapTiles.Add(new(x, y)))
                    onCreate(new(x, y));
    }
}

/// <summary>Creates an endless ground by adding tiles where the camera looks.</summary>
public sealed class MapGroundGenerator
{
    private static readonly Vector2 s_shakeMargin = new(0.5f); // max. offset of the view during a camera shake, in units

    private readonly MapResourceData _data;
    private readonly SceneObject _parent;
    private readonly MapTileUpdator mapTiles;
    private readonly Dictionary<Vector2Int, GroundTile> _grounds = [];
    private readonly Stack<GroundTile> _unusedTiles = new();
    private readonly Random _random = new(1); // not GlobalRandom: that would change the battle's random numbers

    public MapGroundGenerator(MapResourceData data, SceneObject parent)
    {
        if (data.grounds.Count == 0)
            throw new InvalidDataException("The map's list \"grounds\" is empty.");
        (_data, _parent) = (data, parent);
        mapTiles = new MapTileUpdator(CreateMapGround, DestroyMapGround);
    }

    public void UpdateMapTiles(MoveCamera camera) =>
        mapTiles.Update(PosToIndex(camera.GetMin() - s_shakeMargin, _data.tileWidth), PosToIndex(camera.GetMax() + s_shakeMargin, _data.tileWidth));

    /// <summary>Returns the index of a tile. Tile (0, 0) is centered on the origin.</summary>
    public static Vector2Int PosToIndex(Vector2 position, float width)
    {
        return new(Index(position.X), Index(position.Y));

        int Index(float coordinate)
        {
            coordinate += width * 0.5f;
            return (int)((coordinate < 0 ? coordinate - width : coordinate) / width);
        }
    }

    private void CreateMapGround(Vector2Int index)
    {
        if (!_unusedTiles.TryPop(out var tile))
            tile = new SceneObject("Ground", _parent).Add(new GroundTile());
        tile.Show(_data.grounds[_random.Next(_data.grounds.Count)], _data.tileWidth);
        tile.Object.Position = new Vector2(index.x, index.y) * _data.tileWidth;
        tile.Object.SetActive(true);
        _grounds.Add(index, tile);
    }

    private void DestroyMapGround(Vector2Int index)
    {
        _grounds.Remove(index, out var tile);
        tile!.Object.SetActive(false);
        _unusedTiles.Push(tile);
    }
}

/// <summary>A square ground tile, composed of 4 x 4 sprites.</summary>
public sealed class GroundTile : Visual
{
    private const float Overlap = 0.001f; // units; avoids gaps of a pixel between the sprites

    private readonly Sprite?[] _sprites = new Sprite?[16];
    private float _width;

    public GroundTile() => SortLayer = SortLayers.Ground;

    public void Show(MapResourceData.GroundPattern pattern, float width)
    {
        _width = width;
        for (var i = 0; i < _sprites.Length; i++)
            _sprites[i] = Assets.FindSprite(pattern.sprites[pattern.rows[i / 4][i % 4] - '0']);
    }

    protected override void Draw(DrawList list)
    {
        var spriteWidth = _width / 4;
        for (var i = 0; i < _sprites.Length; i++)
            list.AddStretchedSprite(_sprites[i], new Rect(i % 4 * spriteWidth - _width / 2, _width / 2 - (i / 4 + 1) * spriteWidth, spriteWidth + Overlap, spriteWidth + Overlap), WorldMatrix, Color);
    }
}
