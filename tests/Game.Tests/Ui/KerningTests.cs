using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class KerningTests
{
    /// <summary>Compares with Skia's own kerning pairs, which are available on Linux only.</summary>
    [Theory]
    [InlineData(FontWeight.Bold)]
    [InlineData(FontWeight.Black)]
    public void Kerning_matches_the_font(FontWeight weight)
    {
        if (!OperatingSystem.IsLinux())
            return;
        GameContent.MountContent();
        const string letters = "AVTWYLPFavtwy.,-«»ÄÉỮưАУГТРЬЯавгтруья019 ";
        var (face, kernedPairCount) = (Fonts.FindGlyph(weight, 'A').Face, 0);
        Span<int> units = [0];
        foreach (var left in letters)
            foreach (var right in letters)
            {
                ushort[] pair = [face.GetGlyph(left).Id, face.GetGlyph(right).Id];
                face.Font.Typeface.GetKerningPairAdjustments(pair, units);
                Assert.Equal(units[0] / (float)face.Font.Typeface.UnitsPerEm, face.GetKerning(pair[0], pair[1]));
                kernedPairCount += units[0] < 0 ? 1 : 0;
            }
        Assert.True(kernedPairCount > 50, $"{kernedPairCount}");
    }
}
