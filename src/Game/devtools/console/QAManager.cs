/*
 * Holds the registered commands in three static containers, one each for typed, key and button
 * commands, and raises onCmdChanged after changes so that the console can rebuild its buttons. A
 * typed line is parsed, matched against name and parameters, then invoked, and its output goes
 * through TextWritten to the panel. Each command belongs to a source object, and Unregister
 * removes everything of that source at once. The state is static and outlives scenes, so commands
 * of a scene have to be unregistered when it goes.
 */
using System.Diagnostics;
using System.Text;

namespace Bramwick.QA;

/// <summary>
/// The developer console: registers commands and runs them. Most methods only work in development builds. In release
/// builds, the compiler removes all calls to them.
/// </summary>
public static class QAManager
{
    public const string DEFAULT_CANVAS_PATH = "QAManager";
    /// <summary>
    /// Shared source of commands registered without an owner. Unregistering it would remove all of
    /// them together, including "/Help".
    /// </summary>
    public const string EMPTY_SOURCE = "empty_source";
    public const string DEFINE_CONDITION = "INCLUDE_DEBUG_CONSOLE";

    private static readonly CommandContainer<StringCommandBase> stringCmdContainer = new();
    private static readonly CommandContainer<KeyCommandBase> keyCmdContainer = new();
    private static readonly CommandContainer<ButtonCommand> btnCmdContainer = new();

    /// <summary>
    /// Static field initializers run before this body, so the container already exists. The command
    /// is added to it directly and no event is raised.
    /// </summary>
    static QAManager() => stringCmdContainer.AddCommand(new StringCommand("/Help", "함수 목록", LogCommandList), EMPTY_SOURCE);

    public static event Action? onCmdChanged;

    /// <summary>Raised when the console writes text.</summary>
    public static event Action<string>? TextWritten;

    /// <summary>
    /// Does nothing if a live console exists, so repeated calls don't create a second canvas.
    /// </summary>
    [Conditional(DEFINE_CONDITION)]
    public static void Initialize()
    {
        if (Canvas_QAController.Instance is null)
            Scenes.Persist(Template.Create(DEFAULT_CANVAS_PATH));
    }

    [Conditional(DEFINE_CONDITION)]
    public static void RunStringCommand(string line)
    {
        if (CommandInput.ParseToCommandInputOrNull(line) is not { } input)
            return;
        var entered = "명령어 입력 : " + line + "\n";
        // With no match, nothing is run. The user sees the usage of every command with that name,
        // or "/Help" if there is none.
        if (FindCorrectFuncOrNull(input) is not { } command)
        {
            Write(entered + "명령어가 올바르지 않습니다.\n" + GetUsage(input.Command));
            return;
        }
        // Written before the command runs, so that the command's own output can replace it on the
        // panel.
        Write(entered);
        try
        {
            command.Invoke(input);
        }
        catch (Exception error)
        {
            // Words before a trailing string are not checked during matching, so a conversion can
            // still fail here: "/start x 2" reaches the int conversion of "x". For such errors the
            // usage is added to the message.
            var reason = error is FormatException or OverflowException ? $"{error.Message} ({command.Usage})" : error.Message;
            Log.Error("Console", error);
            // Raises the event directly instead of calling Write, because the error has just been
            // logged. The entered line is repeated since the panel shows only the latest text.
            TextWritten?.Invoke(entered + reason);
        }
    }

    /// <summary>
    /// Runs only the first command registered for the key, and does nothing if there is none.
    /// </summary>
    [Conditional(DEFINE_CONDITION)]
    public static void RunKeyCommand(Key keyCode) => keyCmdContainer.CommandList.FirstOrDefault(command => command.KeyCode == keyCode)?.Invoke();

    [Conditional(DEFINE_CONDITION)]
    public static void Register(StringCommandBase command) => Register(command, EMPTY_SOURCE);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(StringCommandBase command, object source) => Add(stringCmdContainer, command, source);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(KeyCommandBase command) => Register(command, EMPTY_SOURCE);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(KeyCommandBase command, object source) => Add(keyCmdContainer, command, source);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(ButtonCommand command) => Register(command, EMPTY_SOURCE);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(ButtonCommand command, object source) => Add(btnCmdContainer, command, source);

