using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>Records all warnings and errors that are logged until it is disposed.</summary>
public sealed class LogRecorder : IDisposable
{
    private readonly Action<LogLevel, string, string> _originalSink = Log.Sink;

    public List<string> Lines { get; } = [];

    public LogRecorder() => Log.Sink = (level, _, message) =>
    {
        if (level != LogLevel.Info)
            Lines.Add(message);
    };

    public void Dispose() => Log.Sink = _originalSink;
}
