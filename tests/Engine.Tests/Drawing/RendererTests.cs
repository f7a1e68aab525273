using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

public sealed class RendererTests : IDisposable
{
    private readonly SpriteFixture _sprites = new();

    public void Dispose() => _sprites.Dispose();

    private static SpriteRenderer AddSprite(string sprite, Vector2 position, SceneObject? parent = null)
    {
        var it = new SceneObject(sprite, parent) { LocalPosition = position }.Add<SpriteRenderer>();
        it.Sprite = SpriteFixture.GetSprite(sprite);
        it.Mode = SpriteMode.Stretched;
        return it;
    }

    private static Color GetCenterColor() => SpriteFixture.GetColor(Screenshot.Take(), 360, 640);

    [Fact]
    public void Sprites_are_sorted_by_layer_then_order_then_lower_edge_then_age()
    {
        var red = AddSprite("red", new Vector2(0, 0.2f));
        var green = AddSprite("green", Vector2.Zero);
        SpriteFixture.AssertSimilar(Color.Green, GetCenterColor());

        red.SortByY = green.SortByY = true;
        SpriteFixture.AssertSimilar(Color.Green, GetCenterColor());
        red.Object.LocalPosition = new Vector2(0, -0.2f);
        SpriteFixture.AssertSimilar(Color.Red, GetCenterColor());

        green.Order = 1;
        SpriteFixture.AssertSimilar(Color.Green, GetCenterColor());
        red.SortLayer = new SortLayer(1);
        SpriteFixture.AssertSimilar(Color.Red, GetCenterColor());
        red.Enabled = false;
        SpriteFixture.AssertSimilar(Color.Green, GetCenterColor());
    }

    [Fact]
    public void Children_of_a_body_are_drawn_at_its_interpolated_position()
    {
        var body = new SceneObject("body") { LocalPosition = new Vector2(3, 0) };
        var red = AddSprite("red", Vector2.Zero, body);
        SpriteFixture.AssertSimilar(Color.Black, GetCenterColor());
        body.RenderOffset = new Vector2(-3, 0);
        SpriteFixture.AssertSimilar(Color.Red, GetCenterColor());
        Assert.Equal(Vector2.Zero, red.Object.RenderPosition);
        Assert.Equal(new Vector2(3, 0), red.Object.Position);
    }

    [Fact]
    public void A_few_unused_atlas_pages_are_preloaded()
    {
        string[] names = ["white_9", "white_4", "white_7", "white_2", "white_3"];
        Renderer.PreloadPages(names);
        Wait(names[2]);
        Assert.False(PageMipmaps.IsPreloaded(Page(names[3])));
        foreach (var name in names)
            Take(name);
        Renderer.PreloadPages([.. names, "white_5"]);
        Take("white_5"); // pages that have been taken don't count toward the preload limit

        static AtlasPage Page(string name) => Assets.Pages.Single(page => page.Name == name);

        static void Wait(string name) => Assert.True(SpinWait.SpinUntil(() => PageMipmaps.IsPreloaded(Page(name)), 10_000), name);

        static void Take(string name)
        {
            Wait(name);
            using var pixels = PageMipmaps.TakeOrLoad(Page(name));
            Assert.False(pixels.Pixels.ContainsAnyExcept(Color.White.PackedValue));
        }
    }

    [Fact]
    public void The_camera_converts_between_world_and_screen_positions()
    {
        var camera = new SceneObject("camera") { LocalPosition = new Vector2(2, -1) }.Add<Camera>();
        Assert.Same(camera, Camera.Main);
        Assert.Equal(Screen.Size / 2, camera.ToScreen(new Vector2(2, -1)));
        Assert.Equal(new Vector2(360 + 80, 640), camera.ToScreen(new Vector2(3, -1)));
        Assert.Equal(new Vector2(9, 16), camera.Max - camera.Min);

        camera.Size = 4;
        Assert.Equal(new Vector2(360 + 160, 640), camera.ToScreen(new Vector2(3, -1)));
        Assert.Equal(new Vector2(3, -1), camera.ToWorld(new Vector2(520, 640)));
        AddSprite("red", new Vector2(3, -1));
        SpriteFixture.AssertSimilar(Color.Red, SpriteFixture.GetColor(Screenshot.Take(), 520, 640));
    }

    [Fact]
    public void Particles_are_emitted_in_bursts_and_at_a_rate_in_scaled_or_real_time()
    {
        Particles Make(bool unscaled) => new SceneObject("sparks").Add(new Particles
        {
            Sprite = SpriteFixture.GetSprite("red"),
            BurstCount = 10,
            Rate = 60,
            Duration = 0.5f,
            Lifetime = new RandomRange(1, 1),
            IgnoreTimeScale = unscaled,
        });
        var (scaled, real) = (Make(false), Make(true));
        Assert.Equal(10, scaled.Count);
        Time.Scale = 0;
        HeadlessHost.RunFor(0.25f);
        Assert.Equal(10, scaled.Count);
        Assert.InRange(real.Count, 23, 26);

        Time.Scale = 1;
        HeadlessHost.RunFor(0.6f);
        Assert.False(scaled.IsPlaying);
        Assert.InRange(scaled.Count, 38, 41);
        HeadlessHost.RunFor(1.1f);
        Assert.Equal(0, scaled.Count);

        scaled.Play();
        scaled.Object.SetActive(false);
        Assert.Equal(0, scaled.Count);
    }

    private sealed class ThrowingVisual : Visual
    {
        protected internal override void Draw(DrawList list)
        {
            list.Tint = Color.Black;
            list.PushClip(default, WorldMatrix);
            throw new InvalidOperationException("out of ink");
        }
    }

    [Fact]
    public void A_visual_that_throws_while_drawing_doesnt_affect_the_others()
    {
        var (sink, errors) = (Log.Sink, 0);
        Log.Sink = (_, _, _) => errors++;
        new SceneObject("smudge").Add<ThrowingVisual>();
        AddSprite("red", Vector2.Zero);
        SpriteFixture.AssertSimilar(Color.Red, GetCenterColor());
        SpriteFixture.AssertSimilar(Color.Red, GetCenterColor());
        Log.Sink = sink;
        Assert.Equal(1, errors); // a repeated error is logged only once per second
    }
}
