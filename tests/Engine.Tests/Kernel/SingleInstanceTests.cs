namespace Emberwatch.Engine.Tests.Kernel;

public sealed class SingleInstanceTests : IDisposable
{
    private readonly string _originalFolder = Storage.Folder;
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-test").FullName;
    private readonly TimeSpan _originalTimeout = SingleInstance.LockTimeout;

    public SingleInstanceTests()
    {
        Storage.Folder = _folder;
        SingleInstance.LockTimeout = TimeSpan.FromSeconds(0.5);
    }

    public void Dispose()
    {
        SingleInstance.Unlock();
        (Device.BringWindowToFront, SingleInstance.LockTimeout, Storage.Folder) = (null, _originalTimeout, _originalFolder);
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void A_second_instance_with_the_same_folder_shows_the_first_one_and_exits()
    {
        // Not in the constructor: the test runner would wait for calls that other threads post to the main thread after the last
        // frame, and these never run.
        HeadlessHost.Reset();
        var shownCount = 0;
        Device.BringWindowToFront = () => shownCount++;
        Assert.True(SingleInstance.TryLock());
        for (var attempt = 1; attempt <= 2; attempt++)
        {
            Assert.False(SingleInstance.TryLock());
            Assert.True(SpinWait.SpinUntil(() => { HeadlessHost.RunFrames(); return shownCount == attempt; }, 5000));
        }
        SingleInstance.Unlock();
        Assert.True(SingleInstance.TryLock());
    }

    [Fact]
    public void A_read_only_lock_file_is_not_mistaken_for_a_running_game()
    {
        if (!OperatingSystem.IsLinux())
            return;
        // Linux doesn't allow writing to a running executable.
        File.CreateSymbolicLink(Path.Combine(_folder, "game.lock"), Environment.ProcessPath!);
        Assert.True(SingleInstance.TryLock());
    }
}
