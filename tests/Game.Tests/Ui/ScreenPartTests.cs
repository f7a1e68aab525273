using System.Numerics;
using Emberwatch.Engine;
using USM;

namespace Emberwatch.Game.Tests.Ui;

public sealed class ScreenPartTests : UiTestBase
{
    public enum Mood { Calm, Angry, Asleep }

    public sealed class MoodSetter : EnumActiveSetter<Mood>;

    public override void Dispose()
    {
        UiServices.IsContentsUnlocked = static _ => true;
        base.Dispose();
    }

    [Fact]
    public void States_and_enum_values_activate_their_objects()
    {
        SceneObject a = new("a"), b = new("b"), c = new("c");
        var machine = new SceneObject("machine").Add<UiStateMachineBehaviour>();
        machine.usm.activeTargets.AddRange([a, b, c]);
        machine.usm.AddState(new UiState { _stateName = "open", GoActivations = [new(a, true), new(c, false), new(c, true)] });
        machine.Play("open");
        machine.Play("gone");
        Assert.Equal((true, false, false, "open"), (a.Active, b.Active, c.Active, machine.CurrentStateName));
        Assert.Single(LogLines);

        var moods = new SceneObject("moods").Add<MoodSetter>();
        moods.mapping = [new() { enumValue = Mood.Calm, gameObjects = [a, b] }, new() { enumValue = Mood.Angry, gameObjects = [b, c] }];
        moods.SetEnum(Mood.Angry);
        Assert.Equal((false, true, true), (a.Active, b.Active, c.Active));
        moods.SetEnum(Mood.Asleep);
        Assert.Equal((false, false, false), (a.Active, b.Active, c.Active));
    }

    [Fact]
    public void A_lock_disappears_when_its_content_is_unlocked()
    {
        GameContent.LoadTables(); // for the sound of the lock
        var open = false;
        UiServices.IsContentsUnlocked = _ => open;
        SceneObject lockIcon = new("lock"), content = new("content");
        var activator = new SceneObject("shop", UiManager.SceneRoot.safeArea).Add(new LockActivator { content = EUnlockContent.shop, obj_lock = lockIcon, obj_disableOnLocked = content });
        Assert.Equal((true, false), (lockIcon.Active, content.Active));
        open = true;
        activator.Refresh();
        activator.StartCoroutine(activator.Unlock());
        HeadlessHost.RunFor(0.4f);
        Assert.Equal((false, true), (lockIcon.Active, content.Active));
        Assert.Contains(UiManager.SceneRoot.safeArea.Children, static it => it.Name == "Fx_UnLock_00" && it.Active);
        Assert.True(LogLines.Count == 0, string.Join('\n', LogLines));
    }

    [Theory]
    [InlineData(100, 100, true)]
    [InlineData(199, 149, true)]
    [InlineData(200, 120, false)]
    [InlineData(120, 150, false)]
    public void A_tap_outside_closes_the_window_and_its_lower_left_edges_count_as_inside(float x, float y, bool stays)
    {
        var window = new SceneObject("window", UiManager.SceneRoot.safeArea);
        var rect = window.Add<UiRect>();
        rect.SetAnchors(Vector2.Zero, Vector2.Zero);
        rect.Pivot = Vector2.Zero;
        rect.AnchoredPosition = new Vector2(100);
        rect.Size = new Vector2(100, 50);
        window.Add<CloseOnMouseDown>();
        HeadlessHost.RunFrames();
        Input.FeedPointer(new Vector2(x, y), true);
        HeadlessHost.RunFrames();
        Input.FeedPointer(default, false);
        HeadlessHost.RunFrames();
        Assert.Equal(stays, window.Active);
    }

    [Fact]
    public void Toasts_are_shown_together_for_five_seconds_even_while_the_game_is_paused()
    {
        Time.Scale = 0;
        for (var i = 0; i < 3; i++)
            ToastMessage.DoMessage($"{i}");
        HeadlessHost.RunFor(2);
        ToastMessage.DoMessage("late");
        HeadlessHost.RunFor(2.5f);
        Assert.Equal(4, CountToasts());
        Assert.Equal(1, UiManager.StaticRoot.toastMessage.GetAllInChildren<ToastMessage>()[^1].Object.Get<UiGroup>()!.Alpha);
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(1, CountToasts());

        static int CountToasts() => UiManager.StaticRoot.toastMessage.GetAllInChildren<ToastMessage>().Count;
    }

    [Fact]
    public void A_repeated_toast_message_is_shown_only_once()
    {
        Time.Scale = 0;
        ShowToasts("No.", "Not now.", "No.", "No.");
        Assert.Equal(["Not now.", "No."], GetVisibleTexts());
        Time.Scale = 1;
        HeadlessHost.RunFor(6);
        ShowToasts("1", "2", "3", "4");
        Assert.Equal(["1", "2", "3", "4"], GetVisibleTexts());

        static void ShowToasts(params string[] texts)
        {
            foreach (var text in texts)
            {
                ToastMessage.DoMessage(text);
                HeadlessHost.RunFor(0.3f);
            }
        }

        static IEnumerable<string> GetVisibleTexts() =>
            UiManager.StaticRoot.toastMessage.GetAllInChildren<ToastMessage>().Where(static it => it.Object.Position.Y > 0).Select(static it => it.msg.Value);
    }

