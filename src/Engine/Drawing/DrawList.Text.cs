using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Text drawing. The outlines of all letters are drawn first, so that no outline covers a neighboring letter.</summary>
public sealed partial class DrawList
{
    /// <summary>Draws a text with the lower left corner of its text box at the origin of the transform.</summary>
    public void AddText(TextLayout text, in Matrix3x2 transform, Color color, ColorEffects effects = default)
    {
        text.EnsureLayout();
        var placement = new GlyphPlacement(transform * ViewMatrix, text.FittedFontSize);
        if (text.OutlineWidth > 0 || text.ShadowOffset > 0)
        {
            var alpha = text.Color.A * color.A;
            if (alpha * Tint.A < 0.99f && TryAddAsImage(text, transform * ViewMatrix, text.Color * color with { A = 1 }, Color.White.Fade(alpha), effects.PackedValue))
                return;
            AddGlyphs(text, placement, GlyphAtlas.GetOutlineStyleId(text.OutlineWidth, text.ShadowOffset), text.OutlineColor.Fade(alpha), color, effects.PackedValue);
        }
        AddGlyphs(text, placement, 0, text.Color * color, color, effects.PackedValue);
    }

    /// <summary>
    /// Draws a text as a single <see cref="TextImage"/>. Returns false if the image is too large for a glyph page.
    /// </summary>
    private bool TryAddAsImage(TextLayout text, in Matrix3x2 toScreen, Color letterColor, Color tint, uint effects)
    {
        var placement = new GlyphPlacement(toScreen, text.FittedFontSize, ignoreScale: true);
        var image = TextImage.GetImage(text, placement.Size, letterColor with { A = 1 });
        var position = placement.IsPixelAligned ? Vector2.Round(toScreen.Translation * Screen.PixelRatio) / Screen.PixelRatio : toScreen.Translation;
        AddGlyphImage(image, position, placement, PackColor(tint), effects);
        return image.Page != 0;
    }

    private void AddGlyphs(TextLayout text, in GlyphPlacement placement, byte outlineStyle, Color color, Color tint, uint effects)
    {
        var packedColor = PackColor(color);
        foreach (ref readonly var item in text.Items)
        {
            if (item.IsSpace || item.IsHidden)
                continue;
            var letterColor = outlineStyle == 0 && item.Color is { } tagged ? PackColor(tagged.Fade(tint.A)) : packedColor;
            AddGlyph(item.Glyph, new Vector2(item.X, item.Y), placement, outlineStyle, letterColor, effects);
        }
        if (text.EllipsisGlyph is { } ellipsis)
            AddGlyph(ellipsis.Glyph, ellipsis.Position, placement, outlineStyle, packedColor, effects);
    }

    private void AddGlyph(Glyph glyph, Vector2 textPosition, in GlyphPlacement placement, byte outlineStyle, uint color, uint effects)
    {
        var position = placement.Snap(Vector2.Transform(textPosition, placement.Transform), out var shift);
        AddGlyphImage(GlyphAtlas.GetImage(glyph.Face, new GlyphAtlas.GlyphKey((ushort)glyph.Face.Id, glyph.Id, placement.Size, outlineStyle, shift)), position, placement, color, effects);
    }

    private void AddGlyphImage(in GlyphAtlas.GlyphImage image, Vector2 position, in GlyphPlacement placement, uint color, uint effects)
    {
        if (image.Page == 0)
            return;
        var right = new Vector2(placement.Transform.M11, placement.Transform.M12) * placement.Scale;
        var up = new Vector2(placement.Transform.M21, placement.Transform.M22) * placement.Scale;
        var corner = position + right * image.Corner.X + up * image.Corner.Y;
        right *= image.Size.X;
        up *= image.Size.Y;
        Add(image.Page, null, corner, corner + right, corner + right + up, corner + up, image.TextureLeft, image.TextureBottom, image.TextureRight, image.TextureTop, color, effects);
    }

    /// <summary>How the glyphs of a text are placed on the screen: transform, rendered font size and pixel alignment.</summary>
    private readonly struct GlyphPlacement
    {
        public readonly Matrix3x2 Transform;

        /// <summary>Font size at which the glyphs are rendered, in quarters of a pixel.</summary>
        public readonly ushort Size;

        /// <summary>
        /// Scale at which the rendered glyphs are drawn: font size of the text divided by the font size of the glyph images.
        /// </summary>
        public readonly float Scale;

        /// <summary>
        /// Whether glyphs are aligned to the pixels of the window. Only for text that is drawn without scaling or rotation.
        /// </summary>
        public readonly bool IsPixelAligned;

        /// <param name="ignoreScale">Render the glyphs at the font size of the text, even if the text is drawn scaled.</param>
        public GlyphPlacement(in Matrix3x2 toScreen, float size, bool ignoreScale = false)
        {
            Transform = toScreen;
            var stretch = MathF.Sqrt(MathF.Abs(toScreen.GetDeterminant()));
            var pixels = size * stretch * Screen.PixelRatio;
            IsPixelAligned = MathF.Abs(stretch - 1) < 1e-3f && toScreen.M12 == 0 && toScreen.M21 == 0 && toScreen.M11 > 0 && toScreen.M22 > 0 && pixels <= GlyphAtlas.MaxFontSize;
            // Round the font size of scaled text to one of a few sizes. Otherwise, new glyphs would be rendered in every frame of a
            // scale animation.
            if (!IsPixelAligned)
                pixels = size * Screen.PixelRatio * (ignoreScale ? 1 : MathF.Pow(2, MathF.Ceiling(MathF.Log2(MathF.Max(stretch, 1e-3f)) * 2 - 0.05f) / 2));
            Size = (ushort)MathF.Round(Math.Clamp(pixels, 4, GlyphAtlas.MaxFontSize) * 4);
            Scale = size * 4 / Size;
        }

        /// <summary>Aligns a glyph to whole pixels vertically and quarter pixels horizontally, for sharp, evenly spaced text.</summary>
        public Vector2 Snap(Vector2 position, out byte shift)
        {
            shift = 0;
            if (!IsPixelAligned)
                return position;
            var quarters = (int)MathF.Floor(position.X * Screen.PixelRatio * 4 + 0.5f);
            shift = (byte)(quarters & 3);
            return new Vector2(quarters >> 2, MathF.Floor(position.Y * Screen.PixelRatio + 0.5f)) / Screen.PixelRatio;
        }
    }
}
