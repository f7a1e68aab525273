using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>
/// The log file, with UTC timestamps. Other programs can read, copy and delete it while the game runs. If the disk is full,
/// lines are skipped.
/// </summary>
internal sealed class LogFile : IDisposable
{
    public const int MaxFileSize = 8 << 20; // without a limit, an error in every frame would fill the disk

    private readonly Lock _lock = new();
    private StreamWriter? _writer;

    /// <summary>Starts a new file. The log of the previous session is renamed to <c>*.before.txt</c>.</summary>
    public LogFile(string path)
    {
        try
        {
            if (File.Exists(path))
                File.Move(path, Path.ChangeExtension(path, ".before.txt"), overwrite: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Another program has the old log open, so Windows can't rename it. Append the new messages to the old log.
        }
        // Unbuffered: the last lines must survive a crash in a native library.
        _writer = new StreamWriter(new FileStream(path, FileMode.Append, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        lock (_lock)
            try
            {
                if (_writer is null)
                    return;
                _writer.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{DateTime.UtcNow:yyyy-MM-dd HH:mm:ss.fff} {line}"));
                if (_writer.BaseStream.Position < MaxFileSize)
                    return;
                _writer.WriteLine("This file is full: the log ends here.");
                Dispose();
            }
            catch (IOException)
            {
                // The disk is full: skip this line of the log. There may be space for the next one.
            }
    }

    public void Dispose()
    {
        lock (_lock)
        {
            _writer?.Dispose();
            _writer = null;
        }
    }
}
