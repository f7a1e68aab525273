/*
 * Runs one theory case per folder in the content folder's maps directory and compares the map's
 * files with the game tables. A_map_can_be_played picks the table rows and markers of the map,
 * stops at once if a needed marker is missing, and then passes them on to the private checks.
 * Those add their findings to the shared _errors, so one run can report several problems. Floor
 * codes come in pairs, an odd one for a section and the next even one for its boss room, so (code
 * - '1') / 2 gives the index of the section.
 */
using System.Numerics;
using Emberwatch.Engine;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Maps;

/// <summary>
/// Every map must be playable from its start to its last boss, and the camera must never show anything beyond its walls.
/// </summary>
public class MapTests
{
    // Codes of cells: floor outside of the boss rooms, floor of the boss rooms, gates.
    private const string SectionCodes = "135", BossRoomCodes = "246", GateCodes = "78";
    /// <summary>
    /// Read in both directions: CheckBossesAndPath goes from marker to room code, CheckGates from
    /// room code back to marker.
    /// </summary>
    private static readonly Dictionary<string, char> BossRoomCodeByMarker = new() { ["MidBoss1Position"] = '2', ["MidBoss2Position"] = '4', ["FinalBossPosition"] = '6' };

    /// <summary>Half the size of the camera's view, in cells.</summary>
    private static readonly (int X, int Y) HalfViewSize = (5, 9);

    /// <summary>
    /// xUnit creates a new instance of the class for each case, so the errors of one map don't mix
    /// with those of another.
    /// </summary>
    private readonly ErrorCollector _errors = new();

    /// <summary>
    /// Needs only the folder, because xUnit reads this before a constructor has loaded the tables.
    /// The ordinal order makes the list of cases independent of file system and culture.
    /// </summary>
    public static TheoryData<string> MapNames => [.. Directory.GetDirectories(Path.Combine(GameContent.Folder, "maps")).Select(folder => Path.GetFileName(folder)!).Order(StringComparer.Ordinal)];

    public MapTests() => GameContent.Load();

    [Theory, MemberData(nameof(MapNames))]
    public void A_map_can_be_played(string name)
    {
        using var all = _errors;
        // First throws if no row has this name, so a map folder without a row in the map table
        // fails here.
        var row = Table.Map.Values.First(map => map.MapName == name);
        var stages = Table.Stage.Values.Where(stage => stage.map_key == row.key_number).ToList();
        // Without a stage that has a final boss, the check of boss rooms and path order is
        // skipped. The final boss marker is still required below.
        var hasPath = stages.Exists(stage => stage.boss_final_key > 0);
        List<string> bosses = [];
        if (stages.Exists(stage => stage.boss_mid_key1 > 0))
            bosses.Add("MidBoss1Position");
        if (stages.Exists(stage => stage.boss_mid_key2 > 0))
            bosses.Add("MidBoss2Position");
        bosses.Add("FinalBossPosition");

        var map = new MapFiles(name);
        // Grouping lets a kind occur more than once; its first marker counts.
        var markers = map.GetList("markers").GroupBy(marker => marker.GetProperty("kind").GetString()!).ToDictionary(group => group.Key, group => MapFiles.GetPoint(group.First(), "position"));
        // A plain assertion, because the lookups by kind further down would throw on a missing
        // marker.
        foreach (var kind in bosses.Prepend("PlayerStartPosition"))
            Assert.True(markers.ContainsKey(kind), $"Marker {kind} is missing.");

        CheckStart(map, markers["PlayerStartPosition"]);
        foreach (var kind in bosses)
            _errors.Require(map.IsFree(markers[kind], 4), $"no free space around {kind}");
        if (hasPath)
            CheckBossesAndPath(map, bosses, markers);
        CheckSpawns(map, stages);
        CheckGates(map, markers);
        CheckPath(map, markers["PlayerStartPosition"]);
        CheckSprites(map);
    }

    private void CheckStart(MapFiles map, Vector2 start)
    {
        var floor = map.FindCells(MapFiles.FloorCodes);
        // Codes are compared as characters, so the lowest floor code on the map marks the first
        // section. Min throws if the map has no floor at all.
        _errors.Require(map.GetCellCode(start) == floor.Min(cell => map.GetCellCode(cell.X, cell.Y)), "the start position is not in the first section");
        _errors.Require(map.IsFree(start, 2), "no free space around the start");

        // Gate cells count as walkable here, so sections may be connected through gates alone.
        var reached = map.FindReachableCells(((int)MathF.Floor(start.X), (int)MathF.Floor(start.Y)), MapFiles.FloorCodes + GateCodes);
        _errors.Require(floor.IsSubsetOf(reached), $"{floor.Except(reached).Count()} floor cells cannot be reached");

        // Empty cells that are enclosed by the map, such as ponds, don't count as outside.
        var outside = map.FindReachableCells((map.Left - 1, map.Bottom - 1), "0", margin: 1);
        // Tests nine points of the view around each floor cell. For cell (10, 20) these are the
        // combinations of x = 5, 10, 15 and y = 11, 20, 29, and none may lie in the outside area.
        _errors.Require(!floor.Any(cell => Corners(cell).Any(outside.Contains)), "the camera can see beyond the walls");

        static IEnumerable<(int X, int Y)> Corners((int X, int Y) cell) =>
            from dx in (int[])[-HalfViewSize.X, 0, HalfViewSize.X] from dy in (int[])[-HalfViewSize.Y, 0, HalfViewSize.Y] select (cell.X + dx, cell.Y + dy);
    }

