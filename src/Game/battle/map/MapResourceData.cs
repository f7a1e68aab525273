namespace HVT;

/// <summary>Visual theme of a map: ground, walls and decoration. Lengths are in units, offsets in fractions of a cell.</summary>
public sealed class MapResourceData
{
    public List<Decoration> environment = [];
    public List<Decoration> environment_cam = [];
    public List<Decoration> environment_character = [];
    public float tileWidth = 51.2f;
    public List<GroundPattern> grounds = [];
    public WallTheme? wallGroundTile;
    public List<WallObject> wallObjects = [];
    public float minScale = 0.7f;
    public float maxScale = 1.5f;
    public int seed;
    public float dencity = 0.8f; // average number of wall objects per cell
    public float dencity_edge = 2.5f; // average number of wall objects per cell at the edge of a wall
    public float offset_top = 1.28f;
    public float offset_bottom = 0.1f;
    public float offset_side = 0.1f;

    /// <summary>A pattern of 4 x 4 sprites for ground tiles. Each digit in <see cref="rows"/> is an index into <see cref="sprites"/>.</summary>
    public sealed class GroundPattern
    {
        public string[] sprites = [];
        public string[] rows = [];
    }

    public sealed class WallTheme
    {
        public string sprite = ""; // for wall cells next to a floor
        public string[] variants = []; // alternative sprites for some of the wall cells
        public int variantEvery; // on average, one in this many cells shows a variant; 0 for none
        public TintedSprite? inner; // pattern for wall cells that aren't next to a floor
    }

    public sealed class TintedSprite
    {
        public string sprite = "";
        public string tint = "#ffffff";
    }

    public sealed class WallObject
    {
        public string sprite = "";
        public float[] size = [1, 1];
    }

    public sealed class Decoration
    {
        public string sprite = "";
        public bool fill; // whether to stretch the sprite over the whole view
        public float[] size = [1, 1];
        public string tint = "#ffffff";
        public ParticleData? particles;
    }

    public sealed class ParticleData
    {
        public string sprite = "";
        public int count; // number of particles in view
        public string tint = "#ffffff";
        public float[] scale = [1, 1]; // min. and max. scale
        public float[] velocity = [0, 0]; // units per second
        public float spin; // degrees per second
    }
}
