using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class WidgetTests : UiTestBase
{
    [Fact]
    public void Clearing_the_click_handlers_of_a_button_keeps_the_templates_handler()
    {
        var calls = "";
        var button = AddBox(Screen, 0, 0, 100, 100).Object.Add<Button>();
        button.Click = () => calls += "a";
        button.AddClickHandler(() => calls += "b");
        button.ClearClickHandlers();
        button.AddClickHandler(() => calls += "c");
        Tap(50, 50);
        Assert.Equal("ac", calls);
    }

    [Fact]
    public void A_disabled_button_ignores_taps_and_looks_disabled()
    {
        var taps = 0;
        var panel = AddBox(Screen, 0, 0, 300, 300).Object;
        var group = panel.Add<UiGroup>();
        var button = AddBox(panel, 0, 0, 100, 100).Object.Add<Button>();
        button.AddClickHandler(() => taps++);

        MovePointer(50, 50);
        Assert.Equal(ButtonState.Pressed, button.State);
        Release(50, 50);
        Assert.Equal((1, ButtonState.Normal), (taps, button.State));

        group.Interactable = false;
        Assert.Equal(ButtonState.Disabled, button.State);
        Tap(50, 50);
        (group.Interactable, button.Interactable) = (true, false);
        Tap(50, 50);
        Assert.Equal((1, ButtonState.Disabled), (taps, button.State));
        button.Interactable = true;
        Tap(50, 50);
        Assert.Equal(2, taps);
    }

    [Fact]
    public void A_tapped_button_returns_to_its_original_size_even_if_hidden_meanwhile()
    {
        var button = AddBox(Screen, 0, 0, 100, 100).Object.Add<Button>();
        button.Object.LocalScale = new Vector2(1.5f);
        Tap(50, 50);
        HeadlessHost.RunFrames(3);
        Assert.NotEqual(new Vector2(1.5f), button.Object.LocalScale);
        HeadlessHost.RunFor(0.3f);
        Assert.Equal(new Vector2(1.5f), button.Object.LocalScale);

        button.AddClickHandler(() => button.Object.SetActive(false));
        Tap(50, 50);
        Assert.Equal(new Vector2(1.5f), button.Object.LocalScale);
    }

    [Fact]
    public void Toggles_raise_Changed_for_taps_and_for_code_unless_set_silently()
    {
        var states = new List<bool>();
        var toggle = AddBox(Screen, 0, 0, 100, 100).Object.Add<Toggle>();
        toggle.CheckMark = new SceneObject("mark", toggle.Object);
        toggle.Changed += states.Add;
        Tap(50, 50);
        toggle.SetSilently(false);
        Assert.False(toggle.CheckMark.Active);
        toggle.IsOn = true;
        toggle.IsOn = true;
        Assert.Equal([true, true], states);
        Assert.True(toggle.CheckMark.Active);
    }

    [Fact]
    public void Sliders_keep_values_above_their_maximum_and_show_a_full_bar()
    {
        var slider = AddBox(Screen, 0, 0, 200, 40).Object.Add<Slider>();
        slider.Bar = new SceneObject("bar", slider.Object).Add<Image>();
        slider.Value = 30;
        Assert.Equal((30, 1), (slider.Value, slider.Bar.FillAmount));
        slider.Max = 40;
        Assert.Equal(0.75f, slider.Bar.FillAmount);

        Tap(50, 20);
        Assert.Equal(30, slider.Value);
        (slider.Interactable, slider.Step) = (true, 5);
        Drag(new Vector2(50, 20), new Vector2(111, 20));
        Assert.Equal(20, slider.Value);
    }
}
