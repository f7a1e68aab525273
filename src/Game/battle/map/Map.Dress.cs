using System.Numerics;

namespace HVT;

/// <summary>How a map looks. Nothing here decides where one can stand.</summary>
public sealed partial class Map
{
    private MapPlan _plan = new();
    private MapResourceData _dataAsset = new();

    private void LoadResources(MapResourceData data) => _dataAsset = data;

    public void GenerateMapObjects(SceneObject camera, SceneObject hero)
    {
        GenerateWallObjects();
        GenerateEnvironments(camera, hero);
    }

    public void GenerateWallObjects() { }

    public void GenerateEnvironments(SceneObject camera, SceneObject hero) { }

    public void UpdatePosition(Vector2 hero) { }

    /// <summary>What stops bodies: one solid outline around all wall cells.</summary>
    private void CreateWallLayer()
    {
        var wall = new SceneObject("Wall", Object) { Tag = "wall", Layer = Layers.Index(Layer.Wall) };
        wall.MoveToFirst();
    }
}
