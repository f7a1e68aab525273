namespace Emberwatch.Engine.Tests.Kernel;

public sealed class OneGameTests
{
    [Fact]
    public void A_second_game_on_the_same_folder_shows_the_first_and_ends()
    {
        var before = Storage.Folder;
        var folder = Directory.CreateTempSubdirectory("emberwatch-test").FullName;
        Storage.Folder = folder;
        HeadlessHost.Begin();
        var (shown, patience) = (0, OneGame.Patience);
        OneGame.Patience = TimeSpan.FromSeconds(0.5);
        Device.ShowWindow = () => shown++;
        try
        {
            Assert.Equal((true, false), (OneGame.Begin(), OneGame.Begin()));
            Assert.True(SpinWait.SpinUntil(() => { HeadlessHost.Frames(); return shown == 1; }, 5000));
            OneGame.End();
            Assert.True(OneGame.Begin());
        }
        finally
        {
            OneGame.End();
            (Device.ShowWindow, OneGame.Patience) = (null, patience);
            Storage.Folder = before;
            Directory.Delete(folder, recursive: true);
        }
    }
}
