using System.Numerics;
using Newtonsoft.Json;

namespace HVT;

public sealed partial class Map
{
    /// <summary>Creates a map from its files. Throws if one of them is missing or invalid.</summary>
    public static Map LoadMap(MapInfo info)
    {
        var path = $"{info.resource_path2}/{info.MapName}";
        var layout = ReadJson<MapLayout>(path + "_tilemap");
        var root = new SceneObject(info.MapName) { Position = MapLayout.Point(layout.grid.origin) };
        var grid = root.Add<TileGrid>();
        grid.CellSize = MapLayout.Point(layout.grid.cellSize);
        CreateLayoutObjects(layout, grid);

        var map = root.Add<Map>();
        map._layout = layout;
        map.LoadArea(ReadText(path + "_area"), path);
        map.CreateWallCollider();
        map.LoadNodes(ReadText(path + "_node"));
        map.LoadResources(ReadJson<MapResourceData>(info.resource_path));
        return map;
    }

    protected override void OnCreate()
    {
        _grid = Object.Get<TileGrid>()!;
        Object.CollectInChildren(_markers, includeInactive: true);
        Object.CollectInChildren(_monsterSpawnMarkers, includeInactive: true);
        Object.CollectInChildren(_walls, includeInactive: true);
    }

    private static void CreateLayoutObjects(MapLayout layout, TileGrid grid)
    {
        foreach (var marker in layout.markers)
            CreateObject(marker.kind.ToString(), MapLayout.Point(marker.position)).Add(new PositionMarker { _position = marker.kind });
        foreach (var marker in layout.spawnMarkers)
            CreateObject(marker.kind.ToString(), MapLayout.Point(marker.position)).Add(new PositionMarker_MonsterSpawn { _position = marker.kind });
        foreach (var gate in layout.gates)
        {
            var gateObject = CreateObject(gate.type.ToString(), grid.GetCellCenter(new Cell(gate.cell[0], gate.cell[1])));
            gateObject.Tag = "wall";
            gateObject.Layer = Layers.GetIndex(Layer.Wall);
            gateObject.Add(new BoxCollider { Size = new Vector2(gate.size[0], gate.size[1]) * grid.CellSize });
            gateObject.Add(new BossRoomWall { _wallType = gate.type, Width = gate.size[0] });
        }
        foreach (var spawner in layout.spawners)
            CreateObject("Spawner", MapLayout.Point(spawner.position)).Add(new MonsterSpawner { key = spawner.key, level = spawner.level, directionAngle = spawner.directionAngle });

        SceneObject CreateObject(string name, Vector2 position) => new(name, grid.Object) { Position = position };
    }

    /// <summary>
    /// Reads the type of each cell. The first four lines contain the map's bounds, the others the rows from top to
    /// bottom.
    /// </summary>
    internal void LoadArea(string text, string path)
    {
        var lines = text.Split(['\n', '\r'], StringSplitOptions.RemoveEmptyEntries);
        (MinX, MaxX, MinY, MaxY) = (Bound(0), Bound(1), Bound(2), Bound(3));
        var (width, height) = (MaxX - MinX + 1, MaxY - MinY + 1);
        if (lines.Length < 4 + height)
            throw new InvalidDataException($"{path}_area: {lines.Length - 4} rows instead of {height}.");
        _area = new char[width, height];
        for (var row = 0; row < height; row++)
        {
            var line = lines[4 + row];
            if (line.Length < width)
                throw new InvalidDataException($"{path}_area, row {row + 1}: {line.Length} cells instead of {width}.");
            for (var x = 0; x < width; x++)
                _area[x, height - 1 - row] = line[x];
        }

        // Assign each gate to an area. A gate between two areas belongs to the earlier one.
        foreach (var wall in _walls)
        {
            var (x, y) = WorldToCell(wall.Object.Position);
            var lowest = Math.Min(
                Math.Min((int)GetTileType(new Cell(x - 1, y)), (int)GetTileType(new Cell(x + 1, y))),
                Math.Min((int)GetTileType(new Cell(x, y - 1)), (int)GetTileType(new Cell(x, y + 1))));
            wall.Init(TileTypeToArea((ETileType)lowest));
        }
        foreach (var marker in _monsterSpawnMarkers)
            marker.Init(TileTypeToArea(GetTileType(marker.Object.Position)));

        int Bound(int line) => int.TryParse(lines.ElementAtOrDefault(line), out var bound)
            ? bound
            : throw new InvalidDataException($"{path}_area, line {line + 1}: \"{lines.ElementAtOrDefault(line)}\" is not a number.");
    }

    internal void LoadNodes(string text) =>
        Nodes = JsonConvert.DeserializeObject<List<Cell>>(text)!.ConvertAll(cell => new MapNode(_grid.GetCellCenter(cell)));

    private static T ReadJson<T>(string path) => JsonConvert.DeserializeObject<T>(ReadText(path)) ?? throw new InvalidDataException($"{path} is empty.");

    private static string ReadText(string path) => Assets.ReadText(path) ?? throw new FileNotFoundException($"The map file \"{path}\" is missing.");
}
