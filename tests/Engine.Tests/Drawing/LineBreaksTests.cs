using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

public sealed class LineBreaksTests
{
    /// <summary>Each '|' marks an allowed line break.</summary>
    [Theory]
    [InlineData("「火」|を|守|る。|次|へ")] // brackets stay with their content
    [InlineData("ちょっ|と|ウォー|ル")]
    [InlineData("時々、|あぁ…")]
    [InlineData("每|天|12分|钟|恢|复|1点。|来|吧！")] // numbers stay with their unit
    [InlineData("第3章|“{0}”|开|始")]
    [InlineData("如|果……|然|后——|好")]
    [InlineData("攻|撃|力|+10%|（一|度|だ|け）")]
    [InlineData("HP|が|3-5へ")]
    [InlineData("well-|known, 12/30, -5%")]
    [InlineData("火|(ひ)|の")]
    [InlineData("불씨를「지켜라」")]
    [InlineData("ไม้|เล็กๆ")]
    [InlineData("จะ|เกาะ")]
    public void Lines_break_only_where_the_language_allows_it(string text)
    {
        var letters = text.Replace("|", "");
        var found = letters[..1];
        for (var i = 1; i < letters.Length; i++)
            found += (letters[i] != ' ' && letters[i - 1] != ' ' && LineBreaks.CanBreakBetween(letters[i - 1], letters[i], false) ? "|" : "") + letters[i];
        Assert.Equal(text, found);
    }

    /// <summary>The text with '|' between words, the width of the text box in characters, and the expected lines.</summary>
    [Theory]
    [InlineData("会えて|うれしい！", 6, "会えて/うれしい！")]
    [InlineData("見る、まだ|見える", 4, "見る、/まだ/見える")] // lines can still break after punctuation
    [InlineData("第3章の|戦利品に|入って", 6, "第3章の/戦利品に/入って")]
    [InlineData("会えてうれしい！", 6, "会えてうれし/い！")] // without marks, lines can break anywhere
    public void Japanese_lines_break_at_marked_word_ends(string words, int letters, string lines)
    {
        var layout = new TextLayout { Text = new string('火', letters) };
        layout.BoxSize = new Vector2(layout.MeasuredSize.X + 0.1f, 0);
        layout.Text = words.Replace('|', LineBreaks.WordBoundary);
        Assert.Equal(lines, string.Join('/', layout.Lines.ToArray().Select(line => layout.Text[line.Start..line.End].Replace("\u200b", ""))));
    }

    [Fact]
    public void Marked_words_are_not_split()
    {
        var layout = new TextLayout { Text = "จะ\u200bเกาะ\u200bเกาะ" };
        var all = layout.MeasuredSize.X;
        layout.BoxSize = new Vector2(all - 1, 0);
        Assert.Equal([8, 12], layout.Lines.ToArray().Select(line => line.End));
        (layout.Text, layout.BoxSize) = (layout.Text.Replace("\u200b", ""), default);
        Assert.Equal(all, layout.MeasuredSize.X, 0.5f);
        Assert.True(LineBreaks.CanBreakBetween('จ', 'เ', hasWordBoundaries: false));
        Assert.False(LineBreaks.CanBreakBetween('จ', 'เ', hasWordBoundaries: true));
    }
}
