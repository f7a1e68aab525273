/*
 * Tests three ways in which the interface passes on events: the event bus, the back key and the
 * notification dots. The bus calls listeners by event, newest first; the back key reaches only the
 * object on top of a stack; and dots follow the alerts they are given. Alerts and back buttons are
 * kept in static classes, so the tests measure differences or clear the state themselves.
 */
using Bramwick;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class EventTests : UiTestBase
{
    private enum TestEvent { Won, Lost }

    [Fact]
    public void Listeners_are_notified_once_and_the_newest_first()
    {
        var bus = new UiEventManager<TestEvent>();
        var received = new List<string>();
        object first = new(), second = new(), third = new(), fourth = new();
        // An event without listeners is ignored.
        bus.Event(TestEvent.Won);
        bus.Register(first, TestEvent.Won, _ => received.Add("first"));
        bus.Register(second, TestEvent.Won, args => received.Add($"second {args[0]}"));
        // Runs first, being the newest, and changes the list during the notification. The first
        // listener is removed before its turn, and the fourth has to wait for the next event.
        bus.Register(third, TestEvent.Won, _ =>
        {
            received.Add("third");
            bus.Unregister(first);
            bus.Register(fourth, TestEvent.Won, _ => received.Add("fourth"));
        });
        bus.Register(second, TestEvent.Lost, _ => received.Add("lost"));

        bus.Event(TestEvent.Won, 3);
        Assert.Equal(["third", "second 3"], received);

        // Removes the object from both events it listens to, so "lost" is never added.
        bus.Unregister(second);
        bus.Unregister(third);
        bus.Event(TestEvent.Lost);
        bus.Event(TestEvent.Won);
        Assert.Equal(["third", "second 3", "fourth"], received);
    }

    [Fact]
    public void The_back_key_goes_to_the_object_activated_last()
    {
        Assert.False(BackButton.Back());
        var pressed = "";
        var (old, young) = (new SceneObject("old"), new SceneObject("young"));
        old.Add(new BackButton { onBack = () => pressed += "old " });
        young.Add<BackButton_SetActive>().onBack = () => pressed += "young ";

        // The first press reaches the younger object, which hides itself and so leaves the stack.
        // The second then goes to the old one.
        BackButton.Back();
        Assert.False(young.Active);
        BackButton.Back();
        young.SetActive(true);
        old.Get<BackButton>()!.Enabled = false;
        // Enabling puts a back button on top again. The old one therefore overtakes the young one,
        // which was shown just before.
        old.Get<BackButton>()!.Enabled = true;
        Assert.Equal((2, old), (BackButton.Count, BackButton.Peek()));
        Assert.Equal("young old ", pressed);
    }

    [Fact]
    public void The_back_key_plays_a_single_sound_whatever_it_closes()
    {
        new SceneObject("page").Add<BackButton_SetActive>();
        UiManager.AddPopup<Popup_Common>();
        var previousSoundCount = UiSounds.PlayCount;

        BackButton.Back(); // closes the popup
        Assert.Equal(previousSoundCount + 1, UiSounds.PlayCount);
        BackButton.Back(); // closes the page
        Assert.Equal((previousSoundCount + 2, 0), (UiSounds.PlayCount, BackButton.Count));

        // This object swallows the key: nothing closes and no sound is played.
        new SceneObject("wall").Add<BackButton_DoNothing>();
        BackButton.Back();
        Assert.Equal(previousSoundCount + 2, UiSounds.PlayCount);
    }

    [Fact]
    public void A_notification_dot_shows_if_any_of_its_alerts_is_on_and_custom_alerts_are_saved()
    {
        // Custom alerts are written to the preferences, which the temporary folder keeps apart
        // from other tests.
        using var folder = new TemporaryPlayerFolder();
        AlertManager.Clear();
        var changes = 0;
        AlertManager.OnAlertChanged += Count;
        var dot = new SceneObject("dot");
        dot.Add(new AlertActivator { alerts = [eAlertType.Mission_Daily, eAlertType.Mission_Weekly] });
        var empty = new SceneObject("empty");
        empty.Add<AlertActivator>();
        Assert.False(dot.Active);
        // An activator without alerts removes itself and leaves its object visible.
        Assert.Null(empty.Get<AlertActivator>());
        Assert.True(empty.Active);

        AlertManager.SetAlert(eAlertType.Mission_Daily, true);
        // Repeats the current value and raises no event, so the five calls count as 4 changes.
        AlertManager.SetAlert(eAlertType.Mission_Daily, true);
        AlertManager.SetAlert(eAlertType.Mission_Weekly, true);
        AlertManager.SetAlert(eAlertType.Mission_Daily, false);
        Assert.True(dot.Active);
        AlertManager.SetAlert(eAlertType.Mission_Weekly, false);
        Assert.False(dot.Active);
        Assert.Equal(4, changes);

        AlertManager.SetCustomAlert("profile_101", true);
        AlertManager.SetCustomAlert("profile_102", false);
        Assert.Equal("{\"profile_101\":true,\"profile_102\":false}", Preferences.GetText("CustomAlerts"));
        // Clears the alerts in memory. The next query reads them from the preferences again.
        AlertManager.Clear();
        Assert.True(AlertManager.GetCustomAlert("profile_101"));
        Assert.False(AlertManager.GetCustomAlert("profile_103"));
        // Unreadable text counts as no saved alerts and leaves one line in the log.
        Preferences.SetText("CustomAlerts", "{damaged");
        AlertManager.Clear();
        Assert.False(AlertManager.GetCustomAlert("profile_101"));
        Assert.Single(LogLines);
        AlertManager.OnAlertChanged -= Count;
        AlertManager.Clear();

        void Count(eAlertType type, bool active) => changes++;
    }
}
