using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

public sealed class DrawListTests : IDisposable
{
    private static readonly Matrix3x2 NoTransform = Matrix3x2.Identity;
    private static readonly Rect Box = new(100, 100, 100, 100);

    private readonly SpriteFixture _sprites = new();
    private readonly DrawList _list = new();

    public void Dispose() => _sprites.Dispose();

    [Fact]
    public void Sprites_of_up_to_eight_pages_share_a_batch_in_any_order()
    {
        for (var i = 0; i < 80; i++)
            _list.AddStretchedSprite(SpriteFixture.GetSprite(i * 3 % Batch.MaxPages), new Rect(i, i, 10, 10), NoTransform, Color.White);
        Assert.Single(_list.Batches.ToArray());

        _list.AddStretchedSprite(SpriteFixture.GetSprite(Batch.MaxPages), new Rect(0, 0, 10, 10), NoTransform, Color.White);
        Assert.Equal(2, _list.Batches.Length);
        Assert.Equal(81, _list.QuadCount);

        var frugal = new DrawList { MaxPagesPerBatch = 1 };
        for (var i = 0; i < 6; i++)
            frugal.AddStretchedSprite(SpriteFixture.GetSprite(i / 2), new Rect(i, i, 10, 10), NoTransform, Color.White);
        Assert.Equal(3, frugal.Batches.Length);
    }

    [Fact]
    public void Invisible_quads_are_skipped_and_nested_clips_intersect()
    {
        _list.PushClip(Box, NoTransform);
        _list.PushClip(new Rect(150, 0, 500, 500), NoTransform);
        Assert.Equal(new Rect(150, 100, 50, 100), _list.ClipRect);
        _list.AddRect(new Rect(100, 100, 40, 40), NoTransform, Color.Red);
        _list.AddRect(Screen.Bounds, NoTransform, Color.Red.Fade(0));
        Assert.Equal(0, _list.QuadCount);

        _list.AddRect(Screen.Bounds, NoTransform, Color.Red);
        _list.PopClip();
        _list.PopClip();
        var screenshot = Screenshot.Render(_list);
        SpriteFixture.AssertSimilar(Color.Red, SpriteFixture.GetColor(screenshot, 151, 101));
        SpriteFixture.AssertSimilar(Color.Black, SpriteFixture.GetColor(screenshot, 149, 101));
        SpriteFixture.AssertSimilar(Color.Black, SpriteFixture.GetColor(screenshot, 151, 201));
        Assert.Equal(Screen.Bounds, _list.ClipRect);
    }

    [Fact]
    public void Gradients_can_start_transparent()
    {
        var transparent = Color.Red.Fade(0);
        _list.AddRect(Box, NoTransform, transparent, transparent, Color.Red, Color.Red);
        _list.AddTriangle(NoTransform, new Vector2(300, 100), transparent, new Vector2(400, 100), transparent, new Vector2(350, 200), Color.Red);
        var screenshot = Screenshot.Render(_list);
        SpriteFixture.AssertSimilar(new Color(0.5f, 0, 0), SpriteFixture.GetColor(screenshot, 150, 150));
        SpriteFixture.AssertSimilar(new Color(0.5f, 0, 0), SpriteFixture.GetColor(screenshot, 350, 150));
    }

    [Theory]
    [InlineData(FillFrom.Left, 0.25f, "x..x..")]
    [InlineData(FillFrom.Right, 0.6f, ".xx.xx")]
    [InlineData(FillFrom.Top, 0.5f, "xxx...")]
    [InlineData(FillFrom.Bottom, 0.5f, "...xxx")]
    [InlineData(FillFrom.Clockwise, 0.3f, ".xx...")]
    [InlineData(FillFrom.CounterClockwise, 0.3f, "x.....")]
    [InlineData(FillFrom.Clockwise, 0.85f, ".xxxxx")]
    [InlineData(FillFrom.Clockwise, 1f, "xxxxxx")]
    public void A_filled_sprite_shows_the_given_fraction(FillFrom from, float fraction, string expected)
    {
        _list.AddFilledSprite(SpriteFixture.GetSprite("red"), Box, NoTransform, Color.White, fraction, from);
        var screenshot = Screenshot.Render(_list);
        var actual = "";
        foreach (var y in (float[])[180, 120])
            foreach (var x in (float[])[110, 152, 190])
                actual += SpriteFixture.GetColor(screenshot, x, y).R > 0.5f ? 'x' : '.';
        Assert.Equal(expected, actual);
    }

    [Fact]
    public void Colors_effects_and_materials_change_the_drawn_pixels()
    {
        var red = SpriteFixture.GetSprite("red");
        void Draw(float x, Color color, ColorEffects effects) => _list.AddStretchedSprite(red, new Rect(x, 0, 10, 10), NoTransform, color, effects);
        _list.AddRect(new Rect(0, 0, 720, 10), NoTransform, new Color(0, 0, 1));
        Draw(0, Color.White, default);
        Draw(10, new Color(0.5f, 1, 1), default);
        Draw(20, Color.White.Fade(0.5f), default);
        Draw(30, Color.White, new ColorEffects(Flash: 0.5f));
        Draw(40, Color.White, new ColorEffects(Desaturation: 1));
        Draw(50, Color.White, new ColorEffects(Glow: 1));
        _list.Tint = Color.White.Fade(0.5f);
        Draw(60, Color.White, default);
        _list.Tint = Color.White;
        _list.Material = new Material("fill") { FillColor = Color.Green };
        _list.Material[Material.FillPhase] = 0.5f;
        Draw(70, Color.White, default);

        var screenshot = Screenshot.Render(_list);
        Color[] expected = [Color.Red, new(0.5f, 0, 0), new(0.5f, 0, 0.5f), new(1, 0.5f, 0.5f), new(0.3f, 0.3f, 0.3f), new(1, 0, 1), new(0.5f, 0, 0.5f), new(0.5f, 0.5f, 0)];
        for (var i = 0; i < expected.Length; i++)
            SpriteFixture.AssertSimilar(expected[i], SpriteFixture.GetColor(screenshot, i * 10 + 5, 5));
    }

    [Fact]
    public void Transparent_text_reuses_its_texture_while_it_scales_and_moves()
    {
        var text = new TextLayout { Text = "Grumble", OutlineWidth = 0.1f };
        for (var i = 0; i < 20; i++)
            _list.AddText(text, Matrix3x2.CreateScale(0.5f + i * 0.1f) * Matrix3x2.CreateTranslation(i * 3.3f, 200), Color.White.Fade(0.5f));
        Assert.Equal(20, _list.QuadCount);
        Assert.Single(_list.Vertices.ToArray().Chunk(4).DistinctBy(static quad => quad[0].TextureCoordinates));
    }

    [Theory]
    [InlineData("#f00", 1, 0, 0, 1)]
    [InlineData("#0f08", 0, 1, 0, 8 / 15f)]
    [InlineData("#2a1d33", 42 / 255f, 29 / 255f, 51 / 255f, 1)]
    [InlineData("#2a1d3380", 42 / 255f, 29 / 255f, 51 / 255f, 128 / 255f)]
    public void Colors_are_written_as_in_CSS(string text, float r, float g, float b, float a)
    {
        Assert.Equal(new Color(r, g, b, a), Color.Parse(text));
        Assert.False(Color.TryParse(text.AsSpan(1), out _));
        Assert.False(Color.TryParse($"{text}g", out _));
    }
}