    private void CheckBossesAndPath(MapFiles map, List<string> bosses, Dictionary<string, Vector2> markers)
    {
        // Index of the path node at the previous boss. Starting at -1 lets the first boss use any
        // node, and each later boss needs a higher index.
        var last = -1;
        foreach (var kind in bosses)
        {
            var (code, place) = (BossRoomCodeByMarker[kind], markers[kind]);
            // Gate codes are left out, so the search stops at gates. The result equals the set of
            // cells with the boss room's code only if that room is a single area and touches no
            // other floor.
            var room = map.FindReachableCells(((int)MathF.Floor(place.X), (int)MathF.Floor(place.Y)), MapFiles.FloorCodes);
            _errors.Require(map.GetCellCode(place) == code && room.SetEquals(map.FindCells(code.ToString())), $"{kind} is outside its boss room, or the room is not enclosed");

            var nearest = Enumerable.Range(0, map.Nodes.Count).MinBy(i => Distance(map.Nodes[i], place));
            _errors.Require(nearest > last && Distance(map.Nodes[nearest], place) <= 1.5f, $"the path does not lead through {kind}");
            last = nearest;

            // The guardian stands on the last path node before the boss room.
            var before = map.Nodes[..nearest].FindLast(node => SectionCodes.Contains(map.GetCellCode(node.X, node.Y)));
            // The half cell moves from the corner to the center of the cell: node (3, 4) is tested
            // around (3.5, 4.5).
            _errors.Require(map.IsFree(new Vector2(before.X + 0.5f, before.Y + 0.5f), 1), $"no free space for the guardian before {kind}");
        }

        // FinalBossPosition is the last entry of bosses, so last now holds the node nearest to the
        // final boss.
        _errors.Require(last == map.Nodes.Count - 1, "the path does not end at the last boss");
    }

    private void CheckSpawns(MapFiles map, List<StageInfo> stages)
    {
        var spawns = new HashSet<(int Section, string Kind)>();
        foreach (var marker in map.GetList("spawnMarkers"))
        {
            var code = map.GetCellCode(MapFiles.GetPoint(marker, "position"));
            _errors.Require(MapFiles.FloorCodes.Contains(code), $"the spawn marker at {MapFiles.GetPoint(marker, "position")} is not on the floor");
            // Codes '1' and '2' give section 0, '3' and '4' give 1, '5' and '6' give 2. The waves
            // below look up the same pair of section and kind, with map_area as the section.
            spawns.Add(((code - '1') / 2, marker.GetProperty("kind").GetString()!));
        }

        // Only spawn positions from pos_spawn1 to pos_spawn3 need a marker. The kind is built from
        // the distance to pos_spawn1, so pos_spawn1 itself becomes "Position1".
        foreach (var stage in stages.Where(stage => stage.boss_final_key > 0 && stage.sequence > 0))
            foreach (var entry in Table.Sequence[stage.sequence])
                if (Table.Wave[entry.wave_key].spawn_position is >= ESpawnPosition.pos_spawn1 and <= ESpawnPosition.pos_spawn3 and var position)
                    _errors.Require(spawns.Contains(((int)entry.map_area, $"Position{position - ESpawnPosition.pos_spawn1 + 1}")), $"stage {stage.key_number}: wave {entry.wave_key} uses {position} in section {entry.map_area}, which has no such spawn marker");

        foreach (var spawner in map.GetList("spawners"))
        {
            _errors.Require(MapFiles.FloorCodes.Contains(map.GetCellCode(MapFiles.GetPoint(spawner, "position"))), $"the trap at {MapFiles.GetPoint(spawner, "position")} is not on the floor");
            _errors.Require(Table.Monster.ContainsKey(spawner.GetProperty("key").GetInt32()), $"trap {spawner.GetProperty("key")} is missing in the monster table");
        }

        // These stages need traps that deal damage. Otherwise, gear and stage buffs against traps would be useless there.
        if (stages.Exists(static stage => stage.buff_count > 0 || stage is { stage_type: EStageType.normal, chapter_num: > 1 }))
            _errors.Require(map.GetList("spawners").Any(static spawner => Table.Monster[spawner.GetProperty("key").GetInt32()].skill_group > 0), "no trap on this map deals damage");
    }

