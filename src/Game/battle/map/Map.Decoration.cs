using System.Numerics;

namespace HVT;

/// <summary>Colliders, ground and decoration of a map.</summary>
public sealed partial class Map
{
    private MapLayout _layout = new();
    private MapResourceData _dataAsset = new();
    private MapGroundGenerator? _groundGenerator;

    private Vector2 LowerLeftCorner => _grid.CellToWorld(GridOffset);

    private void LoadResources(MapResourceData data) => _dataAsset = data;

    /// <summary>Creates a single collider for all wall cells.</summary>
    private void CreateWallCollider()
    {
        var wall = new SceneObject("Wall", Object) { Tag = "wall", Layer = Layers.GetIndex(Layer.Wall) };
        wall.SetAsFirstSibling();
        var (width, height) = (MaxX - MinX + 1, MaxY - MinY + 1);
        var solid = new bool[width * height];
        for (var x = 0; x < width; x++)
            for (var y = 0; y < height; y++)
                solid[y * width + x] = _area[x, y] == (char)ETileType.Wall;
        wall.Add(new TileCollider()).SetCells(GridOffset, width, height, solid, _grid.CellSize);
    }

    public void GenerateMapObjects(SceneObject camera, SceneObject hero)
    {
        GenerateWallObjects();
        GenerateEnvironments(camera, hero);
    }

    public void GenerateWallObjects()
    {
        var decorations = Object.GetOrCreateEmptyChildByName("Wall Objects").Add(new StaticSpriteBatch { SortLayer = SortLayers.Wall, Order = 1 });
        foreach (var decoration in new MapWallGenerator(_area, _dataAsset).GenerateWallObjects())
        {
            var wallObject = _dataAsset.wallObjects[decoration.ObjectIndex];
            var sprite = Assets.FindSprite(wallObject.sprite);
            var size = MapLayout.Point(wallObject.size) * decoration.Scale;
            decorations.Add(sprite, GetFootAnchoredTransform(sprite, LowerLeftCorner + (new Vector2(decoration.Cell.X, decoration.Cell.Y) + decoration.Position) * _grid.CellSize, size, decoration.Flip), Color.White);
        }
        decorations.SortBackToFront();

        if (_dataAsset.wallGroundTile is { } walls)
            Object.FindChild("Wall")!.Add(new WallVisual(_area, LowerLeftCorner, walls));
        _groundGenerator = new MapGroundGenerator(_dataAsset, Object.GetOrCreateEmptyChildByName("Ground"));
        _groundGenerator.UpdateMapTiles(IngameManager.Instance.Cam);
        foreach (var gate in _walls)
            gate.AddGateModel(_grid.CellSize.X);
        PlaceFlatDecorations();
        PlaceProps();
    }

    public void UpdatePosition(Vector2 heroPosition) => _groundGenerator?.UpdateMapTiles(IngameManager.Instance.Cam);

    private void PlaceFlatDecorations()
    {
        var decorations = new SceneObject("Patches", Object).Add(new StaticSpriteBatch { SortLayer = SortLayers.Flat });
        foreach (var decoration in _layout.patches)
        {
            if (Assets.FindSprite(decoration.sprite) is not { } sprite)
                continue;
            var size = MapLayout.Point(decoration.size);
            var scale = size / sprite.Size * new Vector2(decoration.flip ? -1 : 1, 1);
            var transform = Matrix3x2.CreateTranslation(sprite.Pivot - sprite.Size / 2) * Matrix3x2.CreateScale(scale) * Matrix3x2.CreateRotation(decoration.angle * (MathF.PI / 180));
            for (var x = 0; x < decoration.repeat[0]; x++)
                for (var y = 0; y < decoration.repeat[1]; y++)
                    decorations.Add(sprite, transform * Matrix3x2.CreateTranslation(MapLayout.Point(decoration.position) + size * new Vector2(x, y)), Color.Parse(decoration.tint));
        }
    }

