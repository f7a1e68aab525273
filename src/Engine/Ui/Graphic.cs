using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Something a UI object shows inside its rectangle.</summary>
[Needs(typeof(UiRect))]
public abstract class Graphic : Component
{
    private UiRect? _rect;

    public virtual Color Color { get; set; } = Color.White;

    /// <summary>Opacity alone; the colours stay.</summary>
    public float Alpha { get => Color.A; set => Color = Color with { A = value }; }

    /// <summary>Stops fingers, so that nothing below is touched. What happens then is up to the components here and above.</summary>
    public bool Touchable { get; set; } = true;

    /// <summary>How far the colours fade to grey.</summary>
    public float Grey { get; set; }

    /// <summary>How far it turns white.</summary>
    public float Flash { get; set; }

    /// <summary>How far it adds light instead of covering.</summary>
    public float Glow { get; set; }

    /// <summary>A special look. Take a copy to change its numbers for this one alone.</summary>
    public Material? Material { get; set; }

    public UiRect Rect => _rect ??= Object.GetOrAdd<UiRect>();

    protected Look Look => new(Flash, Grey, Glow);

    internal override void Made() => _ = Rect;

    /// <summary>Draws into <see cref="UiRect.Local"/>.</summary>
    protected internal abstract void Draw(DrawList list, in Matrix3x2 place);

    /// <summary>The content has another size now.</summary>
    protected void Resized() => Object?.Get<UiRect>()?.MarkContent();
}