    [Conditional(DEFINE_CONDITION)]
    public static void Register(CommandGroup group)
    {
        // A group without a source falls under the shared one. The containers copy the entries
        // into their own lists, so the group can be cleared and reused afterwards.
        var source = group.source ?? EMPTY_SOURCE;
        stringCmdContainer.AddCommands(group.stringCmds, source);
        keyCmdContainer.AddCommands(group.keyCmds, source);
        btnCmdContainer.AddCommands(group.btnCmds, source);
        // Raised once for the whole group, so the buttons are not rebuilt for each command.
        onCmdChanged?.Invoke();
    }

    /// <summary>
    /// Matches the source by dictionary key, so pass the same object that was used to register. The
    /// event is raised even if nothing was removed.
    /// </summary>
    [Conditional(DEFINE_CONDITION)]
    public static void Unregister(object source)
    {
        stringCmdContainer.RemoveAllCommands(source);
        keyCmdContainer.RemoveAllCommands(source);
        btnCmdContainer.RemoveAllCommands(source);
        onCmdChanged?.Invoke();
    }

    [Conditional(DEFINE_CONDITION)]
    public static void RegisterQaFunctions<T>(bool dontDestroyOnLoad) where T : QaFunctionsBase, new()
    {
        var holder = new SceneObject($"[{DEFAULT_CANVAS_PATH}] - {typeof(T).Name}");
        // The holder is made persistent before the component is added, so it already survives
        // scene changes when the component starts its work.
        if (dontDestroyOnLoad)
            Scenes.Persist(holder);
        holder.Add<T>();
    }

    public static IReadOnlyList<StringCommandBase> GetStringCommandList() => stringCmdContainer.CommandList;

    /// <summary>
    /// This is the live list. A command that registers or unregisters others changes it, so a loop
    /// that invokes commands must run over a copy, as Canvas_QAController does.
    /// </summary>
    public static IReadOnlyList<KeyCommandBase> GetKeyCommandList() => keyCmdContainer.CommandList;

    public static IReadOnlyList<ButtonCommand> GetButtonCommandList() => btnCmdContainer.CommandList;

    /// <summary>
    /// Finds the first command with this name and matching parameters. A command whose last parameter is a string always
    /// matches.
    /// </summary>
    public static StringCommandBase? FindCorrectFuncOrNull(CommandInput input) => FindCommands(input.Command)
        .FirstOrDefault(command => command.IsParameterTypesCorrect(input.Parameters) || command.IsStringParamCommand());

    public static void LogCommandList()
    {
        var list = new StringBuilder("<color=#FFFF00>=== Command 리스트 ===</color>\n");
        foreach (var command in stringCmdContainer.CommandList)
            list.Append((command.Description + ":").PadRight(20)).Append('\t').Append(command.Command)
                .AppendJoin("", command.Parameters.Select(static it => "  " + it.Name)).Append('\n');
        list.Append("\n<color=#FFFF00>=== Key Command 리스트 ===</color>\n");
        foreach (var command in keyCmdContainer.CommandList)
            list.Append("KeyCode ").Append((command.KeyCode + ":").PadRight(10)).Append('\t').Append(command.Description).Append('\n');
        Write(list.ToString());
    }

    /// <summary>Writes text to the log and to the console's output panel.</summary>
    public static void Write(string text)
    {
        Log.Info("Console", text);
        TextWritten?.Invoke(text);
    }

    /// <summary>
    /// Common path of the single registrations: store first, then notify, because listeners read
    /// the lists again.
    /// </summary>
    private static void Add<T>(CommandContainer<T> container, T command, object source) where T : class
    {
        container.AddCommand(command, source);
        onCmdChanged?.Invoke();
    }

    /// <summary>
    /// Ignores case and keeps the order of registration, which decides between overloads that both
    /// match.
    /// </summary>
    private static IEnumerable<StringCommandBase> FindCommands(string name) =>
        stringCmdContainer.CommandList.Where(command => command.Command.Equals(name, StringComparison.OrdinalIgnoreCase));

    private static string GetUsage(string name)
    {
        // Overloads give one line each, so a command registered with two signatures shows both.
        var usages = FindCommands(name).Select(static command => command.Usage).ToList();
        return usages.Count == 0 ? "/Help" : string.Join('\n', usages);
    }
}
