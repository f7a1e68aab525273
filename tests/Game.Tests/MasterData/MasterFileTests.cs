using System.Text;
using Emberwatch.Engine;
using Qel.Master;
using Qel.Master.Cache;
using Qel.Master.Network;

namespace Emberwatch.Game.Tests.MasterData;

public sealed class MasterFileTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();
    private readonly TestFileServer _server = new();

    public MasterFileTests()
    {
        HeadlessHost.Reset();
        TestManager.DestroyInstance();
        TestManager.ChooseErrorResult = static _ => ErrorHandlerResult.Retry;
        TestManager.Failures.Clear();
    }

    public void Dispose()
    {
        _server.Dispose();
        _folder.Dispose();
    }

    public sealed class TestManager : MasterManagerBase<TestManager>
    {
        public static MasterInfo MasterInfo = null!;
        public static Func<int, ErrorHandlerResult> ChooseErrorResult = null!;
        public static readonly List<string> Failures = [];
        public static int ActiveDownloadCount;

        protected override Task<MasterInfo> GetMasterInfoAsync(CancellationToken ct) => Task.FromResult(MasterInfo);

        protected override Task OnStartMasterFilesDownloadAsync(CancellationToken ct) => Task.FromResult(ActiveDownloadCount++);

        protected override Task OnEndMasterFilesDownloadAsync(CancellationToken ct) => Task.FromResult(ActiveDownloadCount--);

        protected override Task<ErrorHandlerResult> MasterFilesDownloadErrorHandlerAsync(IReadOnlyList<FileDownloadError> errors, int retryCount, CancellationToken ct)
        {
            Failures.Add($"{retryCount}: {string.Join(", ", errors.Select(static it => it.error))}");
            return Task.FromResult(ChooseErrorResult(retryCount));
        }
    }

    private void Publish(string version, params (string Name, string Text)[] files)
    {
        foreach (var (name, text) in files)
            _server.Files[name] = text;
        TestManager.MasterInfo = new MasterInfo(version, [.. files.Select(
            it => new MasterFileInfo([it.Name], _server.Address + it.Name, Encoding.UTF8.GetByteCount(it.Text), "ab12"))]);
    }

    private static void Update(CancellationToken ct = default) => HeadlessHost.RunUntilCompleted(TestManager.UpdateMasterAsync(ct));

    private List<string> TakeRequestedNames()
    {
        var names = _server.Requests.Select(static it => it.Trim('/').Split('?')[0]).Order().ToList();
        _server.Requests.Clear();
        return names;
    }

    private string[] GetCachedFiles() => Directory.GetFiles(Directory.GetDirectories(_folder.Path).Single());

    [Fact]
    public void Only_new_or_damaged_files_are_downloaded()
    {
        Publish("1", ("shop_item", "{\"shop\":\"불\"}"), ("event", "{}"));
        Update();
        Assert.Equal(["event", "shop_item"], TakeRequestedNames());
        Assert.Equal(("{\"shop\":\"불\"}", "1", true), (TestManager.GetMasterDataJson("shop_item"), TestManager.MasterVersion, TestManager.IsSuccessMasterUpdate));
        Assert.All(GetCachedFiles(), static path => Assert.Matches("^[0-9A-F]{32}_[0-9A-F]{32}$", Path.GetFileName(path)));

        Publish("2", ("shop_item", "{\"shop\":\"불\"}"), ("event", "{\"a\":1}"));
        Update();
        Assert.Equal(["event"], TakeRequestedNames());
        Assert.Equal(("{\"a\":1}", "2"), (TestManager.GetMasterDataJson("event"), TestManager.MasterVersion));

        foreach (var path in GetCachedFiles())
            File.WriteAllBytes(path, new byte[new FileInfo(path).Length]);
        Update();
        Assert.Equal(["event", "shop_item"], TakeRequestedNames());
        Assert.Equal("{\"a\":1}", TestManager.GetMasterDataJson("event"));

        TestManager.DeleteAllMasterFile();
        Assert.Empty(GetCachedFiles());
    }

    [Fact]
    public void Failed_downloads_are_retried_after_a_pause()
    {
        Publish("1", ("good", "{}"), ("late", "[1]"));
        _server.Files.Remove("late");
        var update = TestManager.UpdateMasterAsync(default);
        HeadlessHost.RunUntil(static () => { Thread.Sleep(1); return TestManager.Failures.Count == 1; });
        Assert.Equal(["good", "late"], TakeRequestedNames());
        HeadlessHost.RunFor(0.9f);
        Assert.Empty(TakeRequestedNames());
        _server.Files["late"] = "[1]";
        HeadlessHost.RunUntilCompleted(update);
        Assert.Equal(["late"], TakeRequestedNames());
        Assert.Equal("[1]", TestManager.GetMasterDataJson("late"));
    }

    [Fact]
    public void A_file_of_the_wrong_size_is_an_error()
    {
        Publish("1", ("short", "[1,2,3]"));
        _server.Files["short"] = "[1]";
        TestManager.ChooseErrorResult = static retries => retries == 0 ? ErrorHandlerResult.Retry : ErrorHandlerResult.Complete;
        Update();
        Assert.Equal(["0: file size is different", "1: file size is different"], TestManager.Failures);
        Assert.False(TestManager.IsSuccessMasterUpdate);
        Assert.Empty(GetCachedFiles());

        TestManager.ChooseErrorResult = static _ => ErrorHandlerResult.Abort;
        Assert.Equal("UpdateMasterAsync Abort.", Assert.Throws<MasterManagerException>(() => Update()).Message);
    }

    [Fact]
    public void An_update_can_be_canceled_at_any_time()
    {
        Publish("1", ("none", "{}"));
        _server.Files.Clear();
        using var cancel = new CancellationTokenSource();
        var update = TestManager.UpdateMasterAsync(cancel.Token);
        HeadlessHost.RunUntil(static () => { Thread.Sleep(1); return TestManager.Failures.Count == 1; });
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => HeadlessHost.RunUntilCompleted(update));

        using var cancelAtStart = new CancellationTokenSource();
        update = TestManager.UpdateMasterAsync(cancelAtStart.Token);
        Assert.Equal(1, TestManager.ActiveDownloadCount);
        cancelAtStart.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => HeadlessHost.RunUntilCompleted(update));
        Assert.Equal(0, TestManager.ActiveDownloadCount);
    }

    private FileDownloadError? Download(string url, long size = 5)
    {
        var path = Path.Combine(_folder.Path, "file");
        return HeadlessHost.RunUntilCompleted(new FileDownloader().DownloadAsync(url, path, size, null, default));
    }

    [Fact]
    public void Downloads_report_the_kind_of_error()
    {
        _server.Files["big"] = new string('x', 100_000);
        Assert.Equal((true, false), Download(_server.Address + "none") is { } missing ? (missing.isHttpError, missing.isNetworkError) : default);
        Assert.Equal((false, true), Download("http://127.0.0.1:1/x") is { } closed ? (closed.isHttpError, closed.isNetworkError) : default);
        Assert.Equal("file size is different", Download(_server.Address + "big")?.error);
        Assert.True(new FileInfo(Path.Combine(_folder.Path, "file")).Length <= 5);
    }

    [Theory]
    [InlineData("http://example.com/shop")]
    [InlineData("file:///etc/passwd")]
    [InlineData("/shop")]
    public void Only_HTTPS_and_loopback_addresses_are_allowed(string url) => Assert.Equal("the address is not allowed", Download(url)?.error);

    [Fact]
    public void A_signed_URL_keeps_its_signature()
    {
        _server.Files["file"] = "12345";
        Assert.Null(Download(_server.Address + "file?signature=abc"));
        Assert.Matches("^/file\\?signature=abc&[0-9]+$", _server.Requests.Single());
    }

    [Fact]
    public void A_full_cache_evicts_the_least_recently_used_entry()
    {
        var evicted = new List<string>();
        var cache = new LRUCache<int, string>(2, evicted.Add);
        cache.Add(1, "one");
        cache.Add(2, "two");
        Assert.True(cache.TryGetValue(1, out _) && cache.ContainsKey(2));
        cache.Add(3, "three");
        cache.Add(1, "uno");
        cache.Add(4, "four");
        Assert.Equal(["two", "three"], evicted);
        Assert.True(cache.Remove(4) && cache.Remove(1) && !cache.Remove(1));
        cache.Add(5, "five");
        cache.Clear();
        Assert.Equal(["two", "three", "four", "uno", "five"], evicted);
        Assert.Equal(0, cache.Count);
        Assert.Throws<ArgumentOutOfRangeException>(static () => new LRUCache<int, string>(0, null));
    }
}
