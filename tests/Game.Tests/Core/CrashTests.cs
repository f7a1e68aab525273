using System.Diagnostics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class CrashTests : IDisposable
{
    private readonly PlayerFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    /// <summary>A game that does nothing but save, until it is killed. Each text is one letter over and over.</summary>
    private static void Main(string[] args)
    {
        Storage.Folder = args[0];
        HeadlessHost.Begin();
        for (var i = 0; ; i++)
        {
            var text = new string((char)('a' + i % 26), 50_000 + i * 1000 % 50_000);
            AppUtil.SaveBinaryFile(text, "Data_Player1");
            Preferences.SetText("text", text);
            HeadlessHost.Frames(1);
            if (i != 5)
                continue;
            Preferences.Flush(); // they reach the disk in their own time; before the first time there is nothing to find
            Console.WriteLine("saved");
        }
    }

    [Fact]
    public void A_killed_game_leaves_its_last_good_save_and_settings()
    {
        for (var round = 0; round < 5; round++)
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!, [typeof(CrashTests).Assembly.Location, _folder.Path]) { RedirectStandardOutput = true };
            start.Environment["DOTNET_EnableDiagnostics"] = "0"; // killed, it would leave the runtime's own files behind
            using (var game = Process.Start(start)!)
            {
                Assert.Equal("saved", game.StandardOutput.ReadLine());
                Thread.Sleep(round * 7);
                game.Kill();
                game.WaitForExit();
            }
            Preferences.Reload();
            foreach (var text in new[] { AppUtil.LoadBinaryData("Data_Player1")!, Preferences.GetText("text") })
                Assert.True(text.Length >= 50_000 && text.All(letter => letter == text[0]));
        }
    }
}
