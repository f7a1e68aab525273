namespace Emberwatch.Engine;

public enum LogLevel { Info, Warning, Error }

/// <summary>Writes messages for developers and support. Never log secrets.</summary>
public static class Log
{
    /// <summary>Receives all messages. Tests replace it to capture them.</summary>
    public static Action<LogLevel, string, string> Sink { get; set; } = WriteToConsole;

    public static void Info(string tag, string message) => Sink(LogLevel.Info, tag, message);

    public static void Warning(string tag, string message) => Sink(LogLevel.Warning, tag, message);

    public static void Error(string tag, string message) => Sink(LogLevel.Error, tag, message);

    public static void Error(string tag, Exception error) => Sink(LogLevel.Error, tag, error.ToString());

    /// <summary>Also writes all further messages to a log file, because a game started from the desktop has no console.</summary>
    public static void AddFile(string path)
    {
        try
        {
            var file = new LogFile(path);
            Sink = (level, tag, message) =>
            {
                WriteToConsole(level, tag, message);
                file.Write(FormatLine(level, tag, message));
            };
            AppDomain.CurrentDomain.UnhandledException += (_, args) => file.Write($"The game crashed: {args.ExceptionObject}"); // only to the file: the runtime itself prints the exception to the console
            TaskScheduler.UnobservedTaskException += static (_, args) => Error("Task", args.Exception);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Warning("Log", $"Can't create the log file: {error.Message}");
        }
    }

    internal static void WriteToConsole(LogLevel level, string tag, string message)
    {
        try
        {
            (level == LogLevel.Error ? Console.Error : Console.Out).WriteLine(FormatLine(level, tag, message));
        }
        catch (IOException)
        {
            // Ignore the error: the game must not stop because its terminal was closed or the output is redirected to a full disk.
        }
    }

    private static string FormatLine(LogLevel level, string tag, string message) =>
        level == LogLevel.Info ? $"[{tag}] {message}" : $"[{tag}] {level.ToString().ToLowerInvariant()}: {message}";
}
