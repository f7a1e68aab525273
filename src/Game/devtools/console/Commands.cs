/*
 * Turns typed lines, keys and buttons into calls of handlers. For a typed line, CommandInput
 * splits the words, StringCommandBase compares them with the handler's parameters, and the generic
 * StringCommand classes convert them and call the handler. Matching and running are separate
 * steps, because a command that ends in a string accepts a varying number of words, which are
 * joined before conversion. Key and button commands get their arguments at construction and parse
 * nothing.
 */
using System.Globalization;
using System.Reflection;

namespace Bramwick.QA;

/// <summary>An input line, split into command and parameters. Two spaces in a row mean an empty parameter.</summary>
public sealed class CommandInput(string command, string[] parameters)
{
    public string Command { get; } = command;
    public string[] Parameters { get; } = parameters;

    public static CommandInput? ParseToCommandInputOrNull(string? line)
    {
        if (string.IsNullOrEmpty(line))
            return null;
        // Empty entries are kept, so "/a  b" gives "/a", "" and "b". Split returns at least one
        // element, which makes words[0] valid.
        var words = line.Split(' ');
        return new CommandInput(words[0], words[1..]);
    }
}

/// <summary>A command that can be typed. Its parameters are those of the handler.</summary>
public abstract class StringCommandBase(string command, string description, Delegate handler)
{
    public string Command { get; } = command;
    public string Description { get; } = description;
    /// <summary>
    /// Read from the handler by reflection, so the parameter names in the handler's code, even
    /// those of a lambda, are what Usage shows to the user.
    /// </summary>
    public ParameterInfo[] Parameters { get; } = handler.Method.GetParameters();

    /// <summary>The syntax, e.g. "/summon monsterKey amount".</summary>
    public string Usage => string.Join(' ', Parameters.Select(static it => it.Name).Prepend(Command));

    /// <summary>Whether the last parameter is a string, which receives the rest of the input line.</summary>
    public bool IsStringParamCommand() => Parameters is [.., var last] && last.ParameterType == typeof(string);

    /// <summary>
    /// Needs exactly one word per parameter. It tests the words as typed, before any joining, so
    /// "/start 3 a b" fails here for a handler with an int and a string and is accepted only
    /// through IsStringParamCommand.
    /// </summary>
    public bool IsParameterTypesCorrect(string[] words)
    {
        if (words.Length != Parameters.Length)
            return false;
        for (var i = 0; i < words.Length; i++)
            if (!CanConvert(words[i], Parameters[i].ParameterType))
                return false;
        return true;
    }

    /// <summary>
    /// Joins the words first if the last parameter is a string, so that the overload below receives
    /// one word per parameter.
    /// </summary>
    public void Invoke(CommandInput input) => Invoke(IsStringParamCommand() ? JoinTrailingWords(input.Parameters) : input.Parameters);

    /// <summary>
    /// Expects at least as many words as the handler has parameters, because implementations index
    /// the array without checking its length.
    /// </summary>
    public abstract void Invoke(string[] words);

    /// <summary>
    /// Throws FormatException or OverflowException if the word does not fit the type;
    /// QAManager.RunStringCommand catches both and adds the usage. A string passes through
    /// unchanged.
    /// </summary>
    protected static T Convert<T>(string word) => (T)System.Convert.ChangeType(word, typeof(T), CultureInfo.InvariantCulture);

    /// <summary>
    /// Only int, long and float are tested. Any other type counts as convertible here, so a
    /// mismatch would first show up in Convert.
    /// </summary>
    private static bool CanConvert(string word, Type type) =>
        type == typeof(int) ? int.TryParse(word, out _)
        : type == typeof(long) ? long.TryParse(word, out _)
        : type != typeof(float) || float.TryParse(word, out _);

    /// <summary>
    /// Keeps the words of the preceding parameters and merges the rest. With two parameters, "3 a
    /// b" becomes "3" and "a b". At least one word must be left for the string, even an empty one:
    /// "3" alone throws, but "3" followed by a space gives an empty string.
    /// </summary>
    private string[] JoinTrailingWords(string[] words)
    {
        var precedingCount = Parameters.Length - 1;
        if (words.Length <= precedingCount)
            throw new FormatException($"Expected: {Usage}");
        return [.. words[..precedingCount], string.Join(' ', words[precedingCount..]).TrimStart(' ')];
    }
}

public sealed class StringCommand(string command, string description, Action action) : StringCommandBase(command, description, action)
{
    public override void Invoke(string[] words) => action();
}

public sealed class StringCommand<T1>(string command, string description, Action<T1> action) : StringCommandBase(command, description, action)
{
    public override void Invoke(string[] words) => action(Convert<T1>(words[0]));
}

public sealed class StringCommand<T1, T2>(string command, string description, Action<T1, T2> action) : StringCommandBase(command, description, action)
{
    public override void Invoke(string[] words) => action(Convert<T1>(words[0]), Convert<T2>(words[1]));
}

public sealed class StringCommand<T1, T2, T3>(string command, string description, Action<T1, T2, T3> action)
    : StringCommandBase(command, description, action)
{
    public override void Invoke(string[] words) => action(Convert<T1>(words[0]), Convert<T2>(words[1]), Convert<T3>(words[2]));
}

public sealed class StringCommand<T1, T2, T3, T4>(string command, string description, Action<T1, T2, T3, T4> action)
    : StringCommandBase(command, description, action)
{
    public override void Invoke(string[] words) => Invoke(Convert<T1>(words[0]), Convert<T2>(words[1]), Convert<T3>(words[2]), Convert<T4>(words[3]));

    /// <summary>
    /// Calls the handler with typed values, without going through text.
    /// </summary>
    public void Invoke(T1 first, T2 second, T3 third, T4 fourth) => action(first, second, third, fourth);
}

/// <summary>A command with a shortcut key.</summary>
public abstract class KeyCommandBase(Key keyCode, string description)
{
    public Key KeyCode { get; } = keyCode;
    public string Description { get; } = description;

    public abstract void Invoke();
}

public sealed class KeyCommand(Key keyCode, string description, Action action) : KeyCommandBase(keyCode, description)
{
    public override void Invoke() => action();
}

/// <summary>
/// The argument is fixed at registration, so one handler can serve several keys with different
/// values.
/// </summary>
public sealed class KeyCommand<T1>(Key keyCode, string description, Action<T1> action, T1 param1) : KeyCommandBase(keyCode, description)
{
    public override void Invoke() => action(param1);
}

public sealed class KeyCommand<T1, T2>(Key keyCode, string description, Action<T1, T2> action, T1 param1, T2 param2)
    : KeyCommandBase(keyCode, description)
{
    public override void Invoke() => action(param1, param2);
}

public sealed class KeyCommand<T1, T2, T3>(Key keyCode, string description, Action<T1, T2, T3> action, T1 param1, T2 param2, T3 param3)
    : KeyCommandBase(keyCode, description)
{
    public override void Invoke() => action(param1, param2, param3);
}

public sealed class KeyCommand<T1, T2, T3, T4>(
    Key keyCode, string description, Action<T1, T2, T3, T4> action, T1 param1, T2 param2, T3 param3, T4 param4)
    : KeyCommandBase(keyCode, description)
{
    public override void Invoke() => action(param1, param2, param3, param4);
}

/// <summary>A command with a button in the console.</summary>
public sealed class ButtonCommand(string description, Action action)
{
    public string Description { get; } = description;

    public void Invoke() => action();
}
