using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class ScrollTests : UiTestBase
{
    private readonly ScrollView _scroll;
    private readonly List<Vector2> _changes = [];

    public ScrollTests()
    {
        var window = AddBox(Screen, 100, 100, 400, 500).Object;
        var content = new SceneObject("content", window, active: false).Add<Column>();
        for (var i = 0; i < 10; i++)
            AddItem(content.Object, 300, 100);
        content.Object.SetActive(true);
        _scroll = window.Add<ScrollView>();
        HeadlessHost.RunFrames(2);
        _scroll.Changed += _changes.Add;
    }

    private float ContentTop => GetBounds(_scroll.Content!).Y;

    [Fact]
    public void Content_starts_at_the_top_and_is_as_high_as_its_children()
    {
        Assert.Equal((0, 0, 400, 1000), GetBounds(_scroll.Content!));
        Assert.Equal(1, _scroll.VerticalPosition);

        _scroll.VerticalPosition = 0;
        Assert.Equal(-500, ContentTop);
        HeadlessHost.RunFrames(2);
        Assert.Equal([new Vector2(0, 0)], _changes);
    }

    [Fact]
    public void Setting_the_position_respects_content_added_in_the_same_frame()
    {
        for (var i = 0; i < 5; i++)
            AddItem(_scroll.Content!.Object, 300, 100);
        _scroll.VerticalPosition = 0;
        Assert.Equal(-1000, ContentTop);
    }

    [Fact]
    public void A_drag_scrolls_with_inertia_until_the_next_touch()
    {
        Drag(new Vector2(300, 200), new Vector2(300, 300), frames: 20);
        var released = ContentTop;
        Assert.InRange(released, -100, -80);
        HeadlessHost.RunFrames(10);
        Assert.True(ContentTop < released - 10);
        Assert.True(_scroll.Velocity.Y > 0);

        var clickCount = 0;
        foreach (var item in _scroll.Content!.Object.Children)
            item.Add<Button>().AddClickHandler(() => clickCount++);
        MovePointer(300, 300);
        var held = ContentTop;
        HeadlessHost.RunFrames(10);
        Assert.Equal(held, ContentTop);
        Release(300, 300);
        HeadlessHost.RunFrames(10);
        Assert.Equal((held, 0), (ContentTop, clickCount));
        Tap(300, 300);
        Assert.Equal(1, clickCount);
    }

    [Fact]
    public void Overscrolling_meets_resistance_and_springs_back()
    {
        Drag(new Vector2(300, 500), new Vector2(300, 200), frames: 10, release: false);
        Assert.InRange(ContentTop, 50, 200);
        HeadlessHost.RunFor(0.5f); // without moving, so that releasing adds no velocity
        Release(300, 200);
        HeadlessHost.RunFor(1);
        Assert.Equal(0, ContentTop);

        _scroll.IsElastic = false;
        Drag(new Vector2(300, 500), new Vector2(300, 200), release: false);
        Assert.Equal(0, ContentTop);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_even_while_the_game_is_paused()
    {
        Time.Scale = 0;
        Input.FeedPointer(new Vector2(300, 300), false);
        Input.FeedWheel(-2);
        HeadlessHost.RunFor(1);
        Assert.InRange(ContentTop, -225, -215);
        Input.FeedWheel(50);
        HeadlessHost.RunFor(1);
        Assert.Equal(0, ContentTop);
    }

    [Fact]
    public void After_content_is_removed_the_remainder_scrolls_into_view()
    {
        _scroll.VerticalPosition = 0;
        HeadlessHost.RunFrames(2);
        for (var i = 0; i < 7; i++)
            _scroll.Content!.Object.Children[i].SetActive(false);
        HeadlessHost.RunFrames(2);
        Assert.Equal((0, 300), (ContentTop, _scroll.Content!.Height));
    }

    [Fact]
    public void A_horizontal_list_is_as_wide_as_its_items_and_starts_at_the_left()
    {
        var window = AddBox(Screen, 0, 700, 300, 100).Object;
        var row = new SceneObject("row", window).Add<Row>();
        for (var i = 0; i < 5; i++)
            AddItem(row.Object, 100, 80);
        var strip = window.Add(new ScrollView { Horizontal = true, Vertical = false });
        HeadlessHost.RunFrames(2);
        Assert.Equal((0, 0, 500, 100), GetBounds(strip.Content!));

        Drag(new Vector2(200, 750), new Vector2(100, 750), frames: 30, release: false);
        Assert.Equal(-88, GetBounds(strip.Content!).X, 1f);
        strip.HorizontalPosition = 1;
        Assert.Equal(-200, GetBounds(strip.Content!).X);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_a_horizontal_list_only_outside_of_a_vertical_one()
    {
        ScrollView AddHorizontalList(SceneObject parent)
        {
            var list = AddBox(parent, 0, 0, 300, 100).Object;
            AddItem(list, 900, 100);
            return list.Add(new ScrollView { Horizontal = true, Vertical = false });
        }
        void TurnWheelOver(ScrollView over)
        {
            var at = over.Viewport.WorldRect.Center;
            MovePointer(at.X, at.Y, down: false);
            Input.FeedWheel(-2);
            HeadlessHost.RunFor(1);
        }
        var (inner, alone) = (AddHorizontalList(_scroll.Content!.Object.Children[0]), AddHorizontalList(Screen));
        TurnWheelOver(inner);
        Assert.True(ContentTop < -100 && inner.Offset.X == 0);
        TurnWheelOver(alone);
        Assert.True(alone.Offset.X > 100);
    }
}
