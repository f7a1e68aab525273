namespace HVT;

/// <summary>Passes key presses to the windows that registered for them, newest first. Skips covered windows.</summary>
public sealed class InputManager : Singleton<InputManager>
{
    private readonly UiEventManager<Key> _keyEvents = new();

    /// <param name="ui">Owner of the shortcut. <see cref="Unregister"/> removes all shortcuts of an owner.</param>
    public void Register(object ui, Key evt, Action<Key> action) => _keyEvents.Register(ui, evt, _ =>
    {
        if (ui is not Component listener || Keyboard.HasFocus(listener))
            action(evt);
    });

    public void Register(object ui, Dictionary<Key, Action<Key>> evts)
    {
        foreach (var (evt, action) in evts)
            Register(ui, evt, action);
    }

    public void Unregister(object ui) => _keyEvents.Unregister(ui);

    public void Event(Key evt) => _keyEvents.Event(evt);
}
