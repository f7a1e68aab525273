/*
 * Collects the commands of a subclass in a static group: OnCreate clears it, lets RegisterCommands
 * fill it through the AddCommand overloads, and then hands it to the QAManager.
 */
namespace Bramwick.QA;

/// <summary>A set of console commands, which are removed when the object is destroyed.</summary>
public abstract class QaFunctionsBase : Component
{
    private static readonly CommandGroup _cachedCommands = new();
    private static readonly List<string> _activeFunctionClassNames = [];

    public virtual void RegisterCommands() { }

    protected override void OnCreate()
    {
        var name = GetType().Name;
        // Another object of an active class destroys itself here, before it can touch the shared
        // group.
        if (_activeFunctionClassNames.Contains(name))
        {
            Object.Destroy();
            return;
        }
        _cachedCommands.Clear();
        // Has to be set before registering, since OnDestroy unregisters by this object.
        _cachedCommands.source = this;
        RegisterCommands();
        _activeFunctionClassNames.Add(name);
        QAManager.Register(_cachedCommands);
    }

    protected override void OnDestroy()
    {
        _activeFunctionClassNames.Remove(GetType().Name);
        QAManager.Unregister(this);
    }

    protected static void AddCommand(StringCommandBase command) => _cachedCommands.stringCmds.Add(command);

    protected static void AddCommand(KeyCommandBase command) => _cachedCommands.keyCmds.Add(command);

    protected static void AddCommand(ButtonCommand command) => _cachedCommands.btnCmds.Add(command);
}
