using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

/// <summary>Expected widths are measured rather than written down, because fonts differ between machines.</summary>
public sealed class TextLayoutTests
{
    private static float MeasureWidth(string text) => new TextLayout { Text = text, Wrap = false }.MeasuredSize.X;

    private static string[] GetLines(TextLayout layout)
    {
        var lines = new List<string>();
        foreach (var line in layout.Lines)
            lines.Add(layout.Text[line.Start..line.End].TrimEnd());
        return [.. lines];
    }

    [Fact]
    public void Lines_break_between_words_and_only_too_long_words_are_split()
    {
        var layout = new TextLayout { Text = "one two three\nfour", BoxSize = new Vector2(MeasureWidth("one two") + 1, 0) };
        Assert.Equal(["one two", "three", "four"], GetLines(layout));
        Assert.Equal(3 * 28 * 1.15f, layout.MeasuredSize.Y, 0.01f);

        layout.Text = "extraordinary";
        layout.BoxSize = new Vector2(MeasureWidth("extra") + 1, 0);
        Assert.Equal("extra", GetLines(layout)[0]);
        layout.Text = "山高く、水清し";
        layout.BoxSize = new Vector2(MeasureWidth("山高く") + 1, 0);
        Assert.Equal(["山高", "く、水", "清し"], GetLines(layout)); // closing punctuation never starts a line
        layout.Wrap = false;
        Assert.Single(GetLines(layout));
    }

    [Fact]
    public void A_soft_hyphen_is_visible_only_where_the_word_is_split()
    {
        var layout = new TextLayout { Text = "work\u00adgloves" };
        Assert.Equal(MeasureWidth("workgloves"), layout.MeasuredSize.X, 0.5f);
        layout.BoxSize = new Vector2(MeasureWidth("gloves") + 1, 0);
        Assert.Equal(["work\u00ad", "gloves"], GetLines(layout));
        Assert.Equal(MeasureWidth("work-"), layout.Lines[0].Width, 0.5f);
    }

    [Fact]
    public void Balanced_lines_have_similar_widths()
    {
        var layout = new TextLayout { Text = "aaa aaa aaa aaa aaa aaa", BoxSize = new Vector2(MeasureWidth("aaa aaa aaa aaa aaa") + 1, 0) };
        Assert.Equal(["aaa aaa aaa aaa aaa", "aaa"], GetLines(layout));
        layout.BalanceLines = true;
        Assert.Equal(["aaa aaa aaa", "aaa aaa aaa"], GetLines(layout));
    }

    [Fact]
    public void Text_that_doesnt_fit_shrinks_to_its_minimum_size_and_then_ends_in_an_ellipsis()
    {
        var layout = new TextLayout { Text = "one two three four", Wrap = false, MinFontSize = 14, BoxSize = new Vector2(MeasureWidth("one two three four") * 0.75f, 40) };
        Assert.InRange(layout.FittedFontSize, 20, 21.1f);
        Assert.True(layout.MeasuredSize.X <= layout.BoxSize.X);

        layout.BoxSize = new Vector2(MeasureWidth("one two"), 40);
        layout.Ellipsis = true;
        Assert.InRange(layout.FittedFontSize, 14, 14.5f);
        Assert.NotNull(layout.EllipsisGlyph);
        Assert.True(layout.MeasuredSize.X <= layout.BoxSize.X);
        layout.Text = "one";
        Assert.Equal(28, layout.FittedFontSize);
        Assert.Null(layout.EllipsisGlyph);

        layout = new TextLayout { Text = "one\ntwo\nthree\nfour", Ellipsis = true, BoxSize = new Vector2(200, 70) };
        Assert.Equal(2, layout.Lines.Length);
        Assert.Equal("one\ntwo".Length, layout.Items.ToArray().Count(static it => !it.IsHidden)); // dropped lines are hidden
    }

