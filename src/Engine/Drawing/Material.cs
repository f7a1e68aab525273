namespace Emberwatch.Engine;

/// <summary>
/// A special look with numbers that animations drive by name. Each drawing that has one is a batch of its own, so
/// crowds do without: a hit's white flash, grey and glow are part of every quad (<see cref="Look"/>).
/// </summary>
public sealed class Material(string name)
{
    private readonly Dictionary<string, float> _values = [];

    public string Name { get; } = name;

    /// <summary>How far the drawing is filled with <see cref="FillColor"/>, 0 to 1.</summary>
    public const string FillPhase = "_FillPhase";

    /// <summary>Shifts the drawing inside its own edges, in its widths and heights; what leaves on one side returns on the other.</summary>
    public const string UOffset = "_UOffset", VOffset = "_VOffset";

    /// <summary>The same for <see cref="Mask"/>.</summary>
    public const string MaskUOffset = "_MaskUOffset", MaskVOffset = "_MaskVOffset";

    public Color FillColor { get; set; } = Color.White;

    /// <summary>Only where this sprite is opaque does the drawing show. It lies over the drawing's full size.</summary>
    public Sprite? Mask { get; set; }

    /// <summary>0 until set.</summary>
    public float this[string property]
    {
        get => _values.TryGetValue(property, out var value) ? value : 0;
        set => _values[property] = value;
    }

    /// <summary>One's own, to change without changing others.</summary>
    public Material Copy()
    {
        var copy = new Material(Name) { FillColor = FillColor, Mask = Mask };
        foreach (var (property, value) in _values)
            copy._values[property] = value;
        return copy;
    }
}

/// <summary>What can differ from sprite to sprite at no cost.</summary>
/// <param name="Flash">How far it turns white, for a creature that was struck.</param>
/// <param name="Grey">How far its colours fade.</param>
/// <param name="Glow">How far it adds light instead of covering what lies behind.</param>
public readonly record struct Look(float Flash = 0, float Grey = 0, float Glow = 0)
{
    internal uint Packed => (uint)(Math.Clamp(Flash, 0, 1) * 255 + 0.5f) | (uint)(Math.Clamp(Grey, 0, 1) * 255 + 0.5f) << 8 | (uint)(Math.Clamp(Glow, 0, 1) * 255 + 0.5f) << 16;
}
