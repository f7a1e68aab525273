using System.Text;
using Emberwatch.Engine;
using Qel.Master;
using Qel.Master.Cache;
using Qel.Master.Network;

namespace Emberwatch.Game.Tests.MasterData;

public sealed class MasterFileTests : IDisposable
{
    private readonly PlayerFolder _folder = new();
    private readonly FileHost _host = new();

    public MasterFileTests()
    {
        HeadlessHost.Begin();
        TestManager.DestroyInstance();
        TestManager.Answer = static _ => ErrorHandlerResult.Retry;
        TestManager.Failures.Clear();
    }

    public void Dispose()
    {
        _host.Dispose();
        _folder.Dispose();
    }

    public sealed class TestManager : MasterManagerBase<TestManager>
    {
        public static MasterInfo List = null!;
        public static Func<int, ErrorHandlerResult> Answer = null!;
        public static readonly List<string> Failures = [];
        public static int UnderWay;

        protected override Task<MasterInfo> GetMasterInfoAsync(CancellationToken ct) => Task.FromResult(List);

        protected override Task OnStartMasterFilesDownloadAsync(CancellationToken ct) => Task.FromResult(UnderWay++);

        protected override Task OnEndMasterFilesDownloadAsync(CancellationToken ct) => Task.FromResult(UnderWay--);

        protected override Task<ErrorHandlerResult> MasterFilesDownloadErrorHandlerAsync(IReadOnlyList<FileDownloadError> errors, int retryCount, CancellationToken ct)
        {
            Failures.Add($"{retryCount}: {string.Join(", ", errors.Select(static it => it.error))}");
            return Task.FromResult(Answer(retryCount));
        }
    }

    private void Offer(string version, params (string Name, string Text)[] files)
    {
        foreach (var (name, text) in files)
            _host.Files[name] = text;
        TestManager.List = new MasterInfo(version, [.. files.Select(
            it => new MasterFileInfo([it.Name], _host.Address + it.Name, Encoding.UTF8.GetByteCount(it.Text), "ab12"))]);
    }

    private static void Update(CancellationToken ct = default) => HeadlessHost.Finish(TestManager.UpdateMasterAsync(ct));

    private List<string> Requested()
    {
        var names = _host.Requests.Select(static it => it.Trim('/').Split('?')[0]).Order().ToList();
        _host.Requests.Clear();
        return names;
    }

    private string[] Cached() => Directory.GetFiles(Directory.GetDirectories(_folder.Path).Single());

    [Fact]
    public void Only_what_is_new_or_damaged_is_fetched()
    {
        Offer("1", ("shop_item", "{\"shop\":\"불\"}"), ("event", "{}"));
        Update();
        Assert.Equal(["event", "shop_item"], Requested());
        Assert.Equal(("{\"shop\":\"불\"}", "1", true), (TestManager.GetMasterDataJson("shop_item"), TestManager.MasterVersion, TestManager.IsSuccessMasterUpdate));
        Assert.All(Cached(), static path => Assert.Matches("^[0-9A-F]{32}_[0-9A-F]{32}$", Path.GetFileName(path)));

        Offer("2", ("shop_item", "{\"shop\":\"불\"}"), ("event", "{\"a\":1}"));
        Update();
        Assert.Equal(["event"], Requested());
        Assert.Equal(("{\"a\":1}", "2"), (TestManager.GetMasterDataJson("event"), TestManager.MasterVersion));

        foreach (var path in Cached())
            File.WriteAllBytes(path, new byte[new FileInfo(path).Length]);
        Update();
        Assert.Equal(["event", "shop_item"], Requested());
        Assert.Equal("{\"a\":1}", TestManager.GetMasterDataJson("event"));

        TestManager.DeleteAllMasterFile();
        Assert.Empty(Cached());
    }

