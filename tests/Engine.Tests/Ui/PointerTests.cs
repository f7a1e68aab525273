using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class PointerTests : UiTestBase
{
    private readonly List<string> _events = [];

    private sealed class PointerRecorder(List<string> events, string name) : Component, IPointerDown, IPointerUp, IPointerClick
    {
        public void OnPointerDown(PointerEvent pointer) => events.Add(name + " down");
        public void OnPointerUp(PointerEvent pointer) => events.Add(name + (pointer.IsClick ? " up" : " lost"));
        public void OnPointerClick(PointerEvent pointer) => events.Add(name + " click");
    }

    private sealed class DragRecorder(List<string> events, string name, bool isVertical = false) : Component, IBeginDrag, IDrag, IEndDrag
    {
        public void OnBeginDrag(PointerEvent pointer) => events.Add(name + " begins");
        public void OnDrag(PointerEvent pointer) { }
        public void OnEndDrag(PointerEvent pointer) => events.Add(name + " ends");
        public bool AcceptsDrag(Vector2 movement) => !isVertical || MathF.Abs(movement.Y) > MathF.Abs(movement.X);
    }

    private SceneObject AddPointerRecorder(SceneObject parent, float x, float y, float width, float height, string name)
    {
        var it = AddBox(parent, x, y, width, height, name).Object;
        it.Add(new PointerRecorder(_events, name));
        return it;
    }

    private string TakeEvents()
    {
        var events = string.Join(", ", _events);
        _events.Clear();
        return events;
    }

    [Fact]
    public void A_tap_reaches_all_handlers_of_the_topmost_object_and_none_below()
    {
        AddPointerRecorder(Screen, 0, 0, 300, 300, "below");
        AddPointerRecorder(Screen, 100, 100, 100, 100, "above").Add(new PointerRecorder(_events, "twin"));
        Tap(150, 150);
        Assert.Equal("above down, twin down, above up, twin up, above click, twin click", TakeEvents());
        Tap(50, 50);
        Assert.Equal("below down, below up, below click", TakeEvents());
    }

    [Fact]
    public void Taps_shorter_than_a_frame_hit_the_objects_at_their_own_positions()
    {
        AddPointerRecorder(Screen, 0, 0, 100, 100, "one");
        AddPointerRecorder(Screen, 200, 0, 100, 100, "other");
        foreach (var x in new[] { 50, 250 })
        {
            Input.FeedPointer(new Vector2(x, 50), true);
            Input.FeedPointer(new Vector2(x, 50), false);
        }
        Input.FeedPointer(new Vector2(150, 50), false);
        HeadlessHost.RunFrames(5);
        Assert.Equal("one down, one up, one click, other down, other up, other click", TakeEvents());
        Assert.Equal(150, Input.PointerPosition.X);
    }

    [Fact]
    public void Releasing_elsewhere_notifies_the_pressed_object_without_a_click()
    {
        AddPointerRecorder(Screen, 0, 0, 100, 100, "one");
        AddPointerRecorder(Screen, 200, 0, 100, 100, "other");
        MovePointer(50, 50);
        MovePointer(250, 50);
        Release(250, 50);
        Assert.Equal("one down, one lost", TakeEvents());
    }

    [Fact]
    public void An_object_without_handlers_blocks_those_below_and_passes_events_to_its_parents()
    {
        var panel = AddPointerRecorder(Screen, 0, 0, 300, 300, "panel");
        AddPointerRecorder(panel, 0, 0, 100, 100, "button");
        var cover = AddBox(panel, 0, 0, 100, 100).Object.Add<Image>();
        Tap(50, 50);
        Assert.Equal("panel down, panel up, panel click", TakeEvents());

        cover.Touchable = false;
        HeadlessHost.RunFor(0.4f);
        Tap(50, 50);
        Assert.Equal("button down, button up, button click", TakeEvents());
    }

    [Fact]
    public void Hit_testing_respects_canvases_masks_and_groups()
    {
        var list = AddBox(Screen, 0, 0, 200, 200).Object;
        var mask = list.Add<Mask>();
        AddPointerRecorder(list, 150, 150, 200, 200, "item");
        Tap(250, 250);
        Assert.Equal("", TakeEvents());
        Assert.False(Pointer.WasPressedOnUi);
        Tap(160, 160);
        Assert.Equal("item down, item up, item click", TakeEvents());
        mask.Enabled = false;
        HeadlessHost.RunFor(0.4f);
        Tap(250, 250);
        Assert.Equal("item down, item up, item click", TakeEvents());

        var over = new SceneObject("over").Add<Canvas>();
        over.Order = 5;
        AddPointerRecorder(over.Object, 0, 0, 720, 1280, "over");
        var group = over.Object.Add<UiGroup>();
        group.Alpha = 0;
        Tap(160, 160);
        Assert.Equal("over down, over up, over click", TakeEvents());
        group.BlocksTouch = false;
        HeadlessHost.RunFor(0.4f);
        Tap(160, 160);
        Assert.Equal("item down, item up, item click", TakeEvents());
    }

    [Fact]
    public void Shortly_after_a_click_its_position_accepts_clicks_on_the_same_object_only()
    {
        var page = AddPointerRecorder(Screen, 0, 0, 300, 300, "page");
        MovePointer(50, 50);
        HeadlessHost.RunFor(0.4f); // a long press: the click lock starts at its release
        Release(50, 50);
        Tap(50, 50);
        Assert.Equal("page down, page up, page click, page down, page up, page click", TakeEvents());

        page.SetActive(false);
        HeadlessHost.RunFrames();
        page.SetActive(true); // the same window, reopened with other content
        Tap(50, 50);
        Assert.Equal("", TakeEvents());
        Tap(90, 50); // other positions accept clicks immediately
        Assert.Equal("page down, page up, page click", TakeEvents());

        AddPointerRecorder(Screen, 0, 0, 100, 100, "window");
        for (var i = 0; i < 4; i++)
        {
            Tap(90, 50);
            Assert.Equal("", TakeEvents());
            HeadlessHost.RunFrames(2);
        }
        HeadlessHost.RunFor(0.1f);
        Tap(90, 50);
        Assert.Equal("window down, window up, window click", TakeEvents());
    }

    [Fact]
    public void Hit_testing_respects_rotation_and_scale()
    {
        var it = AddPointerRecorder(Screen, 300, 300, 100, 20, "pole");
        it.LocalRotation = 90;
        it.LocalScale = new Vector2(2, 1);
        Tap(290, 480);
        Assert.Equal("pole down, pole up, pole click", TakeEvents());
        Tap(390, 310);
        Assert.Equal("", TakeEvents());
    }

    [Fact]
    public void A_drag_cancels_the_click_of_the_button_it_started_on()
    {
        var list = AddBox(Screen, 0, 0, 300, 300).Object;
        list.Add(new DragRecorder(_events, "list", isVertical: true));
        AddPointerRecorder(list, 0, 0, 100, 100, "button");

        Drag(new Vector2(50, 50), new Vector2(55, 53));
        Assert.Equal("button down, button up, button click", TakeEvents());
        Drag(new Vector2(50, 50), new Vector2(55, 90));
        Assert.Equal("button down, button lost, list begins, list ends", TakeEvents());
        Drag(new Vector2(20, 50), new Vector2(90, 55));
        Assert.Equal("button down, button up, button click", TakeEvents());
    }

    [Fact]
    public void A_drag_goes_to_the_list_that_scrolls_in_its_direction()
    {
        var page = AddBox(Screen, 0, 0, 300, 300).Object;
        page.Add(new DragRecorder(_events, "page"));
        var strip = AddBox(page, 0, 0, 300, 100).Object;
        strip.Add(new DragRecorder(_events, "strip", isVertical: true));
        Drag(new Vector2(50, 50), new Vector2(50, 90));
        Drag(new Vector2(50, 50), new Vector2(90, 50));
        Assert.Equal("strip begins, strip ends, page begins, page ends", TakeEvents());
    }

    [Fact]
    public void A_button_that_shrinks_when_pressed_stays_clickable_up_to_its_original_edge()
    {
        foreach (var (x, name) in new[] { (0, "left"), (300, "right") })
            AddBox(Screen, x, 0, 300, 100).Object.Add<Button>().AddClickHandler(() => _events.Add(name));
        Tap(299, 50);
        Assert.Equal("left", TakeEvents());
        MovePointer(299, 50);
        Release(301, 50);
        Assert.Equal("", TakeEvents());
        MovePointer(299, 50);
        AddBox(Screen, 0, 0, 720, 1280).Object.Add<Image>();
        Release(299, 50);
        Assert.Equal("", TakeEvents());
    }

    private sealed class Carousel(List<string> events) : Component, IPointerDown, IPointerUp
    {
        public bool ReceivesChildPresses => true;
        public void OnPointerDown(PointerEvent pointer) => events.Add("carousel down");
        public void OnPointerUp(PointerEvent pointer) => events.Add("carousel up");
    }

    [Fact]
    public void A_carousel_also_gets_the_pointer_events_of_its_cards()
    {
        var list = AddBox(Screen, 0, 0, 300, 300).Object;
        list.Add(new Carousel(_events));
        list.Add(new DragRecorder(_events, "list"));
        AddPointerRecorder(list, 0, 0, 100, 100, "card");
        Drag(new Vector2(50, 50), new Vector2(90, 50));
        Assert.Equal("card down, carousel down, card lost, list begins, carousel up, list ends", TakeEvents());
        Tap(200, 200);
        Assert.Equal("carousel down, carousel up", TakeEvents());

        MovePointer(50, 50);
        list.Children[^1].SetActive(false); // as when the card scrolls out of view
        Release(90, 50);
        Assert.EndsWith("carousel up", TakeEvents());
    }

    [Fact]
    public void A_pressed_object_that_is_pooled_and_reused_gets_no_more_events()
    {
        var it = AddPointerRecorder(Screen, 0, 0, 100, 100, "slot");
        MovePointer(50, 50);
        it.SetActive(false);
        it.IncrementGeneration();
        it.SetActive(true);
        Release(50, 50);
        Assert.Equal("slot down", TakeEvents());
    }
}
