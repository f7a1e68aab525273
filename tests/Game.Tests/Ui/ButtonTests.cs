/*
 * Tests the buttons' enabled state, click listener and scale animations. Create puts a component
 * with an image under the safe area, and the tests call the pointer handlers directly. Both
 * animation tests stop the game's time and advance the host, so the animations have to run on
 * unscaled time.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class ButtonTests : UiTestBase
{
    private static readonly PointerEvent s_pointer = new();

    private static T Create<T>(string name = "button") where T : Component, new()
    {
        var obj = new SceneObject(name, UiManager.SceneRoot.safeArea);
        obj.Add<Image>();
        return obj.Add<T>();
    }

    [Fact]
    public void A_button_shows_its_enabled_or_disabled_variant_and_both_call_the_listener()
    {
        var button = Create<ButtonBase>();
        (button.useDisableButton, button.enableButton, button.disableButton) = (true, Create<Button>("on"), Create<Button>("off"));
        var (clickCount, changeCount) = (0, 0);
        button.onEnableStateChanged += () => changeCount++;
        // The second listener replaces the first. Two presses therefore count 2, whereas 202 would
        // mean that both were called.
        button.SetListener(() => clickCount += 100);
        button.SetListener(() => clickCount++);

        button.enableButton.Press();
        button.SetEnable(false);
        // The disabled variant calls the listener too, so the button doesn't block clicks itself.
        button.disableButton.Press();

        Assert.Equal((2, 1, false), (clickCount, changeCount, button.Enable));
        Assert.Equal((false, true), (button.enableButton.Object.Active, button.disableButton.Object.Active));
    }

    [Fact]
    public void The_release_animation_plays_at_any_time_scale()
    {
        Time.Scale = 0;
        var button = Create<ButtonBase>();
        button.defaultSettings.useDefaultScaleCurve = true;
        button.defaultSettings.useDefaultSound = false;
        button.OnPointerDown(s_pointer);
        // The curve's start is the pressed scale. It applies at once, without a frame in between.
        var pressedScale = ButtonBase.GlobalSettings.clickScaleCurve.Evaluate(0);
        Assert.Equal(new Vector2(pressedScale), button.Object.LocalScale);

        button.OnPointerUp(s_pointer);
        HeadlessHost.RunFor(0.05f);
        Assert.NotEqual(pressedScale, button.Object.LocalScale.X);
        // Pressing again during the release must cancel that animation. Otherwise it would have
        // moved the scale away from the pressed value half a second later.
        button.OnPointerDown(s_pointer);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(pressedScale, button.Object.LocalScale.X);
        button.OnPointerUp(s_pointer);
        // Long enough for the release animation to end at the normal scale.
        HeadlessHost.RunFor(4);
        Assert.Equal(1, button.Object.LocalScale.X);
    }

    [Fact]
    public void A_scale_button_grows_while_pressed_and_resets_when_disabled()
    {
        Time.Scale = 0;
        var target = new SceneObject("target");
        var obj = new SceneObject("scale", UiManager.SceneRoot.safeArea);
        obj.Add<Image>();
        var button = obj.Add(new ScaleButton { target = target });
        button.OnPointerDown(s_pointer);
        HeadlessHost.RunFor(0.1f);
        Assert.Equal(1.1f, target.LocalScale.X, 0.001f);
        // Disabling resets the scale immediately, as no frame runs before the check.
        button.Interactable = false;
        Assert.Equal(1, target.LocalScale.X);
        button.Interactable = true;
        // This release belongs to the press from before the button was disabled, and must not
        // change the scale again.
        button.OnPointerUp(s_pointer);
        HeadlessHost.RunFor(0.1f);
        Assert.Equal(1, target.LocalScale.X);
    }

    [Fact]
    public void Objects_can_be_shown_depending_on_whether_a_button_is_enabled()
    {
        var button = Create<ButtonBase>();
        SceneObject on = new("on"), off = new("off");
        // The control applies the button's state as soon as it is added, then follows each change.
        button.Object.Add(new ButtonControl_Object { obj_enabale = [on], obj_disable = [off] });
        Assert.Equal((true, false), (on.Active, off.Active));
        button.SetEnable(false);
        Assert.Equal((false, true), (on.Active, off.Active));
    }
}