    [Fact]
    public void Failed_files_are_asked_for_again_after_a_pause()
    {
        Offer("1", ("good", "{}"), ("late", "[1]"));
        _host.Files.Remove("late");
        var update = TestManager.UpdateMasterAsync(default);
        HeadlessHost.RunUntil(static () => { Thread.Sleep(1); return TestManager.Failures.Count == 1; });
        Assert.Equal(["good", "late"], Requested());
        HeadlessHost.Run(0.9f);
        Assert.Empty(Requested());
        _host.Files["late"] = "[1]";
        HeadlessHost.Finish(update);
        Assert.Equal(["late"], Requested());
        Assert.Equal("[1]", TestManager.GetMasterDataJson("late"));
    }

    [Fact]
    public void A_file_of_another_size_is_no_success()
    {
        Offer("1", ("short", "[1,2,3]"));
        _host.Files["short"] = "[1]";
        TestManager.Answer = static retries => retries == 0 ? ErrorHandlerResult.Retry : ErrorHandlerResult.Complete;
        Update();
        Assert.Equal(["0: file size is different", "1: file size is different"], TestManager.Failures);
        Assert.False(TestManager.IsSuccessMasterUpdate);
        Assert.Empty(Cached());

        TestManager.Answer = static _ => ErrorHandlerResult.Abort;
        Assert.Equal("UpdateMasterAsync Abort.", Assert.Throws<MasterManagerException>(() => Update()).Message);
    }

    [Fact]
    public void An_update_can_be_cancelled_at_any_time()
    {
        Offer("1", ("none", "{}"));
        _host.Files.Clear();
        using var cancel = new CancellationTokenSource();
        var update = TestManager.UpdateMasterAsync(cancel.Token);
        HeadlessHost.RunUntil(static () => { Thread.Sleep(1); return TestManager.Failures.Count == 1; });
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => HeadlessHost.Finish(update));

        using var atOnce = new CancellationTokenSource();
        update = TestManager.UpdateMasterAsync(atOnce.Token);
        Assert.Equal(1, TestManager.UnderWay);
        atOnce.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => HeadlessHost.Finish(update));
        Assert.Equal(0, TestManager.UnderWay);
    }

    private FileDownloadError? Download(string url, long size = 5)
    {
        var path = Path.Combine(_folder.Path, "file");
        return HeadlessHost.Finish(new FileDownloader().DownloadAsync(url, path, size, null, default));
    }

    [Fact]
    public void Downloads_tell_what_went_wrong()
    {
        _host.Files["big"] = new string('x', 100_000);
        Assert.Equal((true, false), Download(_host.Address + "none") is { } missing ? (missing.isHttpError, missing.isNetworkError) : default);
        Assert.Equal((false, true), Download("http://127.0.0.1:1/x") is { } closed ? (closed.isHttpError, closed.isNetworkError) : default);
        Assert.Equal("file size is different", Download(_host.Address + "big")?.error);
        Assert.True(new FileInfo(Path.Combine(_folder.Path, "file")).Length <= 5);
    }

    [Theory]
    [InlineData("http://example.com/shop")]
    [InlineData("file:///etc/passwd")]
    [InlineData("/shop")]
    public void Files_come_over_https_or_from_this_machine(string url) => Assert.Equal("the address is not allowed", Download(url)?.error);

    [Fact]
    public void A_signed_address_keeps_its_signature()
    {
        _host.Files["file"] = "12345";
        Assert.Null(Download(_host.Address + "file?signature=abc"));
        Assert.Matches("^/file\\?signature=abc&[0-9]+$", _host.Requests.Single());
    }

    [Fact]
    public void A_full_cache_lets_go_of_what_was_not_used()
    {
        var gone = new List<string>();
        var cache = new LRUCache<int, string>(2, gone.Add);
        cache.Add(1, "one");
        cache.Add(2, "two");
        Assert.True(cache.TryGetValue(1, out _) && cache.ContainsKey(2));
        cache.Add(3, "three");
        cache.Add(1, "uno");
        cache.Add(4, "four");
        Assert.Equal(["two", "three"], gone);
        Assert.True(cache.Remove(4) && cache.Remove(1) && !cache.Remove(1));
        cache.Add(5, "five");
        cache.Clear();
        Assert.Equal(["two", "three", "four", "uno", "five"], gone);
        Assert.Equal(0, cache.Count);
        Assert.Throws<ArgumentOutOfRangeException>(static () => new LRUCache<int, string>(0, null));
    }
}