    [Fact]
    public void Numbers_count_up_and_bars_animate_through_each_level()
    {
        Time.Scale = 0;
        var number = new SceneObject("number", UiManager.SceneRoot.safeArea);
        var text = number.Add<Text>();
        var counter = number.Add<CountingText>();
        counter.Set(100);
        counter.CountTo(20100, static it => it.ToNumString());
        HeadlessHost.RunFor(0.2f);
        Assert.InRange(counter.Value, 101, 20099);
        HeadlessHost.RunFor(0.3f);
        Assert.Equal("20.1K", text.Value);

        var bar = Template.Create("Kit/Bar", UiManager.SceneRoot.safeArea);
        var slider = bar.Get<Slider>()!;
        slider.Value = 0.9f;
        var fullCount = 0;
        slider.Changed += value => fullCount += value == 1 ? 1 : 0;
        bar.Get<AnimatedBar>()!.AnimateTo(0.25f, levelsGained: 2);
        HeadlessHost.RunFor(1.2f);
        Assert.Equal((2, 0.25f), (fullCount, slider.Value));
    }

    [Fact]
    public void A_carousel_snaps_to_the_card_nearest_to_its_center()
    {
        var scroll = CreateCarousel(out var cards, out var positioner);
        var events = new List<string>();
        positioner.OnStartMove += () => events.Add("start");
        positioner.OnStopMove += index => events.Add($"stop {index}");

        positioner.SetScroll(2, 0);
        Assert.Equal(360, cards[2].Position.X, 1f);
        Assert.Empty(events);

        positioner.SetScroll(3, 0.3f);
        HeadlessHost.RunFor(0.4f);
        Assert.Equal(["start", "stop 3"], events);
        Assert.Equal((3, 360f), (positioner.CurrentItemIndex, MathF.Round(cards[3].Position.X)));

        // The drag starts on a button. The pointer rests before the release, so there is no inertia that could move the cards.
        events.Clear();
        foreach (var x in new[] { 400f, 300, 200 })
        {
            Input.FeedPointer(new Vector2(x, 640), true);
            HeadlessHost.RunFrames();
            Assert.Equal(["start"], events);
        }
        HeadlessHost.RunFor(2);
        Input.FeedPointer(new Vector2(200, 640), false);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(["start", "stop 4"], events);
        Assert.Equal(360, cards[4].Position.X, 1f);
    }

    [Fact]
    public void Cards_grow_towards_the_center_and_are_hidden_outside_of_the_screen()
    {
        var scroll = CreateCarousel(out var cards, out _);
        var scaler = scroll.Object.Add(new ScrollScaler { scroll = scroll });
        scaler.SetItems(cards);
        scroll.HorizontalPosition = 0;
        HeadlessHost.RunFrames(2);
        Assert.True(cards[0].Active);
        Assert.False(cards[^1].Active);
        foreach (var card in cards)
        {
            var distance = MathF.Min(200, MathF.Abs(card.Position.X - 360));
            Assert.Equal(1 + 0.5f * (200 - distance) / 200, card.LocalScale.X, 0.01f);
        }
    }

    [Fact]
    public void The_language_window_has_a_name_and_icon_for_every_language()
    {
        var window = Template.Create("UI/Outgame/Canvas_Setting/Canvas_Language", UiManager.SceneRoot.safeArea);
        var names = window.GetInChildren<Language_Button>(includeInactive: true)!.mapping;
        Assert.All(LocalizationManager.GetAvailableLanguageCodes(), code =>
        {
            Assert.NotEqual("", UiStringConverter.GetLanguageText(code));
            Assert.Contains(names, it => it.code == code && it.sprite is not null);
        });
    }

    private static ScrollView CreateCarousel(out List<SceneObject> cards, out ScrollPositioner positioner)
    {
        var view = new SceneObject("view", UiManager.SceneRoot.safeArea);
        view.Add<UiRect>().Size = new Vector2(720, 300);
        var row = new SceneObject("row", view).Add(new Row { Gap = 20 });
        cards = [.. Enumerable.Range(0, 8).Select(i => new SceneObject($"{i}", row.Object))];
        foreach (var card in cards)
        {
            card.Add<UiRect>().Size = new Vector2(220, 300);
            card.Add<Button>();
        }
        var scroll = view.Add(new ScrollView { Horizontal = true, Vertical = false });
        HeadlessHost.RunFrames(2);
        positioner = view.Add(new ScrollPositioner { scroll = scroll, center = new SceneObject("mark") { Position = new Vector2(360, 640) } });
        positioner.SetItems(cards);
        return scroll;
    }
}
