using System.Diagnostics;
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>One game for each player's folder: two would overwrite each other's progress.</summary>
public static partial class OneGame
{
    private const string FileName = "game.lock";
    private const uint AnyProcess = uint.MaxValue;

    // A game that was just closed still puts its things away, and answers meanwhile.
    internal static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(4);

    private static readonly Lock s_turn = new();

    private static FileStream? s_lock;
    private static NamedPipeServerStream? s_door;

    /// <summary>False when another game has the folder: its window comes to the front, and this program should end.</summary>
    public static bool Begin()
    {
        var path = Storage.PathOf(FileName);
        var hasCalled = false;
        for (var since = Stopwatch.StartNew(); since.Elapsed < Patience; Thread.Sleep(100))
            try
            {
                var held = s_lock = new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                Task.Run(() => Listen(held)).Forget(); // the window does not wait for it
                return true;
            }
            catch (IOException error) when (IsHeld(error))
            {
                hasCalled = hasCalled || CallOther();
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Warning("Emberwatch", $"{path}: {error.Message}"); // whoever needs the folder will tell the player
                return true;
            }
        Log.Warning("Emberwatch", $"The game is open already, with the folder {Storage.Folder}.");
        return false;
    }

    /// <summary>Lets the next game have the folder.</summary>
    public static void End()
    {
        lock (s_turn)
        {
            Interlocked.Exchange(ref s_door, null)?.Dispose();
            Interlocked.Exchange(ref s_lock, null)?.Dispose();
        }
    }

    /// <summary>Another program has the file, and the disk is not just closed to writing: on Windows, Linux, macOS.</summary>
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
                    return; // the game has ended meanwhile
                door = s_door = new NamedPipeServerStream(PipeName(), PipeDirection.In, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
            }
            using (door)
                try
                {
                    await door.WaitForConnectionAsync().ConfigureAwait(false);
                    // On Windows the caller asks whose door this is, and a closed one gives no answer: it stays open until he has gone.
                    _ = await door.ReadAsync(new byte[1]).ConfigureAwait(false);
                }
                catch (Exception error) when (s_door == door && error is IOException or UnauthorizedAccessException)
                {
                    // On Windows: he had gone before anybody listened. Elsewhere: he is another user of this machine.
                }
                catch (Exception) when (s_door != door)
                {
                    return; // the game ends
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
            return false; // it ends just now, or the path of the system's temporary folder is too long for a pipe
        }
    }

    /// <summary>Windows lets only the program that the player has just used bring a window to the front, or whom that one allows it.</summary>
    [LibraryImport("user32.dll")]
    private static partial int AllowSetForegroundWindow(uint process);
}
