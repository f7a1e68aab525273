using System.Numerics;

namespace HVT;

/// <summary>Content of a map's "_tilemap" file: everything that a level designer has placed.</summary>
public sealed class MapLayout
{
    public GridData grid = new();
    public List<MarkerData> markers = [];
    public List<MarkerData> spawnMarkers = [];
    public List<GateData> gates = [];
    public List<SpawnerData> spawners = [];
    public List<FlatDecorationData> patches = [];
    public List<PropData> props = [];

    public sealed class GridData
    {
        public float[] cellSize = [1, 1];
        public float[] origin = [0, 0];
    }

    public sealed class MarkerData
    {
        public EMapPosition kind;
        public float[] position = [0, 0];
    }

    /// <summary>A gate. It can cover several cells.</summary>
    public sealed class GateData
    {
        public EBossWallType type;
        public int[] cell = [0, 0]; // cell at the center of the gate
        public int[] size = [1, 1];
    }

    public sealed class SpawnerData
    {
        public int key;
        public int level = 1;
        public float directionAngle;
        public float[] position = [0, 0];
    }

    /// <summary>A flat decoration on the ground, e.g. water or planks.</summary>
    public sealed class FlatDecorationData
    {
        public string sprite = "";
        public float[] position = [0, 0];
        public float[] size = [1, 1];
        public float angle;
        public bool flip;
        public string tint = "#ffffff";
        public int[] repeat = [1, 1]; // number of columns and rows
    }

    /// <summary>An upright object on the map, e.g. a bush or a lantern post.</summary>
    public sealed class PropData
    {
        public string sprite = "";
        public float[] position = [0, 0];
        public float scale = 1;
        public bool flip;
        public string tint = "#ffffff";
        public bool solid;
        public float radius;
    }

    public static Vector2 Point(float[] pair) => new(pair[0], pair[1]);
}
