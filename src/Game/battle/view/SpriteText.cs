using System.Numerics;

namespace HVT;

/// <summary>A number in the UI, drawn with <see cref="SpriteFont"/> and centered. Shrinks to fit its width.</summary>
public sealed class SpriteText : Graphic
{
    private string _text = "";

    public string text { get => _text; set => SetText(value); }

    public float alpha { get => Alpha; set => Alpha = value; }

    /// <summary>Line height in pixels. Digits take up 70 % of it.</summary>
    public float Height { get; set; } = 40;

    public void SetText(string text) => _text = text;

    protected override void Draw(DrawList list, in Matrix3x2 transform)
    {
        var scale = Math.Min(Height / 80, Rect.Width / Math.Max(1, SpriteFont.Digits.MeasureWidth(_text)));
        SpriteFont.Digits.Draw(list, _text, Matrix3x2.CreateScale(scale) * Matrix3x2.CreateTranslation(Rect.Local.Center) * transform, Color, ColorEffects);
    }
}
