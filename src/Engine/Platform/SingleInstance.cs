using System.Diagnostics;
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>Ensures that only one instance of the game uses a data folder. Two would overwrite each other's progress.</summary>
public static partial class SingleInstance
{
    private const string FileName = "game.lock";
    private const uint AnyProcess = uint.MaxValue;

    // How long to wait for the lock. A previous instance still holds it while it is shutting down.
    internal static TimeSpan LockTimeout { get; set; } = TimeSpan.FromSeconds(4);

    private static readonly Lock s_lock = new();

    private static FileStream? s_lockFile;
    private static NamedPipeServerStream? s_pipe;

    /// <summary>Locks the data folder. If another instance has locked it, brings its window to the front and returns false.</summary>
    public static bool TryLock()
    {
        var path = Storage.GetPath(FileName);
        var hasNotified = false;
        for (var stopwatch = Stopwatch.StartNew(); stopwatch.Elapsed < LockTimeout; Thread.Sleep(100))
            try
            {
                var lockFile = s_lockFile = new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                Task.Run(() => ListenAsync(lockFile)).Forget(); // in the background, so that the window opens without delay
                return true;
            }
            catch (IOException error) when (IsSharingViolation(error))
            {
                hasNotified = hasNotified || NotifyOtherInstance();
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Warning("Emberwatch", $"Can't lock {path}: {error.Message}"); // not reported to the player here: the code that needs the folder does that
                return true;
            }
        Log.Warning("Emberwatch", $"The game is already running with the data folder {Storage.Folder}.");
        return false;
    }

    /// <summary>Releases the data folder for the next instance.</summary>
    public static void Unlock()
    {
        lock (s_lock)
        {
            Interlocked.Exchange(ref s_pipe, null)?.Dispose();
            Interlocked.Exchange(ref s_lockFile, null)?.Dispose();
        }
    }

    /// <summary>Whether another process has locked the file. The error codes are those of Windows (two), Linux and macOS.</summary>
    private static bool IsSharingViolation(IOException error) => error.HResult is unchecked((int)0x80070020) or unchecked((int)0x80070021) or 11 or 35;

    private static string GetPipeName() => "emberwatch-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(Storage.Folder)))[..16];

    private static async Task ListenAsync(FileStream lockFile)
    {
        while (true)
        {
            NamedPipeServerStream pipe;
            lock (s_lock)
            {
                if (s_lockFile != lockFile)
                    return; // the game has shut down meanwhile
                pipe = s_pipe = new NamedPipeServerStream(GetPipeName(), PipeDirection.In, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
            }
            using (pipe)
                try
                {
                    await pipe.WaitForConnectionAsync().ConfigureAwait(false);
                    // Don't close the pipe before the client disconnects: on Windows, the client checks the pipe's owner first,
                    // which fails on a closed pipe.
                    _ = await pipe.ReadAsync(new byte[1]).ConfigureAwait(false);
                }
                catch (Exception error) when (s_pipe == pipe && error is IOException or UnauthorizedAccessException)
                {
                    // Not a problem: on Windows, the client disconnected before it was accepted. On other systems, another user
                    // started the client.
                }
                catch (Exception) when (s_pipe != pipe)
                {
                    return; // the game is shutting down
                }
            MainThread.Post(static () => Device.BringWindowToFront?.Invoke());
        }
    }

    private static bool NotifyOtherInstance()
    {
        try
        {
            if (OperatingSystem.IsWindows())
                _ = AllowSetForegroundWindow(AnyProcess);
            using var pipe = new NamedPipeClientStream(".", GetPipeName(), PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(200);
            return true;
        }
        catch (Exception error) when (error is TimeoutException or IOException or UnauthorizedAccessException or ArgumentOutOfRangeException)
        {
            return false; // can't reach the other instance: it is exiting, or the path of the temporary folder is too long for a pipe
        }
    }

    /// <summary>Lets another process bring its window to the front. Otherwise, only the foreground process may do that.</summary>
    [LibraryImport("user32.dll")]
    private static partial int AllowSetForegroundWindow(uint process);
}
