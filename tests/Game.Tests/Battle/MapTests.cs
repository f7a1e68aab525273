/*
 * Tests the map of a stage: reading tiles and path nodes from text, generating wall decoration,
 * choosing ground tiles for the view and zooming the camera. LoadMap builds a small scene with a
 * grid, two markers and a gate, and the tests of tiles and nodes query the Map it returns. The
 * decoration and ground tile tests need no scene and work on plain arrays and indexes.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class MapTests
{
    /// <summary>Map file with two areas, a gate between them, and empty cells outside the walls.</summary>
    private const string MapData = """
        -1
        3
        2
        5
        99999
        91739
        91930
        99990
        """;

    /// <summary>
    /// Builds the scene in order: grid, markers and gate come before the Map component, and only
    /// then are the texts loaded. The start marker lies in the left area of MapData, the final boss
    /// marker in the right one, and the gate on the cell with the 7 between them.
    /// </summary>
    private static Map LoadMap(string area, string nodes = "[]")
    {
        HeadlessHost.Reset();
        var grid = new SceneObject("map").Add<TileGrid>();
        Add(EMapPosition.PlayerStartPosition, new Vector2(0.5f, 3.5f));
        Add(EMapPosition.FinalBossPosition, new Vector2(2.5f, 4.5f));
        new SceneObject("gate", grid.Object) { Position = new Vector2(1.5f, 4.5f) }.Add<BossRoomWall>();
        var map = grid.Object.Add<Map>();
        map.LoadArea(area, "test");
        map.LoadNodes(nodes);
        return map;

        void Add(EMapPosition kind, Vector2 place) => new SceneObject(kind.ToString(), grid.Object) { Position = place }.Add(new PositionMarker { _position = kind });
    }

    [Fact]
    public void Tiles_are_loaded_at_the_positions_given_by_the_file()
    {
        // The first four lines of the text are the lowest and highest x, then the lowest and
        // highest y. Rows follow from the top down, so in MapData the first row is y = 5 and its
        // first character x = -1; the last character of the last row is cell (3, 2).
        var map = LoadMap(MapData);
        Assert.Equal((ETileType.Wall, ETileType.None), (map.GetTileType(new Cell(-1, 5)), map.GetTileType(new Cell(3, 2))));
        // Positions are rounded down to their cell: (0.9, 4) lies in cell (0, 4) and (1, 4.9) in
        // cell (1, 4).
        Assert.Equal((ETileType.Mid1, ETileType.BossRoomEntrance, ETileType.Mid2), (map.GetTileType(new Vector2(0.9f, 4)), map.GetTileType(new Vector2(1, 4.9f)), map.GetTileType(new Vector2(2.5f, 4.5f))));
        Assert.False(map.IsWall(new Vector2(0.5f, 4.5f)));
        // The gate's cell blocks like a wall, and so does any place outside the map, here x = -2
        // and y = 6.
        Assert.All([new Vector2(1.5f, 4.5f), new Vector2(-1.5f, 4), new Vector2(0, 6)], place => Assert.True(map.IsWall(place)));
        Assert.Equal(EArea.Mid1, map.Walls[0].Area);
    }

    [Theory]
    [InlineData("one", "line 1")]
    [InlineData("0\n1\n0\n3\n99\n99", "2 rows instead of 4")]
    [InlineData("0\n1\n0\n1\n99\n9", "row 2: 1 cells instead of 2")]
    public void An_invalid_map_reports_the_line_of_the_error(string area, string reason) =>
        Assert.Contains(reason, Assert.Throws<InvalidDataException>(() => LoadMap(area)).Message);

    [Fact]
    public void Path_nodes_are_found_by_distance()
    {
        var map = LoadMap(MapData, """[{"x":0,"y":3,"z":9},{"x":2,"y":3},{"x":4,"y":3}]""");
        // The file holds cell indexes, while a node lies in the middle of its cell, so (0, 3)
        // becomes (0.5, 3.5).
        Assert.Equal(new Vector2(0.5f, 3.5f), map.Nodes[0].position);
        // The point is 1 away from both the first and the second node; the earlier one wins a tie.
        Assert.Same(map.Nodes[0], map.GetNearestNode(new Vector2(1.5f, 3.5f)));
        // The other nodes are just 2 and 4 away from the first, so none reaches 10, and the last
        // one is returned instead of null.
        Assert.Same(map.Nodes[2], map.FindNodeWithDistance(-5, 99, map.Nodes[0].position, 10));
        Assert.Null(map.FindNodeWithDistance(3, 99, default, 1));
        Assert.Null(map.GetNextNodeOrNull(map.Nodes[2]));
        // A node that isn't part of the map leads to the first node.
        Assert.Same(map.Nodes[0], map.GetNextNodeOrNull(new MapNode(default)));
        Assert.Same(map.Nodes[1], map.GetBossNode(EBossType.FinalBoss));
        // GetPrevPosition skips positions without a marker on this map, whereas the static
        // GetNextPosition only follows the order of the kinds.
        Assert.Equal((EMapPosition.PlayerStartPosition, EMapPosition.MidBoss1Position), (map.GetPrevPosition(EMapPosition.FinalBossPosition), Map.GetNextPosition(EMapPosition.PlayerStartPosition)));
    }

    [Fact]
    public void Decoration_stays_on_the_walls()
    {
        var rows = new[] { "9999999", "9999999", "9999999", "9991199", "9991199", "9999999" };
        var area = new char[7, 6];
        for (var y = 0; y < 6; y++)
            for (var x = 0; x < 7; x++)
                area[x, 5 - y] = rows[y][x];
        var data = new MapResourceData { wallObjects = [new(), new()], dencity = 5, dencity_edge = 5, seed = 3 };
        var walls = new MapWallGenerator(area, data);
        var decorations = walls.GenerateWallObjects();
        Assert.NotEmpty(decorations);
        Assert.All(decorations, it =>
        {
            Assert.Equal('9', area[it.Cell.X, it.Cell.Y]);
            var top = it.Cell.Y + it.Position.Y + data.offset_top;
            // The upper end of a decoration may rise above the map's 6 rows, but inside the map it
            // has to lie on a wall cell.
            Assert.True(top >= 6 || area[it.Cell.X, (int)top] == '9', $"{it} overlaps the floor");
        });
        // The same seed must give the same decoration.
        Assert.Equal(decorations, new MapWallGenerator(area, data).GenerateWallObjects());
        Assert.Equal((MapWallGenerator.EWallType.Full, MapWallGenerator.EWallType.Full_Outline, MapWallGenerator.EWallType.NotWall),
            (walls.GetWallType(1, 4), walls.GetWallType(3, 3), walls.GetWallType(3, 2)));
    }

    [Theory]
    [InlineData(25.5f, 0)]
    [InlineData(25.7f, 1)]
    [InlineData(-25.7f, -1)]
    [InlineData(-76.8f, -2)]
    public void Ground_tiles_are_centered_on_their_position(float position, int index) =>
        Assert.Equal(new Vector2Int(index, 0), MapGroundGenerator.PosToIndex(new Vector2(position, 0), 51.2f));

    /// <summary>
    /// Tile 0 reaches from -25.6 to 25.6, half of 51.2 to each side, so 25.5 is still inside and
    /// 25.7 is not. -76.8 is the border between tiles -1 and -2 and counts as -2.
    /// </summary>
    [Fact]
    public void Ground_tiles_follow_the_view_with_a_margin()
    {
        var visibleTiles = new HashSet<Vector2Int>();
        // Add and Remove return false for a tile already shown or not shown, so a repeated
        // callback fails the test.
        var tiles = new MapTileUpdator(it => Assert.True(visibleTiles.Add(it)), it => Assert.True(visibleTiles.Remove(it)));
        tiles.Update(new(0, 0), new(1, 1));
        tiles.Update(new(1, 0), new(2, 1));
        // Column 0 has left the view but is kept as a margin: 3 columns of 2 rows. After the next
        // move only column 2 remains behind the view.
        Assert.Equal(6, visibleTiles.Count);
        tiles.Update(new(3, 0), new(4, 1));
        Assert.Equal([2, 3, 4], visibleTiles.Select(it => it.x).Distinct().Order());
    }

    [Fact]
    public void A_new_camera_zoom_completes_the_previous_one()
    {
        HeadlessHost.Reset();
        var camera = new SceneObject("camera") { Position = new Vector2(10, 20) }.Add<MoveCamera>();
        camera.Zoom(8);
        // The zoom is half the height of the view: 20 - 8 = 12 and 20 + 8 = 28. The half width is
        // 4.5.
        Assert.Equal((new Vector2(5.5f, 12), new Vector2(14.5f, 28)), (camera.GetMin(), camera.GetMax()));
        camera.ZoomTo(6, 0.05f).Forget();
        Assert.Equal(6, camera.GetCurZoom());
        camera.ZoomTo(10, 1).Forget();
        HeadlessHost.RunFor(0.3f);
        Assert.InRange(camera.GetCurZoom(), 6.1f, 9.9f);
        camera.ZoomTo(4, 1).Forget();
        // Starting a new zoom makes the running one jump to its target of 10 before the new one
        // begins from there.
        Assert.Equal(10, camera.GetCurZoom());
        HeadlessHost.RunFor(1.1f);
        Assert.Equal(4, camera.GetCurZoom());
    }
}
