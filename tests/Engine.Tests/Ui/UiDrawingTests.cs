using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class UiDrawingTests : UiTest
{
    private static readonly Color Red = Color.Red, Green = Color.Green, Blue = new(0, 0, 1);

    private static Image Area(SceneObject parent, float x, float y, float width, float height, Color color)
    {
        var image = Box(parent, x, y, width, height).Object.Add<Image>();
        image.Color = color;
        return image;
    }

    /// <summary>Color at a screen position, with y pointing up.</summary>
    private static Color Seen(float x, float y)
    {
        HeadlessHost.Frames();
        return Picture.Take().At((int)x, (int)(Engine.Screen.Height - 1 - y));
    }

    [Fact]
    public void Children_lie_over_parents_later_siblings_over_earlier_ones_and_canvases_by_their_order()
    {
        var parent = Area(Screen, 0, 0, 100, 100, Red);
        Area(parent.Object, 0, 0, 50, 50, Green);
        var last = Area(Screen, 25, 0, 100, 10, Blue);
        Assert.Equal((Red, Green, Blue), (Seen(75, 75), Seen(25, 25), Seen(30, 5)));

        last.Object.MoveToFirst();
        Assert.Equal(Green, Seen(30, 5));

        var under = new SceneObject("under").Add<Canvas>();
        under.Order = -1;
        Area(under.Object, 0, 0, 200, 200, Blue);
        Assert.Equal((Red, Blue), (Seen(75, 75), Seen(150, 150)));
    }

    [Fact]
    public void Groups_fade_masks_cut_and_empty_images_show_nothing()
    {
        var panel = Box(Screen, 100, 100, 100, 100).Object;
        Area(panel, 50, 50, 100, 100, Red);
        panel.Add<Mask>();
        Assert.Equal((Red, Color.Black), (Seen(175, 175), Seen(225, 225)));

        panel.Add<UiGroup>().Alpha = 0.5f;
        Assert.Equal(0.5f, Seen(175, 175).R, 0.01f);

        var icon = Area(Screen, 0, 0, 50, 50, Red);
        icon.Sprite = null; // as after a failed sprite lookup
        Assert.Equal(Color.Black, Seen(25, 25));
    }

    private sealed class Actor : Visual
    {
        protected internal override void Draw(DrawList list) => list.Area(new Rect(-1, 0, 2, 1), Place, Green);
    }

    [Fact]
    public void Actors_stand_inside_a_screen_between_its_widgets_and_grow_with_it()
    {
        Area(Screen, 0, 0, 720, 1280, Red);
        var stage = new SceneObject("stage", Screen).Add<WorldView>();
        stage.Object.Position = new Vector2(300, 300);
        stage.Object.LocalScale = new Vector2(2);
        new SceneObject("actor", stage.Object).Add<Actor>().Object.LocalPosition = new Vector2(1, 0);
        Area(Screen, 440, 300, 20, 20, Blue);

        // One unit is 80 pixels, here scaled by 2: the actor is 160 pixels to the right of the stage's origin and 320 pixels
        // wide.
        Assert.Equal((Red, Green, Green, Red), (Seen(295, 310), Seen(305, 310), Seen(615, 455), Seen(625, 310)));
        Assert.Equal(Blue, Seen(450, 310));
    }

    [Fact]
    public void A_screen_at_rest_allocates_nothing()
    {
        for (var i = 0; i < 20; i++)
        {
            var button = Box(Screen, 0, i * 50, 300, 50).Object.Add<Button>();
            button.Object.Add<Row>();
            new SceneObject("label", button.Object).Add<Text>().Value = "Label " + i;
            Area(button.Object, 0, 0, 20, 20, Red);
        }
        new SceneObject("list", Screen).Add<ScrollView>();
        var list = new DrawList();
        Play(10);
        Assert.Equal(0, Allocated.By(() => Play(100)));

        void Play(int frames)
        {
            for (; frames > 0; frames--)
            {
                HeadlessHost.Frames();
                Renderer.Draw(list);
            }
        }
    }
}
