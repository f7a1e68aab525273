using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class UiDrawingTests : UiTestBase
{
    private static readonly Color Red = Color.Red, Green = Color.Green, Blue = new(0, 0, 1);

    private static Image AddImage(SceneObject parent, float x, float y, float width, float height, Color color)
    {
        var image = AddBox(parent, x, y, width, height).Object.Add<Image>();
        image.Color = color;
        return image;
    }

    /// <summary>Color at a screen position, with y pointing up.</summary>
    private static Color GetColor(float x, float y)
    {
        HeadlessHost.RunFrames();
        return Screenshot.Take().GetPixel((int)x, (int)(Engine.Screen.Height - 1 - y));
    }

    [Fact]
    public void Children_are_drawn_over_parents_later_siblings_over_earlier_ones_and_canvases_by_order()
    {
        var parent = AddImage(Screen, 0, 0, 100, 100, Red);
        AddImage(parent.Object, 0, 0, 50, 50, Green);
        var last = AddImage(Screen, 25, 0, 100, 10, Blue);
        Assert.Equal((Red, Green, Blue), (GetColor(75, 75), GetColor(25, 25), GetColor(30, 5)));

        last.Object.SetAsFirstSibling();
        Assert.Equal(Green, GetColor(30, 5));

        var under = new SceneObject("under").Add<Canvas>();
        under.Order = -1;
        AddImage(under.Object, 0, 0, 200, 200, Blue);
        Assert.Equal((Red, Blue), (GetColor(75, 75), GetColor(150, 150)));
    }

    [Fact]
    public void Groups_fade_masks_clip_and_images_without_a_sprite_are_invisible()
    {
        var panel = AddBox(Screen, 100, 100, 100, 100).Object;
        AddImage(panel, 50, 50, 100, 100, Red);
        panel.Add<Mask>();
        Assert.Equal((Red, Color.Black), (GetColor(175, 175), GetColor(225, 225)));

        panel.Add<UiGroup>().Alpha = 0.5f;
        Assert.Equal(0.5f, GetColor(175, 175).R, 0.01f);

        var icon = AddImage(Screen, 0, 0, 50, 50, Red);
        icon.Sprite = null; // as after a failed sprite lookup
        Assert.Equal(Color.Black, GetColor(25, 25));
    }

    private sealed class GreenVisual : Visual
    {
        protected internal override void Draw(DrawList list) => list.AddRect(new Rect(-1, 0, 2, 1), WorldMatrix, Green);
    }

    [Fact]
    public void World_visuals_inside_a_screen_are_drawn_between_its_widgets_and_scale_with_it()
    {
        AddImage(Screen, 0, 0, 720, 1280, Red);
        var stage = new SceneObject("stage", Screen).Add<WorldView>();
        stage.Object.Position = new Vector2(300, 300);
        stage.Object.LocalScale = new Vector2(2);
        new SceneObject("actor", stage.Object).Add<GreenVisual>().Object.LocalPosition = new Vector2(1, 0);
        AddImage(Screen, 440, 300, 20, 20, Blue);

        // One unit is 80 pixels, here scaled by 2: the actor is 160 pixels to the right of the stage's origin and 320 pixels
        // wide.
        Assert.Equal((Red, Green, Green, Red), (GetColor(295, 310), GetColor(305, 310), GetColor(615, 455), GetColor(625, 310)));
        Assert.Equal(Blue, GetColor(450, 310));
    }

    [Fact]
    public void An_idle_screen_allocates_nothing()
    {
        for (var i = 0; i < 20; i++)
        {
            var button = AddBox(Screen, 0, i * 50, 300, 50).Object.Add<Button>();
            button.Object.Add<Row>();
            new SceneObject("label", button.Object).Add<Text>().Value = "Label " + i;
            AddImage(button.Object, 0, 0, 20, 20, Red);
        }
        new SceneObject("list", Screen).Add<ScrollView>();
        var list = new DrawList();
        Play(10);
        Assert.Equal(0, AllocationMeter.Measure(() => Play(100)));

        void Play(int frames)
        {
            for (; frames > 0; frames--)
            {
                HeadlessHost.RunFrames();
                Renderer.Draw(list);
            }
        }
    }
}
