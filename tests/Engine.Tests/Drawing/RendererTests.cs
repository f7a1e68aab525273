using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

public sealed class RendererTests : IDisposable
{
    private readonly PaintBox _box = new();

    public void Dispose() => _box.Dispose();

    private static SpriteRenderer Put(string sprite, Vector2 at, SceneObject? parent = null)
    {
        var it = new SceneObject(sprite, parent) { LocalPosition = at }.Add<SpriteRenderer>();
        it.Sprite = PaintBox.Sprite(sprite);
        it.Mode = SpriteMode.Stretched;
        return it;
    }

    private static Color Middle() => PaintBox.At(Picture.Take(), 360, 640);

    [Fact]
    public void Who_covers_whom_follows_layer_then_order_then_foot_then_age()
    {
        var red = Put("red", new Vector2(0, 0.2f));
        var green = Put("green", Vector2.Zero);
        PaintBox.AssertLike(Color.Green, Middle());

        red.ByFoot = green.ByFoot = true;
        PaintBox.AssertLike(Color.Green, Middle());
        red.Object.LocalPosition = new Vector2(0, -0.2f);
        PaintBox.AssertLike(Color.Red, Middle());

        green.Order = 1;
        PaintBox.AssertLike(Color.Green, Middle());
        red.SortLayer = new SortLayer(1);
        PaintBox.AssertLike(Color.Red, Middle());
        red.Enabled = false;
        PaintBox.AssertLike(Color.Green, Middle());
    }

    [Fact]
    public void Bodies_are_seen_between_their_steps_with_all_that_hangs_on_them()
    {
        var body = new SceneObject("body") { LocalPosition = new Vector2(3, 0) };
        var red = Put("red", Vector2.Zero, body);
        PaintBox.AssertLike(Color.Black, Middle());
        body.SeenOffset = new Vector2(-3, 0);
        PaintBox.AssertLike(Color.Red, Middle());
        Assert.Equal(Vector2.Zero, red.Object.SeenPosition);
        Assert.Equal(new Vector2(3, 0), red.Object.Position);
    }

    [Fact]
    public void A_few_pages_are_read_ahead_until_somebody_takes_them_and_none_that_is_in_use()
    {
        string[] names = ["white_9", "white_4", "white_7", "white_2", "white_3"];
        Renderer.LoadAhead(names);
        Wait(names[2]);
        Assert.False(PagePixels.IsReady(Page(names[3])));
        foreach (var name in names)
            Take(name);
        Renderer.LoadAhead([.. names, "white_5"]);
        Take("white_5"); // pages in use don't count towards the preload limit

        static AtlasPage Page(string name) => Assets.Pages.Single(page => page.Name == name);

        static void Wait(string name) => Assert.True(SpinWait.SpinUntil(() => PagePixels.IsReady(Page(name)), 10_000), name);

        static void Take(string name)
        {
            Wait(name);
            using var pixels = PagePixels.Take(Page(name));
            Assert.False(pixels.All.ContainsAnyExcept(Color.White.Packed));
        }
    }

    [Fact]
    public void The_camera_turns_places_of_the_world_into_places_of_the_screen_and_back()
    {
        var camera = new SceneObject("camera") { LocalPosition = new Vector2(2, -1) }.Add<Camera>();
        Assert.Same(camera, Camera.Main);
        Assert.Equal(Screen.Size / 2, camera.ToScreen(new Vector2(2, -1)));
        Assert.Equal(new Vector2(360 + 80, 640), camera.ToScreen(new Vector2(3, -1)));
        Assert.Equal(new Vector2(9, 16), camera.Max - camera.Min);

        camera.Size = 4;
        Assert.Equal(new Vector2(360 + 160, 640), camera.ToScreen(new Vector2(3, -1)));
        Assert.Equal(new Vector2(3, -1), camera.ToWorld(new Vector2(520, 640)));
        Put("red", new Vector2(3, -1));
        PaintBox.AssertLike(Color.Red, PaintBox.At(Picture.Take(), 520, 640));
    }

    [Fact]
    public void Particles_come_in_bursts_and_streams_and_obey_the_clock_they_are_given()
    {
        Particles Make(bool unscaled) => new SceneObject("sparks").Add(new Particles
        {
            Sprite = PaintBox.Sprite("red"),
            Burst = 10,
            Rate = 60,
            Duration = 0.5f,
            Life = new Between(1, 1),
            Unscaled = unscaled,
        });
        var (scaled, real) = (Make(false), Make(true));
        Assert.Equal(10, scaled.Count);
        Time.Scale = 0;
        HeadlessHost.Run(0.25f);
        Assert.Equal(10, scaled.Count);
        Assert.InRange(real.Count, 23, 26);

        Time.Scale = 1;
        HeadlessHost.Run(0.6f);
        Assert.False(scaled.Playing);
        Assert.InRange(scaled.Count, 38, 41);
        HeadlessHost.Run(1.1f);
        Assert.Equal(0, scaled.Count);

        scaled.Play();
        scaled.Object.SetActive(false);
        Assert.Equal(0, scaled.Count);
    }

    private sealed class Smudge : Visual
    {
        protected internal override void Draw(DrawList list)
        {
            list.Tint = Color.Black;
            list.PushClip(default, Place);
            throw new InvalidOperationException("out of ink");
        }
    }

    [Fact]
    public void Who_fails_to_draw_spoils_nobody_elses_picture()
    {
        var (sink, errors) = (Log.Sink, 0);
        Log.Sink = (_, _, _) => errors++;
        new SceneObject("smudge").Add<Smudge>();
        Put("red", Vector2.Zero);
        PaintBox.AssertLike(Color.Red, Middle());
        PaintBox.AssertLike(Color.Red, Middle());
        Log.Sink = sink;
        Assert.Equal(1, errors); // a repeated error is logged only once per second
    }
}
