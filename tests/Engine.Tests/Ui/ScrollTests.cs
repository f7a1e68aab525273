using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class ScrollTests : UiTest
{
    private readonly ScrollView _scroll;
    private readonly List<Vector2> _changes = [];

    public ScrollTests()
    {
        var window = Box(Screen, 100, 100, 400, 500).Object;
        var content = new SceneObject("content", window, active: false).Add<Column>();
        for (var i = 0; i < 10; i++)
            Item(content.Object, 300, 100);
        content.Object.SetActive(true);
        _scroll = window.Add<ScrollView>();
        HeadlessHost.Frames(2);
        _scroll.Changed += _changes.Add;
    }

    private float First => Seen(_scroll.Content!).Y;

    [Fact]
    public void Content_begins_at_the_top_and_is_as_high_as_its_children()
    {
        Assert.Equal((0, 0, 400, 1000), Seen(_scroll.Content!));
        Assert.Equal(1, _scroll.VerticalPosition);

        _scroll.VerticalPosition = 0;
        Assert.Equal(-500, First);
        HeadlessHost.Frames(2);
        Assert.Equal([new Vector2(0, 0)], _changes);
    }

    [Fact]
    public void A_position_set_right_after_filling_counts_what_is_new()
    {
        for (var i = 0; i < 5; i++)
            Item(_scroll.Content!.Object, 300, 100);
        _scroll.VerticalPosition = 0;
        Assert.Equal(-1000, First);
    }

    [Fact]
    public void The_finger_pushes_it_and_it_runs_on_until_it_is_touched()
    {
        Drag(new Vector2(300, 200), new Vector2(300, 300), frames: 20);
        var released = First;
        Assert.InRange(released, -100, -80);
        HeadlessHost.Frames(10);
        Assert.True(First < released - 10);
        Assert.True(_scroll.Velocity.Y > 0);

        var bought = 0;
        foreach (var ware in _scroll.Content!.Object.Children)
            ware.Add<Button>().AddClick(() => bought++);
        Finger(300, 300);
        var held = First;
        HeadlessHost.Frames(10);
        Assert.Equal(held, First);
        Lift(300, 300);
        HeadlessHost.Frames(10);
        Assert.Equal((held, 0), (First, bought));
        Tap(300, 300);
        Assert.Equal(1, bought);
    }

    [Fact]
    public void Pulled_over_its_end_it_gives_less_and_springs_back()
    {
        Drag(new Vector2(300, 500), new Vector2(300, 200), frames: 10, lift: false);
        Assert.InRange(First, 50, 200);
        HeadlessHost.Run(0.5f); // without moving, so that releasing adds no velocity
        Lift(300, 200);
        HeadlessHost.Run(1);
        Assert.Equal(0, First);

        _scroll.Elastic = false;
        Drag(new Vector2(300, 500), new Vector2(300, 200), lift: false);
        Assert.Equal(0, First);
    }

    [Fact]
    public void The_wheel_turns_it_and_time_standing_still_does_not_matter()
    {
        Time.Scale = 0;
        Input.FeedPointer(new Vector2(300, 300), false);
        Input.FeedWheel(-2);
        HeadlessHost.Run(1);
        Assert.InRange(First, -225, -215);
        Input.FeedWheel(50);
        HeadlessHost.Run(1);
        Assert.Equal(0, First);
    }

    [Fact]
    public void Less_content_brings_it_back_into_view()
    {
        _scroll.VerticalPosition = 0;
        HeadlessHost.Frames(2);
        for (var i = 0; i < 7; i++)
            _scroll.Content!.Object.Children[i].SetActive(false);
        HeadlessHost.Frames(2);
        Assert.Equal((0, 300), (First, _scroll.Content!.Height));
    }

    [Fact]
    public void A_strip_is_as_long_as_its_cards_and_begins_at_the_left()
    {
        var window = Box(Screen, 0, 700, 300, 100).Object;
        var row = new SceneObject("row", window).Add<Row>();
        for (var i = 0; i < 5; i++)
            Item(row.Object, 100, 80);
        var strip = window.Add(new ScrollView { Horizontal = true, Vertical = false });
        HeadlessHost.Frames(2);
        Assert.Equal((0, 0, 500, 100), Seen(strip.Content!));

        Drag(new Vector2(200, 750), new Vector2(100, 750), frames: 30, lift: false);
        Assert.Equal(-88, Seen(strip.Content!).X, 1f);
        strip.HorizontalPosition = 1;
        Assert.Equal(-200, Seen(strip.Content!).X);
    }

    [Fact]
    public void The_wheel_passes_a_sideways_list_unless_it_is_alone()
    {
        ScrollView Sideways(SceneObject parent)
        {
            var list = Box(parent, 0, 0, 300, 100).Object;
            Item(list, 900, 100);
            return list.Add(new ScrollView { Horizontal = true, Vertical = false });
        }
        void Turn(ScrollView over)
        {
            var at = over.Viewport.WorldRect.Center;
            Finger(at.X, at.Y, down: false);
            Input.FeedWheel(-2);
            HeadlessHost.Run(1);
        }
        var (inner, alone) = (Sideways(_scroll.Content!.Object.Children[0]), Sideways(Screen));
        Turn(inner);
        Assert.True(First < -100 && inner.Offset.X == 0);
        Turn(alone);
        Assert.True(alone.Offset.X > 100);
    }
}
