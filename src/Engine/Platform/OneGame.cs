using System.Diagnostics;
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>Ensures that only one instance of the game uses a data folder. Two would overwrite each other's progress.</summary>
public static partial class OneGame
{
    private const string FileName = "game.lock";
    private const uint AnyProcess = uint.MaxValue;

    // How long to wait for the lock. A previous instance still holds it while it is shutting down.
    internal static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(4);

    private static readonly Lock s_turn = new();

    private static FileStream? s_lock;
    private static NamedPipeServerStream? s_door;

    /// <summary>Locks the data folder. If another instance has locked it, brings its window to the front and returns false.</summary>
    public static bool Begin()
    {
        var path = Storage.PathOf(FileName);
        var hasCalled = false;
        for (var since = Stopwatch.StartNew(); since.Elapsed < Patience; Thread.Sleep(100))
            try
            {
                var held = s_lock = new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                Task.Run(() => Listen(held)).Forget(); // in the background, to open the window without delay
                return true;
            }
            catch (IOException error) when (IsHeld(error))
            {
                hasCalled = hasCalled || CallOther();
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Warning("Emberwatch", $"{path}: {error.Message}"); // not reported to the player here: the code that needs the folder does that
                return true;
            }
        Log.Warning("Emberwatch", $"The game is open already, with the folder {Storage.Folder}.");
        return false;
    }

    /// <summary>Releases the data folder for the next instance.</summary>
    public static void End()
    {
        lock (s_turn)
        {
            Interlocked.Exchange(ref s_door, null)?.Dispose();
            Interlocked.Exchange(ref s_lock, null)?.Dispose();
        }
    }

    /// <summary>Whether another process has locked the file. The codes are those of Windows (two), Linux and macOS.</summary>
    private static bool IsHeld(IOException error) => error.HResult is unchecked((int)0x80070020) or unchecked((int)0x80070021) or 11 or 35;

    private static string PipeName() => "emberwatch-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(Storage.Folder)))[..16];

    private static async Task Listen(FileStream held)
    {
        while (true)
        {
            NamedPipeServerStream door;
            lock (s_turn)
            {
                if (s_lock != held)
                    return; // the game has shut down meanwhile
                door = s_door = new NamedPipeServerStream(PipeName(), PipeDirection.In, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
            }
            using (door)
                try
                {
                    await door.WaitForConnectionAsync().ConfigureAwait(false);
                    // Wait until the client disconnects: on Windows, it first verifies the pipe's owner, which fails on a closed pipe.
                    _ = await door.ReadAsync(new byte[1]).ConfigureAwait(false);
                }
                catch (Exception error) when (s_door == door && error is IOException or UnauthorizedAccessException)
                {
                    // On Windows, the client disconnected before it was accepted. Elsewhere, it belongs to another user.
                }
                catch (Exception) when (s_door != door)
                {
                    return; // the game is shutting down
                }
            MainThread.Post(static () => Device.ShowWindow?.Invoke());
        }
    }

    private static bool CallOther()
    {
        try
        {
            if (OperatingSystem.IsWindows())
                _ = AllowSetForegroundWindow(AnyProcess);
            using var pipe = new NamedPipeClientStream(".", PipeName(), PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(200);
            return true;
        }
        catch (Exception error) when (error is TimeoutException or IOException or UnauthorizedAccessException or ArgumentOutOfRangeException)
        {
            return false; // the other instance is exiting, or the path of the temporary folder is too long for a pipe
        }
    }

    /// <summary>Lets another process bring its window to the front. Otherwise, only the foreground process may do that.</summary>
    [LibraryImport("user32.dll")]
    private static partial int AllowSetForegroundWindow(uint process);
}