    [Fact]
    public void Color_tags_take_no_space()
    {
        var layout = new TextLayout { Text = "a<color=#FF0000>bc</color>d <b>" };
        Assert.Equal(MeasureWidth("abcd <b>"), layout.MeasuredSize.X, 0.5f); // unknown tags are shown as text
        Assert.Equal([null, Color.Red, Color.Red, null], layout.Items[..4].ToArray().Select(it => it.Color));
        layout.IsRichText = false;
        Assert.True(layout.MeasuredSize.X > MeasureWidth("abcd <b>") * 2);
    }

    [Fact]
    public void Caret_positions_map_back_to_their_text_index()
    {
        var layout = new TextLayout { Text = "one two ", BoxSize = new Vector2(300, 100), Align = TextAlign.Center, VerticalAlign = VerticalAlign.Middle };
        for (var i = 0; i <= layout.Text.Length; i++)
            Assert.Equal(i, layout.GetIndexAt(layout.GetCaretRect(i).Center + new Vector2(0.1f, 0)));
        Assert.True(layout.GetCaretRect(8).X > layout.GetCaretRect(7).X); // trailing spaces move the caret too
        Assert.Equal(50, layout.GetCaretRect(0).Center.Y, 0.5f);

        layout.Text = "one\ntwo";
        Assert.True(layout.GetCaretRect(4).Y < layout.GetCaretRect(3).Y);
        Assert.Equal(layout.GetCaretRect(0).X, layout.GetCaretRect(4).X, 20f);
        Assert.Equal(7, layout.GetIndexAt(new Vector2(290, 10)));
    }

    [Theory]
    [InlineData("Brave אבגד", "Brave דגבא")]
    [InlineData("אבג דה", "הד גבא")]
    [InlineData("אבג Fox 12!", "!Fox 12 גבא")]
    [InlineData("Fox אבג 12!", "Fox 12 גבא!")]
    [InlineData("1,250 אבג (30%)", "(30%) גבא 1,250")]
    [InlineData("Fox 3 (אב) x", "Fox 3 (בא) x")]
    [InlineData("אב\nFox אב", "באFox בא")]
    public void Bidirectional_text_is_reordered_for_display(string text, string expected)
    {
        var layout = new TextLayout { Text = text };
        layout.EnsureLayout();
        var letters = new List<(float Line, float X, char Letter)>();
        foreach (var item in layout.Items)
            if (text[item.Index] != '\n')
                letters.Add((-item.Y, item.X, item.Glyph == Fonts.FindGlyph(default, '(') ? '(' : item.Glyph == Fonts.FindGlyph(default, ')') ? ')' : text[item.Index]));
        letters.Sort();
        Assert.Equal(expected, string.Concat(letters.Select(static it => it.Letter)));
    }

    [Fact]
    public void Right_to_left_text_wraps_and_has_carets_and_ellipsis_on_the_left()
    {
        var layout = new TextLayout { Text = "אבגד הוזח", Wrap = false };
        for (var i = 0; i <= layout.Text.Length; i++)
            Assert.Equal(i, layout.GetIndexAt(layout.GetCaretRect(i).Center));
        Assert.True(layout.GetCaretRect(0).X > layout.GetCaretRect(9).X);
        (layout.Wrap, layout.BoxSize) = (true, new Vector2(MeasureWidth("אבגד") + 1, 0));
        Assert.Equal(["אבגד", "הוזח"], GetLines(layout));
        (layout.Wrap, layout.Ellipsis) = (false, true);
        layout.EnsureLayout();
        Assert.All(layout.Items.ToArray().Where(static it => !it.IsHidden), it => Assert.True(it.X > layout.EllipsisGlyph!.Value.Position.X));

        var (word, alone) = (new TextLayout { Text = "محمد" }, new TextLayout { Text = "م" });
        word.EnsureLayout();
        alone.EnsureLayout();
        Assert.Equal(Fonts.CanDisplay(word.Text), word.Items[0].Glyph != alone.Items[0].Glyph); // Arabic letters are joined
    }
}