    private void CheckGates(MapFiles map, Dictionary<string, Vector2> markers)
    {
        var gated = new HashSet<(int X, int Y)>();
        foreach (var gate in map.GetList("gates"))
        {
            var (middle, size) = (MapFiles.GetPoint(gate, "cell"), MapFiles.GetPoint(gate, "size"));
            // The comparison is exact, so this spelling must stay the same as in the map data.
            // Gates of any other type must consist of '8' cells.
            var entrance = gate.GetProperty("type").GetString() == "BossRoomEntracne";
            // Integer division places the middle: middle (10, 5) with size (3, 1) covers x 9 to 11
            // at y 5, and a width of 4 covers x 8 to 11.
            var cells = (from i in Enumerable.Range(0, (int)size.X) from j in Enumerable.Range(0, (int)size.Y) select ((int)middle.X + i - (int)size.X / 2, (int)middle.Y + j - (int)size.Y / 2)).ToList();
            gated.UnionWith(cells);
            _errors.Require(cells.TrueForAll(cell => map.GetCellCode(cell.Item1, cell.Item2) == (entrance ? '7' : '8')), $"gate {middle} doesn't match its cells");
            _errors.Require(!cells.SelectMany(MapFiles.GetNeighbors).Any(cell => map.GetCellCode(cell.X, cell.Y) == '0'), $"gate {middle} touches an empty cell ('0'), so it belongs to no section");

            // A gate belongs to the section with the lowest code next to the gate's center cell. That must be the boss room's
            // section.
            var touched = MapFiles.GetNeighbors(((int)middle.X, (int)middle.Y)).Select(cell => map.GetCellCode(cell.X, cell.Y)).ToList();
            // Find returns '\0' if no boss room is next to the center cell, which is why room is
            // compared with default below.
            var room = touched.Find(code => BossRoomCodes.Contains(code));
            // Neighboring gate cells have higher codes than the floor, so they don't lower the
            // minimum. Neighbors '1' and '2' both give section 0 and pass; '1' and '4' give 0 and
            // 1 and fail.
            _errors.Require(room != default && (touched.Min() - '1') / 2 == (room - '1') / 2, $"gate {middle} belongs to the wrong section");
            // Without a match, the default pair has a null key, and the distance check is skipped.
            var boss = BossRoomCodeByMarker.FirstOrDefault(pair => pair.Value == room).Key;
            if (entrance && boss != null && markers.TryGetValue(boss, out var place))
                _errors.Require(Vector2.Distance(place, middle + new Vector2(0.5f)) >= 11, $"gate {middle} is less than 11 units from the boss, so it would close on the hero");
        }

        // Works both ways: it finds gate cells without a gate object as well as gate objects that
        // reach beyond the gate cells.
        _errors.Require(gated.SetEquals(map.FindCells(GateCodes)), "the gates don't match the gate cells of the grid");
    }

    private void CheckPath(MapFiles map, Vector2 start)
    {
        _errors.Require(map.Nodes.Count >= 2 && Distance(map.Nodes[0], start) <= 3, "the path does not start near the start position");
        foreach (var node in map.Nodes)
        {
            _errors.Require(MapFiles.FloorCodes.Contains(map.GetCellCode(node.X, node.Y)), $"path node {node} is not on the floor");
            _errors.Require(map.GetClearance(new Vector2(node.X + 0.5f, node.Y + 0.5f)) >= 0.6f, $"path node {node} is blocked by an obstacle");
        }

        // Pairs each node with its successor, so a path of n nodes has n - 1 steps to check.
        foreach (var (a, b) in map.Nodes.Zip(map.Nodes.Skip(1)))
            _errors.Require(Distance(a, new Vector2(b.X, b.Y)) is >= 1 and <= 5, $"path nodes {a} and {b} are too close together or too far apart");
    }

    private void CheckSprites(MapFiles map)
    {
        var grounds = map.Data.GetProperty("grounds").EnumerateArray().ToList();
        _errors.Require(grounds.Count > 0, "the map has no ground");
        // Sprite names come from both the scene and the data file. Distinct below reports a
        // missing sprite once, however often the map uses it.
        var sprites = map.GetList("patches").Concat(map.GetList("props")).Concat(map.Data.GetProperty("wallObjects").EnumerateArray()).Select(item => item.GetProperty("sprite").GetString()!)
            .Concat(grounds.SelectMany(ground => ground.GetProperty("sprites").EnumerateArray()).Select(sprite => sprite.GetString()!));
        foreach (var sprite in sprites.Distinct())
            _errors.Require(Assets.HasSprite(sprite), $"sprite {sprite} is missing");
    }

    private static float Distance((int X, int Y) node, Vector2 point) => Vector2.Distance(new Vector2(node.X, node.Y), point);
}
