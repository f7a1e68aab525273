namespace HVT;

/// <summary>Leads shortcut keys to the pop-ups that are open, the newest first, unless something lies over them.</summary>
public sealed class InputManager : Singleton<InputManager>
{
    private readonly UiEventManager<Key> _keys = new();

    /// <param name="ui">Whose key it is; <see cref="Unregister"/> takes all of its keys off.</param>
    public void Register(object ui, Key evt, Action<Key> action) => _keys.Register(ui, evt, _ =>
    {
        if (ui is not Component listener || Keyboard.Reaches(listener))
            action(evt);
    });

    public void Register(object ui, Dictionary<Key, Action<Key>> evts)
    {
        foreach (var (evt, action) in evts)
            Register(ui, evt, action);
    }

    public void Unregister(object ui) => _keys.Unregister(ui);

    public void Event(Key evt) => _keys.Event(evt);
}
