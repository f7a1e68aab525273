using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Base class of everything drawn in the world. The drawing order depends on the layer, then on <see cref="Order"/>, then
/// on the y position if <see cref="SortByY"/> is set, then on the age: newer objects are in front.
/// </summary>
public abstract class Visual : Component
{
    private static uint s_createdCount;

    private readonly uint _creationNumber = s_createdCount++;

    public SortLayer SortLayer { get; set; } = SortLayer.Default;

    /// <summary>-32768 to 32767; higher values are in front.</summary>
    public int Order { get; set; }

    /// <summary>Sorts by y position, so that characters cover those who stand behind them.</summary>
    public bool SortByY { get; set; }

    /// <summary>Multiplied with the colors of the drawing.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>Opacity for fade animations, multiplied with the alpha of <see cref="Color"/>.</summary>
    public float Alpha { get; set; } = 1;

    public ColorEffects ColorEffects { get; set; }

    /// <summary>Transform from local space to world space. Includes <see cref="SceneObject.RenderOffset"/>.</summary>
    protected internal Matrix3x2 WorldMatrix { get; internal set; }

    /// <summary>Adds the quads of this visual to the list, in world coordinates.</summary>
    protected internal abstract void Draw(DrawList list);

    internal override void OnEnableInternal() => Renderer.Add(this);

    internal override void OnDisableInternal() => Renderer.Remove(this);

    internal int IndexInRenderer;

    internal ulong SortKey
    {
        get
        {
            var depth = SortByY ? (uint)(Math.Clamp(1000 - WorldMatrix.M32, 0, 2000) * 500) : 0;
            return (ulong)(uint)SortLayer.Index << 59 | (ulong)(uint)Math.Clamp(Order + 32768, 0, 65535) << 43 | (ulong)depth << 23 | _creationNumber & 0x7fffff;
        }
    }
}

/// <summary>A sorting layer for visuals. The game names its layers at start-up, from back to front.</summary>
public readonly record struct SortLayer(int Index)
{
    private const int MaxCount = 32;

    private static List<string> s_names = ["Default"];

    /// <summary>Layer of new visuals: the layer named "Default", or the lowest layer if there is no such name.</summary>
    public static SortLayer Default { get; private set; }

    public static void SetNames(params ReadOnlySpan<string> backToFront)
    {
        if (backToFront.Length > MaxCount)
            throw new ArgumentException($"There can be at most {MaxCount} sort layers, not {backToFront.Length}.");
        s_names = [.. backToFront];
        Default = new SortLayer(Math.Max(0, s_names.IndexOf("Default")));
    }

    public static SortLayer Parse(string name)
    {
        var index = s_names.IndexOf(name);
        return index >= 0 ? new SortLayer(index) : throw new FormatException($"There is no sort layer \"{name}\". Valid names: {string.Join(", ", s_names)}.");
    }

    public override string ToString() => s_names[Index];
}
