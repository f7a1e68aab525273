namespace Qel.Master;

/// <summary>Log output of the master file download.</summary>
public static class Logger
{
    private static Action<LogLevel, string, string>? _logger;

    /// <summary>Redirects the log messages. Null restores the game's log.</summary>
    public static void SetLogger(Action<LogLevel, string, string>? logger) => _logger = logger;

    public static void Log(string tag, string message) => Write(LogLevel.Info, tag, message);

    public static void LogDebug(string tag, string message) => Write(LogLevel.Info, tag, message);

    public static void LogWarning(string tag, string message) => Write(LogLevel.Warning, tag, message);

    public static void LogError(string tag, string message) => Write(LogLevel.Error, tag, message);

    private static void Write(LogLevel level, string tag, string message) => (_logger ?? Emberwatch.Engine.Log.Sink)(level, tag, message);
}
