using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Letters in the world, centred on their object. Sizes are pixels of the screen at the usual zoom.</summary>
public sealed class WorldText : Visual
{
    public TextLayout Layout { get; } = new() { Weight = FontWeight.Black, Align = TextAlign.Center, Wrap = false };

    public string Text { get => Layout.Text; set => Layout.Text = value; }

    protected internal override void Draw(DrawList list)
    {
        if (Text.Length == 0 || Color.A <= 0)
            return;
        const float Pixel = 1 / Camera.PixelsPerUnit;
        var corner = Layout.Measured * (-Pixel / 2);
        var place = SpriteRenderer.Scaled(Place, new Vector2(Pixel));
        place.Translation = Vector2.Transform(corner, Place);
        list.Text(Layout, place, Color, Look);
    }
}
