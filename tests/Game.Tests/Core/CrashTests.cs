using System.Diagnostics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class CrashTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    /// <summary>
    /// The process that the test kills: it saves continuously. Each text repeats a single letter, so that a half-written file is
    /// noticed.
    /// </summary>
    private static void Main(string[] args)
    {
        Storage.Folder = args[0];
        HeadlessHost.Reset();
        for (var i = 0; ; i++)
        {
            var text = new string((char)('a' + i % 26), 50_000 + i * 1000 % 50_000);
            AppUtil.SaveBinaryFile(text, "Data_Player1");
            Preferences.SetText("text", text);
            HeadlessHost.RunFrames(1);
            if (i != 5)
                continue;
            Preferences.Flush(); // preferences are written with a delay, and the test needs a first version
            Console.WriteLine("saved");
        }
    }

    [Fact]
    public void A_killed_game_leaves_its_last_good_save_and_settings()
    {
        for (var round = 0; round < 5; round++)
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!, [typeof(CrashTests).Assembly.Location, _folder.Path]) { RedirectStandardOutput = true };
            start.Environment["DOTNET_EnableDiagnostics"] = "0"; // a killed runtime would leave its diagnostics files behind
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
