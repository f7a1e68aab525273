/*
 * Stores each command twice: in a flat list that keeps the order of registration for lookup and
 * display, and in a list per source that tells which commands to take out together. Both are
 * filled by the same call and must stay in step.
 */
namespace Bramwick.QA;

/// <summary>All commands of one type, in order of registration. Can remove all commands of a source, e.g. of a component.</summary>
public sealed class CommandContainer<T> where T : class
{
    private readonly List<T> _commandList = [];
    private readonly Dictionary<object, List<T>> _commandSourceDic = [];

    public IReadOnlyList<T> CommandList => _commandList;

    public void AddCommand(T command, object source) => AddCommands([command], source);

    public void AddCommands(List<T> commands, object source)
    {
        if (!_commandSourceDic.TryGetValue(source, out var sourceCommands))
            _commandSourceDic.Add(source, sourceCommands = []);
        sourceCommands.AddRange(commands);
        _commandList.AddRange(commands);
    }

    public void RemoveAllCommands(object source)
    {
        if (!_commandSourceDic.Remove(source, out var sourceCommands))
            return;
        // Removes one entry per registration, so a command that was also added under another
        // source keeps its other entry. An unknown source has already returned above.
        foreach (var command in sourceCommands)
            _commandList.Remove(command);
    }
}

/// <summary>Commands that are registered together.</summary>
public sealed class CommandGroup
{
    public List<StringCommandBase> stringCmds = [];
    public List<KeyCommandBase> keyCmds = [];
    public List<ButtonCommand> btnCmds = [];
    public object? source;

    public void Clear()
    {
        stringCmds.Clear();
        keyCmds.Clear();
        btnCmds.Clear();
        source = null;
    }
}
