using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Something of the world that can be seen. Drawn from the lowest layer up, within a layer by <see cref="Order"/>,
/// then what stands lower on the screen in front where <see cref="ByFoot"/> says so, then younger over older.
/// </summary>
public abstract class Visual : Component
{
    private static uint s_made;

    private readonly uint _age = s_made++;

    public SortLayer SortLayer { get; set; } = SortLayer.Default;

    /// <summary>-32768 to 32767; higher lies on top.</summary>
    public int Order { get; set; }

    /// <summary>Sorts by the height of the object's origin: who stands nearer to the viewer covers who stands behind.</summary>
    public bool ByFoot { get; set; }

    /// <summary>Colours and fades all of it.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>Fades it on top of that, for movements that come and go.</summary>
    public float Alpha { get; set; } = 1;

    /// <summary>White flash of a hit, grey, glow.</summary>
    public Look Look { get; set; }

    /// <summary>From the object's own space to the world, as seen now: moving bodies are shown between their physics steps.</summary>
    protected internal Matrix3x2 Place { get; internal set; }

    /// <summary>Adds this visual's quads. <see cref="DrawList.View"/> leads from the world to the screen.</summary>
    protected internal abstract void Draw(DrawList list);

    internal override void Joined() => Renderer.Add(this);

    internal override void Left() => Renderer.Remove(this);

    /// <summary>Index in the renderer's list.</summary>
    internal int Slot;

    internal ulong SortKey
    {
        get
        {
            var foot = ByFoot ? (uint)(Math.Clamp(1000 - Place.M32, 0, 2000) * 500) : 0;
            return (ulong)(uint)SortLayer.Index << 59 | (ulong)(uint)Math.Clamp(Order + 32768, 0, 65535) << 43 | (ulong)foot << 23 | _age & 0x7fffff;
        }
    }
}

/// <summary>One of the layers that visuals are drawn in. A game names its own at the start.</summary>
public readonly record struct SortLayer(int Index)
{
    private const int Most = 32;

    private static List<string> s_names = ["Default"];

    /// <summary>Where visuals are until they say otherwise: the layer "Default", or the lowest.</summary>
    public static SortLayer Default { get; private set; }

    public static void Name(params ReadOnlySpan<string> fromTheGroundUp)
    {
        if (fromTheGroundUp.Length > Most)
            throw new ArgumentException($"There can be {Most} sort layers.");
        s_names = [.. fromTheGroundUp];
        Default = new SortLayer(Math.Max(0, s_names.IndexOf("Default")));
    }

    public static SortLayer Parse(string name)
    {
        var index = s_names.IndexOf(name);
        return index >= 0 ? new SortLayer(index) : throw new FormatException($"There is no sort layer \"{name}\"; there are {string.Join(", ", s_names)}.");
    }

    public override string ToString() => s_names[Index];
}
