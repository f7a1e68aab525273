namespace Emberwatch.Engine;

public enum LogLevel { Info, Warning, Error }

/// <summary>What the game tells those who look after it. Never holds secrets.</summary>
public static class Log
{
    /// <summary>Where lines go; tests put their own here.</summary>
    public static Action<LogLevel, string, string> Sink { get; set; } = ToConsole;

    public static void Info(string tag, string message) => Sink(LogLevel.Info, tag, message);

    public static void Warning(string tag, string message) => Sink(LogLevel.Warning, tag, message);

    public static void Error(string tag, string message) => Sink(LogLevel.Error, tag, message);

    public static void Error(string tag, Exception error) => Sink(LogLevel.Error, tag, error.ToString());

    internal static void ToConsole(LogLevel level, string tag, string message)
    {
        try
        {
            (level == LogLevel.Error ? Console.Error : Console.Out).WriteLine(
                level == LogLevel.Info ? $"[{tag}] {message}" : $"[{tag}] {level.ToString().ToLowerInvariant()}: {message}");
        }
        catch (IOException)
        {
            // Its terminal was closed, or the disk that it goes to is full: the game goes on without.
        }
    }
}
