using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class ButtonTests : UiTestBase
{
    private static readonly PointerEvent s_finger = new();

    private static T Make<T>(string name = "button") where T : Component, new()
    {
        var it = new SceneObject(name, UiManager.SceneRoot.safeArea);
        it.Add<Image>();
        return it.Add<T>();
    }

    [Fact]
    public void A_button_with_two_faces_shows_one_and_both_do_the_same()
    {
        var button = Make<ButtonBase>();
        (button.useDisableButton, button.enableButton, button.disableButton) = (true, Make<Button>("on"), Make<Button>("off"));
        var (pressed, told) = (0, 0);
        button.onEnableStateChanged += () => told++;
        button.SetListener(() => pressed += 100);
        button.SetListener(() => pressed++);

        button.enableButton.Press();
        button.SetEnable(false);
        button.disableButton.Press();

        Assert.Equal((2, 1, false), (pressed, told, button.Enable));
        Assert.Equal((false, true), (button.enableButton.Object.Active, button.disableButton.Object.Active));
    }

    [Fact]
    public void The_press_curve_plays_on_release_at_any_speed_of_the_game()
    {
        Time.Scale = 0;
        var button = Make<ButtonBase>();
        button.defaultSettings.useDefaultScaleCurve = true;
        button.defaultSettings.useDefaultSound = false;
        button.OnPointerDown(s_finger);
        var pressed = ButtonBase.GlobalSettings.clickScaleCurve.Evaluate(0);
        Assert.Equal(new Vector2(pressed), button.Object.LocalScale);

        button.OnPointerUp(s_finger);
        HeadlessHost.Run(0.05f);
        Assert.NotEqual(pressed, button.Object.LocalScale.X);
        button.OnPointerDown(s_finger);
        HeadlessHost.Run(0.5f);
        Assert.Equal(pressed, button.Object.LocalScale.X);
        button.OnPointerUp(s_finger);
        HeadlessHost.Run(4);
        Assert.Equal(1, button.Object.LocalScale.X);
    }

    [Fact]
    public void A_scale_button_grows_under_the_finger_and_snaps_back_when_disabled()
    {
        Time.Scale = 0;
        var target = new SceneObject("target");
        var it = new SceneObject("scale", UiManager.SceneRoot.safeArea);
        it.Add<Image>();
        var button = it.Add(new ScaleButton { target = target });
        button.OnPointerDown(s_finger);
        HeadlessHost.Run(0.1f);
        Assert.Equal(1.1f, target.LocalScale.X, 0.001f);
        button.Interactable = false;
        Assert.Equal(1, target.LocalScale.X);
        button.Interactable = true;
        button.OnPointerUp(s_finger);
        HeadlessHost.Run(0.1f);
        Assert.Equal(1, target.LocalScale.X);
    }

    [Fact]
    public void Objects_follow_whether_the_button_beside_them_is_enabled()
    {
        var button = Make<ButtonBase>();
        SceneObject on = new("on"), off = new("off");
        button.Object.Add(new ButtonControl_Object { obj_enabale = [on], obj_disable = [off] });
        Assert.Equal((true, false), (on.Active, off.Active));
        button.SetEnable(false);
        Assert.Equal((false, true), (on.Active, off.Active));
    }
}
