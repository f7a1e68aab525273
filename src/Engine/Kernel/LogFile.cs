using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>The log on the disk, which anybody may read, copy and delete while the game runs. A disk that takes no more stops nobody.</summary>
internal sealed class LogFile : IDisposable
{
    public const int MostBytes = 8 << 20; // an error in every frame would fill the disk

    private readonly Lock _turn = new();
    private StreamWriter? _lines;

    /// <summary>The file of the start before stays beside it.</summary>
    public LogFile(string path)
    {
        try
        {
            if (File.Exists(path))
                File.Move(path, Path.ChangeExtension(path, ".before.txt"), overwrite: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // On Windows somebody holds one of them: this start writes on below the last one.
        }
        // Each line is handed to the system at once: it outlives even a crash in a native library.
        _lines = new StreamWriter(new FileStream(path, FileMode.Append, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        lock (_turn)
            try
            {
                if (_lines is null)
                    return;
                _lines.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{DateTime.UtcNow:yyyy-MM-dd HH:mm:ss.fff} {line}"));
                if (_lines.BaseStream.Position < MostBytes)
                    return;
                _lines.WriteLine("This file is full: the log ends here.");
                Dispose();
            }
            catch (IOException)
            {
                // The disk is full; there may be room for the next line.
            }
    }

    public void Dispose()
    {
        lock (_turn)
        {
            _lines?.Dispose();
            _lines = null;
        }
    }
}
