/*
 * Filters messages by level, then sends them to the engine's log and to the optional Write
 * callback. Levels grow with detail, and a message passes if its level is not above LogLevel: at
 * Info (0), Error (-2) and Warn (-1) pass, but Debug (1) is dropped.
 */
namespace Vey.Engine;

public static class VeyLogger
{
    private const string Tag = "Vey";

    public enum Level
    {
        Never = -99,
        Error = -2,
        Warn = -1,
        Info = 0,
        Debug = 1,
        Any = 99,
    }

    /// <summary>Messages that are more detailed than this level are ignored.</summary>
    public static Level LogLevel { get; set; } = Level.Info;

    /// <summary>Called for every message that is logged.</summary>
    public static Action<Level, string>? Write { get; set; }

    public static void Debug(string message) => Put(Level.Debug, message);

    public static void Info(string message) => Put(Level.Info, message);

    public static void Warn(string message) => Put(Level.Warn, message);

    /// <summary>
    /// The full exception text goes to the engine's log only; Write receives just the message.
    /// </summary>
    public static void Warn(Exception error) => Put(Level.Warn, error.Message, $", {error}");

    public static void Error(string message) => Put(Level.Error, message);

    /// <summary>
    /// Bypasses Put to hand the engine the exception itself, so it has to repeat the level check.
    /// </summary>
    public static void Error(Exception error)
    {
        if (LogLevel < Level.Error)
            return;
        Log.Error(Tag, error);
        Write?.Invoke(Level.Error, $"[{Tag}] {error.Message}");
    }

    private static void Put(Level level, string message, string details = "")
    {
        if (LogLevel < level)
            return;
        // Debug messages appear as Info in the engine's log, while Write still receives the real
        // level.
        Log.Sink(level switch { Level.Error => Emberwatch.Engine.LogLevel.Error, Level.Warn => Emberwatch.Engine.LogLevel.Warning, _ => Emberwatch.Engine.LogLevel.Info }, Tag, message + details);
        Write?.Invoke(level, $"[{Tag}] {message}");
    }
}