    private void PlaceProps()
    {
        var parent = new SceneObject("Props", Object);
        foreach (var prop in _layout.props)
        {
            var propObject = new SceneObject(prop.sprite, parent) { Position = MapLayout.Point(prop.position) };
            var sprite = Assets.FindSprite(prop.sprite);
            var visual = propObject.Add(new UprightSprite { Color = Color.Parse(prop.tint) });
            visual.Show(sprite, GetFootAnchoredTransform(sprite, Vector2.Zero, (sprite?.Size ?? Vector2.One) * SpriteRenderer.Scale * prop.scale, prop.flip));
            if (!prop.solid)
                continue;
            (propObject.Tag, propObject.Layer) = ("wall", Layers.GetIndex(Layer.Wall));
            propObject.Add(new CircleCollider { Radius = prop.radius });
        }
    }

    /// <summary>
    /// Returns a transform that places a sprite with its foot at a position. The foot is the sprite's anchor "foot" or, if
    /// there is none, the center of the lower edge.
    /// </summary>
    private static Matrix3x2 GetFootAnchoredTransform(Sprite? sprite, Vector2 foot, Vector2 size, bool flip)
    {
        if (sprite is null)
            return Matrix3x2.Identity;
        var anchor = sprite.Anchors.TryGetValue("foot", out var named) ? named : new Vector2(sprite.Size.X / 2, 0);
        return Matrix3x2.CreateTranslation(sprite.Pivot - anchor) * Matrix3x2.CreateScale(size / sprite.Size * new Vector2(flip ? -1 : 1, 1)) * Matrix3x2.CreateTranslation(foot);
    }

    public void GenerateEnvironments(SceneObject camera, SceneObject hero)
    {
        Decorate(Object, "Environments", _dataAsset.environment, SortLayers.Flat);
        Decorate(camera, "Environments_cam", _dataAsset.environment_cam, SortLayers.Top);
        Decorate(hero, "Environments_character", _dataAsset.environment_character, SortLayers.Area);

        static void Decorate(SceneObject owner, string name, List<MapResourceData.Decoration> decorations, SortLayer layer)
        {
            var parent = owner.GetOrCreateEmptyChildByName(name);
            parent.LocalPosition = Vector2.Zero;
            foreach (var decoration in decorations)
                if (decoration.particles is { } particles)
                    new SceneObject(particles.sprite, parent).Add(new DriftingParticles(particles));
                else if (decoration.fill)
                    new SceneObject(decoration.sprite, parent).Add(new FullScreenSprite(Assets.FindSprite(decoration.sprite)) { SortLayer = layer, Color = Color.Parse(decoration.tint) });
                else
                    new SceneObject(decoration.sprite, parent).Add(new SpriteRenderer
                    {
                        SortLayer = layer,
                        Sprite = Assets.FindSprite(decoration.sprite),
                        Color = Color.Parse(decoration.tint),
                        Mode = SpriteMode.Stretched,
                        Size = MapLayout.Point(decoration.size),
                    });
        }
    }
}

/// <summary>An upright object with a shadow, hidden by objects in front of it.</summary>
public sealed class UprightSprite : Visual
{
    private static Sprite? s_shadow;
    private Sprite? _sprite;
    private Matrix3x2 _transform;
    private Matrix3x2 _shadowTransform;

    public UprightSprite() => SortByY = true;

    public void Show(Sprite? sprite, in Matrix3x2 transform)
    {
        (_sprite, _transform) = (sprite, transform);
        s_shadow ??= Assets.FindSprite("UI.shadow");
        if (sprite is null || s_shadow is null)
            return;
        var size = sprite.Size.X * MathF.Abs(transform.M11) * 0.8f / s_shadow.Size.X;
        _shadowTransform = Matrix3x2.CreateScale(size);
    }

    protected override void Draw(DrawList list)
    {
        list.AddSprite(s_shadow, _shadowTransform * WorldMatrix, Color.White);
        list.AddSprite(_sprite, _transform * WorldMatrix, Color, ColorEffects);
    }
}
