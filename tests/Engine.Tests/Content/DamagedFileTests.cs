using System.Numerics;
using System.Text;

namespace Emberwatch.Engine.Tests.Content;

/// <summary>A damaged content file must cause a single log line and be treated as missing, while the game continues.</summary>
public sealed class DamagedFileTests : IDisposable
{
    private static readonly string[] s_files = ["Pages/box.qoi", "imp.rig", "hit.qoa", "song.qoa", "en.json"];

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-damaged").FullName;
    private readonly Action<LogLevel, string, string> _originalSink = Log.Sink;
    private readonly List<string> _log = [];

    public DamagedFileTests()
    {
        var index = new ContentIndex
        {
            Pages = { new AtlasPage { Id = 0, Name = "box", Width = 16, Height = 16 } },
            Sounds = { ("hit", ["hit"], ClipOrder.Random, false), ("song", ["song"], ClipOrder.Random, true) },
            Files = { ["Rigs/imp"] = "imp.rig", ["hit"] = "hit.qoa", ["song"] = "song.qoa", ["Strings/en"] = "en.json" },
        };
        Directory.CreateDirectory(Path.Combine(_folder, "Pages"));
        Write("Pages/box.qoi", Qoi.Encode(CreateNoise(16 * 16 * 4), 16, 16));
        using (var rig = new MemoryStream())
        {
            RigPart[] parts = [new() { Name = "root" }, new() { Name = "body", Anchors = new Dictionary<string, Vector2> { ["hit"] = default } }];
            var nod = new ClipData("idle", 1, true, [new ClipTrack("body", ClipProperty.Y, [new(0, 0, ClipEase.In), new(1, 9, ClipEase.Out)])], []);
            RigFile.Write(rig, new RigFile.Content(new Vector2(9), default, parts, [], [], [nod]));
            Write("imp.rig", rig.ToArray());
        }
        Write("hit.qoa", CreateSound(9000));
        Write("song.qoa", CreateSound(11 * AudioPlayer.SampleRate));
        Write("en.json", Encoding.UTF8.GetBytes("{\"greeting\": \"Good evening\"}"));
        using (var file = File.Create(Path.Combine(_folder, ContentIndex.FileName)))
            index.Write(file);
        HeadlessHost.Reset();
        Log.Sink = (_, _, message) => _log.Add(message);
    }

    public void Dispose()
    {
        Log.Sink = _originalSink;
        HeadlessHost.Reset();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Intact_files_load_without_log_messages()
    {
        Assert.True(Assets.Mount(_folder));
        Assert.Equal(s_files.Length, CountWorkingAssets());
        Assert.Empty(_log);
    }

    [Theory]
    [InlineData("truncated")]
    [InlineData("empty")]
    [InlineData("overwritten")]
    [InlineData("overwritten from the middle")]
    [InlineData("missing")]
    [InlineData("locked")]
    public void The_game_continues_without_a_damaged_file(string damage)
    {
        foreach (var name in s_files)
        {
            var intactBytes = File.ReadAllBytes(Path.Combine(_folder, name));
            Damage(name, intactBytes, damage);
            _log.Clear();
            Assert.True(Assets.Mount(_folder));
            Assert.InRange(CountWorkingAssets(), s_files.Length - 1, s_files.Length); // an image with random bytes in the middle still loads
            Assert.All(_log, line => Assert.Contains(Path.GetFileNameWithoutExtension(name), line));
            Assert.InRange(_log.Count, damage == "overwritten from the middle" ? 0 : 1, 1);
            Repair(name, intactBytes);
        }
    }

    [Theory]
    [InlineData("truncated")]
    [InlineData("empty")]
    [InlineData("overwritten")]
    [InlineData("overwritten from the middle")]
    [InlineData("missing")]
    public void A_folder_with_a_damaged_index_is_rejected_and_the_previous_one_stays_in_use(string damage)
    {
        Assert.True(Assets.Mount(_folder));
        var intactBytes = File.ReadAllBytes(Path.Combine(_folder, ContentIndex.FileName));
        Damage(ContentIndex.FileName, intactBytes, damage);
        Assert.False(Assets.Mount(_folder));
        Assert.Contains(ContentIndex.FileName, Assert.Single(_log));
        Assert.Equal(s_files.Length, CountWorkingAssets());
    }

    /// <summary>Loads every asset the way the game does. Returns how many of them work.</summary>
    private static int CountWorkingAssets()
    {
        using var page = PageMipmaps.TakeOrLoad(Assets.Pages[0]);
        var rig = Assets.GetRig("imp");
        if (rig is not null)
            new RigPlayer(rig).Play("idle");
        var audibleCount = 0;
        var radio = new SceneObject("radio").Add<AudioSource>();
        foreach (var name in (string[])["hit", "song"])
            if (Assets.GetSound(name) is { } sound)
            {
                radio.PlayOneShot(sound);
                var stereo = new float[sound.SamplesPerChannel * 2];
                AudioPlayer.Mix(stereo);
                audibleCount += Array.Exists(stereo, static it => it != 0) ? 1 : 0;
            }
        radio.Object.DestroyNow();
        AudioPlayer.Mix(new float[4096]);
        HeadlessHost.RunFrames();
        return (page.Pixels.ContainsAnyExcept(0u) ? 1 : 0) + (rig is null ? 0 : 1) + audibleCount + (Assets.ReadStrings("en") is { Count: > 0 } ? 1 : 0);
    }

    private void Damage(string name, byte[] intactBytes, string damage)
    {
        var path = Path.Combine(_folder, name);
        File.Delete(path);
        if (damage == "locked")
            Directory.CreateDirectory(path); // can't be opened as a file, not even by root
        else if (damage != "missing")
            Write(name, damage switch
            {
                "truncated" => intactBytes[..(intactBytes.Length / 2)],
                "empty" => [],
                "overwritten" => CreateNoise(intactBytes.Length),
                _ => [.. intactBytes[..(intactBytes.Length / 2)], .. CreateNoise(intactBytes.Length - intactBytes.Length / 2)],
            });
    }

    private void Repair(string name, byte[] intactBytes)
    {
        if (Directory.Exists(Path.Combine(_folder, name)))
            Directory.Delete(Path.Combine(_folder, name));
        Write(name, intactBytes);
    }

    private void Write(string name, byte[] bytes) => File.WriteAllBytes(Path.Combine(_folder, name), bytes);

    private static byte[] CreateSound(int frames) => Qoa.Encode([.. Enumerable.Range(0, frames).Select(static i => (short)(i % 100 * 200))], 1, AudioPlayer.SampleRate);

    private static byte[] CreateNoise(int length)
    {
        var bytes = new byte[length];
        new Random(7).NextBytes(bytes);
        return bytes;
    }
}
