namespace Emberwatch.Engine.Tests.Kernel;

public sealed class OneGameTests : IDisposable
{
    private readonly string _before = Storage.Folder;
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-test").FullName;
    private readonly TimeSpan _patience = OneGame.Patience;

    public OneGameTests()
    {
        Storage.Folder = _folder;
        OneGame.Patience = TimeSpan.FromSeconds(0.5);
    }

    public void Dispose()
    {
        OneGame.End();
        (Device.ShowWindow, OneGame.Patience, Storage.Folder) = (null, _patience, _before);
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Each_further_game_on_the_same_folder_shows_the_first_and_ends()
    {
        // Not in the constructor, or the test runner would wait for work that other threads post after the last frame.
        HeadlessHost.Begin();
        var shown = 0;
        Device.ShowWindow = () => shown++;
        Assert.True(OneGame.Begin());
        for (var further = 1; further <= 2; further++)
        {
            Assert.False(OneGame.Begin());
            Assert.True(SpinWait.SpinUntil(() => { HeadlessHost.Frames(); return shown == further; }, 5000));
        }
        OneGame.End();
        Assert.True(OneGame.Begin());
    }

    [Fact]
    public void A_folder_closed_to_writing_is_not_taken_for_an_open_game()
    {
        if (!OperatingSystem.IsLinux())
            return;
        // Linux doesn't allow writing to a running executable.
        File.CreateSymbolicLink(Path.Combine(_folder, "game.lock"), Environment.ProcessPath!);
        Assert.True(OneGame.Begin());
    }
}
