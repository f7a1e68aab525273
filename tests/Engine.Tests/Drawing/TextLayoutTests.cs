using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

/// <summary>Expected widths are measured rather than written down, because fonts differ between machines.</summary>
public sealed class TextLayoutTests
{
    private static float Width(string text) => new TextLayout { Text = text, Wrap = false }.Measured.X;

    private static string[] Lines(TextLayout layout)
    {
        var lines = new List<string>();
        foreach (var line in layout.Lines)
            lines.Add(layout.Text[line.Start..line.End].TrimEnd());
        return [.. lines];
    }

    [Fact]
    public void Lines_end_between_words_and_only_a_word_too_long_is_cut()
    {
        var layout = new TextLayout { Text = "one two three\nfour", Box = new Vector2(Width("one two") + 1, 0) };
        Assert.Equal(["one two", "three", "four"], Lines(layout));
        Assert.Equal(3 * 28 * 1.15f, layout.Measured.Y, 0.01f);

        layout.Text = "extraordinary";
        layout.Box = new Vector2(Width("extra") + 1, 0);
        Assert.Equal("extra", Lines(layout)[0]);
        layout.Text = "山高く、水清し";
        layout.Box = new Vector2(Width("山高く") + 1, 0);
        Assert.Equal(["山高", "く、水", "清し"], Lines(layout)); // closing punctuation never starts a line
        layout.Wrap = false;
        Assert.Single(Lines(layout));
    }

    [Fact]
    public void A_long_word_parts_with_a_hyphen_that_shows_only_there()
    {
        var layout = new TextLayout { Text = "work\u00adgloves" };
        Assert.Equal(Width("workgloves"), layout.Measured.X, 0.5f);
        layout.Box = new Vector2(Width("gloves") + 1, 0);
        Assert.Equal(["work\u00ad", "gloves"], Lines(layout));
        Assert.Equal(Width("work-"), layout.Lines[0].Width, 0.5f);
    }

    [Fact]
    public void Balanced_lines_are_of_like_length()
    {
        var layout = new TextLayout { Text = "aaa aaa aaa aaa aaa aaa", Box = new Vector2(Width("aaa aaa aaa aaa aaa") + 1, 0) };
        Assert.Equal(["aaa aaa aaa aaa aaa", "aaa"], Lines(layout));
        layout.Balance = true;
        Assert.Equal(["aaa aaa aaa", "aaa aaa aaa"], Lines(layout));
    }

    [Fact]
    public void Text_without_room_shrinks_to_its_smallest_size_and_then_ends_in_dots()
    {
        var layout = new TextLayout { Text = "one two three four", Wrap = false, MinSize = 14, Box = new Vector2(Width("one two three four") * 0.75f, 40) };
        Assert.InRange(layout.FittedSize, 20, 21.1f);
        Assert.True(layout.Measured.X <= layout.Box.X);

        layout.Box = new Vector2(Width("one two"), 40);
        layout.Ellipsis = true;
        Assert.InRange(layout.FittedSize, 14, 14.5f);
        Assert.NotNull(layout.Dots);
        Assert.True(layout.Measured.X <= layout.Box.X);
        layout.Text = "one";
        Assert.Equal(28, layout.FittedSize);
        Assert.Null(layout.Dots);

        layout = new TextLayout { Text = "one\ntwo\nthree\nfour", Ellipsis = true, Box = new Vector2(200, 70) };
        Assert.Equal(2, layout.Lines.Length);
        Assert.Equal("one\ntwo".Length, layout.Placed.ToArray().Count(static it => !it.Hidden)); // dropped lines are hidden
    }

    [Fact]
    public void Tags_colour_letters_and_take_no_room()
    {
        var layout = new TextLayout { Text = "a<color=#FF0000>bc</color>d <b>" };
        Assert.Equal(Width("abcd <b>"), layout.Measured.X, 0.5f); // unknown tags are shown as text
        Assert.Equal([null, Color.Red, Color.Red, null], layout.Placed[..4].ToArray().Select(it => it.Color));
        layout.Rich = false;
        Assert.True(layout.Measured.X > Width("abcd <b>") * 2);
    }

    [Fact]
    public void Carets_stand_where_a_finger_finds_them()
    {
        var layout = new TextLayout { Text = "one two ", Box = new Vector2(300, 100), Align = TextAlign.Center, Anchor = TextAnchor.Middle };
        for (var i = 0; i <= layout.Text.Length; i++)
            Assert.Equal(i, layout.IndexAt(layout.CaretAt(i).Center + new Vector2(0.1f, 0)));
        Assert.True(layout.CaretAt(8).X > layout.CaretAt(7).X); // trailing spaces move the caret too
        Assert.Equal(50, layout.CaretAt(0).Center.Y, 0.5f);

        layout.Text = "one\ntwo";
        Assert.True(layout.CaretAt(4).Y < layout.CaretAt(3).Y);
        Assert.Equal(layout.CaretAt(0).X, layout.CaretAt(4).X, 20f);
        Assert.Equal(7, layout.IndexAt(new Vector2(290, 10)));
    }

    [Theory]
    [InlineData("Brave אבגד", "Brave דגבא")]
    [InlineData("אבג דה", "הד גבא")]
    [InlineData("אבג Fox 12!", "!Fox 12 גבא")]
    [InlineData("Fox אבג 12!", "Fox 12 גבא!")]
    [InlineData("1,250 אבג (30%)", "(30%) גבא 1,250")]
    [InlineData("Fox 3 (אב) x", "Fox 3 (בא) x")]
    [InlineData("אב\nFox אב", "באFox בא")]
    public void Hebrew_and_Arabic_are_read_from_the_right_and_all_else_from_the_left(string text, string seen)
    {
        var layout = new TextLayout { Text = text };
        layout.Prepare();
        var letters = new List<(float Line, float X, char Letter)>();
        foreach (var item in layout.Placed)
            if (text[item.Index] != '\n')
                letters.Add((-item.Y, item.X, item.Letter == Fonts.Find(default, '(') ? '(' : item.Letter == Fonts.Find(default, ')') ? ')' : text[item.Index]));
        letters.Sort();
        Assert.Equal(seen, string.Concat(letters.Select(static it => it.Letter)));
    }

    [Fact]
    public void A_text_from_the_right_breaks_ends_and_takes_carets_at_its_left()
    {
        var layout = new TextLayout { Text = "אבגד הוזח", Wrap = false };
        for (var i = 0; i <= layout.Text.Length; i++)
            Assert.Equal(i, layout.IndexAt(layout.CaretAt(i).Center));
        Assert.True(layout.CaretAt(0).X > layout.CaretAt(9).X);
        (layout.Wrap, layout.Box) = (true, new Vector2(Width("אבגד") + 1, 0));
        Assert.Equal(["אבגד", "הוזח"], Lines(layout));
        (layout.Wrap, layout.Ellipsis) = (false, true);
        layout.Prepare();
        Assert.All(layout.Placed.ToArray().Where(static it => !it.Hidden), it => Assert.True(it.X > layout.Dots!.Value.At.X));

        var (word, alone) = (new TextLayout { Text = "محمد" }, new TextLayout { Text = "م" });
        word.Prepare();
        alone.Prepare();
        Assert.Equal(Fonts.CanWrite(word.Text), word.Placed[0].Letter != alone.Placed[0].Letter); // Arabic letters are joined
    }
}
