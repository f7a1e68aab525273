namespace Emberwatch.Engine;

/// <summary>
/// A shader effect for sprites, with parameters that animations set by name. Each sprite with a material needs its own
/// batch. For many sprites use <see cref="ColorEffects"/> instead, which are stored in the vertices.
/// </summary>
public sealed class Material(string name)
{
    private readonly Dictionary<string, float> _parameters = [];

    public string Name { get; } = name;

    /// <summary>Shader parameter: how much of <see cref="FillColor"/> is mixed into the sprite, 0 to 1.</summary>
    public const string FillPhase = "_FillPhase";

    /// <summary>
    /// Shader parameters that scroll the image within the sprite, in sprite widths and heights. The image wraps around.
    /// </summary>
    public const string UOffset = "_UOffset", VOffset = "_VOffset";

    /// <summary>
    /// Shader parameters that scroll the <see cref="Mask"/>, in widths and heights of the mask. The mask wraps around.
    /// </summary>
    public const string MaskUOffset = "_MaskUOffset", MaskVOffset = "_MaskVOffset";

    public Color FillColor { get; set; } = Color.White;

    /// <summary>The sprite is visible only where the mask is opaque. The mask is stretched to the sprite's full size.</summary>
    public Sprite? Mask { get; set; }

    /// <summary>Value of a shader parameter, such as <see cref="FillPhase"/>. 0 by default.</summary>
    public float this[string property]
    {
        get => _parameters.TryGetValue(property, out var value) ? value : 0;
        set => _parameters[property] = value;
    }

    /// <summary>Creates a copy that can be changed without affecting other sprites.</summary>
    public Material Copy()
    {
        var copy = new Material(Name) { FillColor = FillColor, Mask = Mask };
        foreach (var (property, value) in _parameters)
            copy._parameters[property] = value;
        return copy;
    }
}

/// <summary>Effects that can differ between the sprites of a batch.</summary>
/// <param name="Flash">How much white is mixed in, for example when a monster is hit.</param>
/// <param name="Desaturation">How far the sprite is desaturated.</param>
/// <param name="Glow">How far the sprite is added to the background instead of covering it (additive blending).</param>
public readonly record struct ColorEffects(float Flash = 0, float Desaturation = 0, float Glow = 0)
{
    internal uint PackedValue => (uint)(Math.Clamp(Flash, 0, 1) * 255 + 0.5f) | (uint)(Math.Clamp(Desaturation, 0, 1) * 255 + 0.5f) << 8 | (uint)(Math.Clamp(Glow, 0, 1) * 255 + 0.5f) << 16;
}
