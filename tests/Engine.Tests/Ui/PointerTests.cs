using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class PointerTests : UiTest
{
    private readonly List<string> _story = [];

    private sealed class Ear(List<string> story, string name) : Component, IPointerDown, IPointerUp, IPointerClick
    {
        public void OnPointerDown(PointerEvent touch) => story.Add(name + " down");
        public void OnPointerUp(PointerEvent touch) => story.Add(name + (touch.Clicks ? " up" : " lost"));
        public void OnPointerClick(PointerEvent touch) => story.Add(name + " click");
    }

    private sealed class Handle(List<string> story, string name, bool upright = false) : Component, IBeginDrag, IDrag, IEndDrag
    {
        public void OnBeginDrag(PointerEvent touch) => story.Add(name + " begins");
        public void OnDrag(PointerEvent touch) { }
        public void OnEndDrag(PointerEvent touch) => story.Add(name + " ends");
        public bool TakesDrag(Vector2 way) => !upright || MathF.Abs(way.Y) > MathF.Abs(way.X);
    }

    private SceneObject Listening(SceneObject parent, float x, float y, float width, float height, string name)
    {
        var it = Box(parent, x, y, width, height, name).Object;
        it.Add(new Ear(_story, name));
        return it;
    }

    private string Told()
    {
        var told = string.Join(", ", _story);
        _story.Clear();
        return told;
    }

    [Fact]
    public void Every_handler_of_the_uppermost_object_hears_a_tap_and_nobody_below_does()
    {
        Listening(Screen, 0, 0, 300, 300, "below");
        Listening(Screen, 100, 100, 100, 100, "above").Add(new Ear(_story, "twin"));
        Tap(150, 150);
        Assert.Equal("above down, twin down, above up, twin up, above click, twin click", Told());
        Tap(50, 50);
        Assert.Equal("below down, below up, below click", Told());
    }

    [Fact]
    public void Taps_shorter_than_a_frame_reach_what_they_met_wherever_the_finger_went_since()
    {
        Listening(Screen, 0, 0, 100, 100, "one");
        Listening(Screen, 200, 0, 100, 100, "other");
        foreach (var x in new[] { 50, 250 })
        {
            Input.FeedPointer(new Vector2(x, 50), true);
            Input.FeedPointer(new Vector2(x, 50), false);
        }
        Input.FeedPointer(new Vector2(150, 50), false);
        HeadlessHost.Frames(5);
        Assert.Equal("one down, one up, one click, other down, other up, other click", Told());
        Assert.Equal(150, Input.Pointer.X);
    }

    [Fact]
    public void A_finger_lifted_elsewhere_tells_who_it_had_pressed_and_clicks_nothing()
    {
        Listening(Screen, 0, 0, 100, 100, "one");
        Listening(Screen, 200, 0, 100, 100, "other");
        Finger(50, 50);
        Finger(250, 50);
        Lift(250, 50);
        Assert.Equal("one down, one lost", Told());
    }

    [Fact]
    public void Who_stands_above_without_handlers_blocks_but_passes_on_to_its_parents()
    {
        var panel = Listening(Screen, 0, 0, 300, 300, "panel");
        Listening(panel, 0, 0, 100, 100, "button");
        var cover = Box(panel, 0, 0, 100, 100).Object.Add<Image>();
        Tap(50, 50);
        Assert.Equal("panel down, panel up, panel click", Told());

        cover.Touchable = false;
        HeadlessHost.Run(0.4f);
        Tap(50, 50);
        Assert.Equal("button down, button up, button click", Told());
    }

    [Fact]
    public void Canvases_masks_and_groups_decide_what_can_be_touched()
    {
        var list = Box(Screen, 0, 0, 200, 200).Object;
        var mask = list.Add<Mask>();
        Listening(list, 150, 150, 200, 200, "item");
        Tap(250, 250);
        Assert.Equal("", Told());
        Assert.False(Pointer.OverUi);
        Tap(160, 160);
        Assert.Equal("item down, item up, item click", Told());
        mask.Enabled = false;
        HeadlessHost.Run(0.4f);
        Tap(250, 250);
        Assert.Equal("item down, item up, item click", Told());

        var over = new SceneObject("over").Add<Canvas>();
        over.Order = 5;
        Listening(over.Object, 0, 0, 720, 1280, "over");
        var group = over.Object.Add<UiGroup>();
        group.Alpha = 0;
        Tap(160, 160);
        Assert.Equal("over down, over up, over click", Told());
        group.BlocksTouch = false;
        HeadlessHost.Run(0.4f);
        Tap(160, 160);
        Assert.Equal("item down, item up, item click", Told());
    }

    [Fact]
    public void For_a_moment_after_a_click_its_place_takes_only_the_same_thing_again()
    {
        var page = Listening(Screen, 0, 0, 300, 300, "page");
        Finger(50, 50);
        HeadlessHost.Run(0.4f); // a long press: the click lock starts at its release
        Lift(50, 50);
        Tap(50, 50);
        Assert.Equal("page down, page up, page click, page down, page up, page click", Told());

        page.SetActive(false);
        HeadlessHost.Frames();
        page.SetActive(true); // the same window, reopened with other content
        Tap(50, 50);
        Assert.Equal("", Told());
        Tap(90, 50); // other positions accept clicks immediately
        Assert.Equal("page down, page up, page click", Told());

        Listening(Screen, 0, 0, 100, 100, "window");
        for (var i = 0; i < 4; i++)
        {
            Tap(90, 50);
            Assert.Equal("", Told());
            HeadlessHost.Frames(2);
        }
        HeadlessHost.Run(0.1f);
        Tap(90, 50);
        Assert.Equal("window down, window up, window click", Told());
    }

    [Fact]
    public void Turned_and_scaled_things_are_touched_where_they_are_seen()
    {
        var it = Listening(Screen, 300, 300, 100, 20, "pole");
        it.LocalRotation = 90;
        it.LocalScale = new Vector2(2, 1);
        Tap(290, 480);
        Assert.Equal("pole down, pole up, pole click", Told());
        Tap(390, 310);
        Assert.Equal("", Told());
    }

    [Fact]
    public void A_drag_takes_the_finger_from_the_button_it_began_on()
    {
        var list = Box(Screen, 0, 0, 300, 300).Object;
        list.Add(new Handle(_story, "list", upright: true));
        Listening(list, 0, 0, 100, 100, "button");

        Drag(new Vector2(50, 50), new Vector2(55, 53));
        Assert.Equal("button down, button up, button click", Told());
        Drag(new Vector2(50, 50), new Vector2(55, 90));
        Assert.Equal("button down, button lost, list begins, list ends", Told());
        Drag(new Vector2(20, 50), new Vector2(90, 55));
        Assert.Equal("button down, button up, button click", Told());
    }

    [Fact]
    public void A_drag_goes_to_the_list_that_scrolls_that_way()
    {
        var page = Box(Screen, 0, 0, 300, 300).Object;
        page.Add(new Handle(_story, "page"));
        var strip = Box(page, 0, 0, 300, 100).Object;
        strip.Add(new Handle(_story, "strip", upright: true));
        Drag(new Vector2(50, 50), new Vector2(50, 90));
        Drag(new Vector2(50, 50), new Vector2(90, 50));
        Assert.Equal("strip begins, strip ends, page begins, page ends", Told());
    }

    [Fact]
    public void A_button_that_gives_way_is_tapped_up_to_its_edge_and_never_beyond_or_through_a_window()
    {
        foreach (var (x, name) in new[] { (0, "left"), (300, "right") })
            Box(Screen, x, 0, 300, 100).Object.Add<Button>().AddClick(() => _story.Add(name));
        Tap(299, 50);
        Assert.Equal("left", Told());
        Finger(299, 50);
        Lift(301, 50);
        Assert.Equal("", Told());
        Finger(299, 50);
        Box(Screen, 0, 0, 720, 1280).Object.Add<Image>();
        Lift(299, 50);
        Assert.Equal("", Told());
    }

    private sealed class Carousel(List<string> story) : Component, IPointerDown, IPointerUp
    {
        public bool HearsBelow => true;
        public void OnPointerDown(PointerEvent touch) => story.Add("carousel down");
        public void OnPointerUp(PointerEvent touch) => story.Add("carousel up");
    }

    [Fact]
    public void A_carousel_hears_of_the_finger_on_its_cards_until_it_is_lifted()
    {
        var list = Box(Screen, 0, 0, 300, 300).Object;
        list.Add(new Carousel(_story));
        list.Add(new Handle(_story, "list"));
        Listening(list, 0, 0, 100, 100, "card");
        Drag(new Vector2(50, 50), new Vector2(90, 50));
        Assert.Equal("card down, carousel down, card lost, list begins, carousel up, list ends", Told());
        Tap(200, 200);
        Assert.Equal("carousel down, carousel up", Told());

        Finger(50, 50);
        list.Children[^1].SetActive(false); // as when the card scrolls out of view
        Lift(90, 50);
        Assert.EndsWith("carousel up", Told());
    }

    [Fact]
    public void What_goes_away_under_the_finger_hears_no_more_even_when_it_comes_back_for_someone_else()
    {
        var it = Listening(Screen, 0, 0, 100, 100, "slot");
        Finger(50, 50);
        it.SetActive(false);
        it.BeginNewUse();
        it.SetActive(true);
        Lift(50, 50);
        Assert.Equal("slot down", Told());
    }
}
