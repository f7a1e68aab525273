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

    /// <summary>From now on each line also goes into this file, with its time in UTC: a game that was started by a click has no console.</summary>
    public static void KeepIn(string path)
    {
        try
        {
            var file = new LogFile(path);
            Sink = (level, tag, message) =>
            {
                ToConsole(level, tag, message);
                file.Write(Line(level, tag, message));
            };
            AppDomain.CurrentDomain.UnhandledException += (_, end) => file.Write($"The game ends: {end.ExceptionObject}"); // the console hears it anyway
            TaskScheduler.UnobservedTaskException += static (_, lost) => Error("Task", lost.Exception);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Warning("Log", $"Kept in no file: {error.Message}");
        }
    }

    internal static void ToConsole(LogLevel level, string tag, string message)
    {
        try
        {
            (level == LogLevel.Error ? Console.Error : Console.Out).WriteLine(Line(level, tag, message));
        }
        catch (IOException)
        {
            // Its terminal was closed, or the disk that it goes to is full: the game goes on without.
        }
    }

    private static string Line(LogLevel level, string tag, string message) =>
        level == LogLevel.Info ? $"[{tag}] {message}" : $"[{tag}] {level.ToString().ToLowerInvariant()}: {message}";
}
