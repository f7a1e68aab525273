using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Base class of everything that a UI object displays in its rectangle.</summary>
[RequireComponent(typeof(UiRect))]
public abstract class Graphic : Component
{
    private UiRect? _rect;

    public virtual Color Color { get; set; } = Color.White;

    public float Alpha { get => Color.A; set => Color = Color with { A = value }; }

    /// <summary>Whether this graphic receives pointer events, so that they don't reach the objects behind it.</summary>
    public bool Touchable { get; set; } = true;

    /// <summary>Strength of the desaturation, from 0 (normal colors) to 1 (grayscale).</summary>
    public float Desaturation { get; set; }

    /// <summary>Amount of white mixed into the colors, 0 to 1.</summary>
    public float Flash { get; set; }

    /// <summary>Additive blending: how far the graphic brightens the background instead of covering it, 0 to 1.</summary>
    public float Glow { get; set; }

    /// <summary>Special effect, or null. To change the parameters for this graphic only, use a copy of the material.</summary>
    public Material? Material { get; set; }

    public UiRect Rect => _rect ??= Object.GetOrAdd<UiRect>();

    protected ColorEffects ColorEffects => new(Flash, Desaturation, Glow);

    internal override void OnCreateInternal() => _ = Rect;

    /// <summary>Draws the content into <see cref="UiRect.Local"/>.</summary>
    protected internal abstract void Draw(DrawList list, in Matrix3x2 transform);

    /// <summary>Call this when the size of the content has changed.</summary>
    protected void MarkLayoutDirty() => Object?.Get<UiRect>()?.MarkLayoutDirty();
}
