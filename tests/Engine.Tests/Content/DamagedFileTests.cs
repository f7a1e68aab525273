using System.Numerics;
using System.Text;

namespace Emberwatch.Engine.Tests.Content;

/// <summary>A damaged content file must cause a single log line and be treated as missing, while the game continues.</summary>
public sealed class DamagedFileTests : IDisposable
{
    private static readonly string[] s_files = ["Pages/box.qoi", "imp.rig", "hit.qoa", "song.qoa", "en.json"];

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-damaged").FullName;
    private readonly Action<LogLevel, string, string> _sink = Log.Sink;
    private readonly List<string> _told = [];

    public DamagedFileTests()
    {
        var index = new ContentIndex
        {
            Pages = { new AtlasPage { Id = 0, Name = "box", Width = 16, Height = 16 } },
            Sounds = { ("hit", ["hit"], ClipOrder.Any, false), ("song", ["song"], ClipOrder.Any, true) },
            Files = { ["Rigs/imp"] = "imp.rig", ["hit"] = "hit.qoa", ["song"] = "song.qoa", ["Strings/en"] = "en.json" },
        };
        Directory.CreateDirectory(Path.Combine(_folder, "Pages"));
        Write("Pages/box.qoi", Qoi.Encode(Noise(16 * 16 * 4), 16, 16));
        using (var rig = new MemoryStream())
        {
            RigPart[] parts = [new() { Name = "root" }, new() { Name = "body", Anchors = new Dictionary<string, Vector2> { ["hit"] = default } }];
            var nod = new ClipData("idle", 1, true, [new ClipTrack("body", ClipProperty.Y, [new(0, 0, ClipEase.In), new(1, 9, ClipEase.Out)])], []);
            RigFile.Write(rig, new RigFile.Content(new Vector2(9), default, parts, [], [], [nod]));
            Write("imp.rig", rig.ToArray());
        }
        Write("hit.qoa", Sound(9000));
        Write("song.qoa", Sound(11 * AudioPlayer.Rate));
        Write("en.json", Encoding.UTF8.GetBytes("{\"greeting\": \"Good evening\"}"));
        using (var file = File.Create(Path.Combine(_folder, ContentIndex.FileName)))
            index.Write(file);
        HeadlessHost.Begin();
        Log.Sink = (_, _, message) => _told.Add(message);
    }

    public void Dispose()
    {
        Log.Sink = _sink;
        HeadlessHost.Begin();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Whole_files_give_everything_and_no_complaint()
    {
        Assert.True(Assets.Mount(_folder));
        Assert.Equal(s_files.Length, Use());
        Assert.Empty(_told);
    }

    [Theory]
    [InlineData("cut short")]
    [InlineData("empty")]
    [InlineData("overwritten")]
    [InlineData("overwritten from the middle")]
    [InlineData("gone")]
    [InlineData("locked")]
    public void The_game_goes_on_without_a_damaged_file(string damage)
    {
        foreach (var name in s_files)
        {
            var whole = File.ReadAllBytes(Path.Combine(_folder, name));
            Damage(name, whole, damage);
            _told.Clear();
            Assert.True(Assets.Mount(_folder));
            Assert.InRange(Use(), s_files.Length - 1, s_files.Length); // an image with random bytes in the middle still loads
            Assert.All(_told, line => Assert.Contains(Path.GetFileNameWithoutExtension(name), line));
            Assert.InRange(_told.Count, damage == "overwritten from the middle" ? 0 : 1, 1);
            Repair(name, whole);
        }
    }

    [Theory]
    [InlineData("cut short")]
    [InlineData("empty")]
    [InlineData("overwritten")]
    [InlineData("overwritten from the middle")]
    [InlineData("gone")]
    public void Without_a_sound_index_the_folder_is_refused_and_the_last_one_stays(string damage)
    {
        Assert.True(Assets.Mount(_folder));
        var whole = File.ReadAllBytes(Path.Combine(_folder, ContentIndex.FileName));
        Damage(ContentIndex.FileName, whole, damage);
        Assert.False(Assets.Mount(_folder));
        Assert.Contains(ContentIndex.FileName, Assert.Single(_told));
        Assert.Equal(s_files.Length, Use());
    }

    /// <summary>Loads every asset the way the game does. Returns how many of them work.</summary>
    private static int Use()
    {
        using var page = PagePixels.Take(Assets.Pages[0]);
        var rig = Assets.Rig("imp");
        if (rig is not null)
            new RigPlayer(rig).Play("idle");
        var heard = 0;
        var radio = new SceneObject("radio").Add<AudioSource>();
        foreach (var name in (string[])["hit", "song"])
            if (Assets.Sound(name) is { } sound)
            {
                radio.PlayOneShot(sound);
                var stereo = new float[sound.Frames * 2];
                AudioPlayer.Mix(stereo);
                heard += Array.Exists(stereo, static it => it != 0) ? 1 : 0;
            }
        radio.Object.DestroyNow();
        AudioPlayer.Mix(new float[4096]);
        HeadlessHost.Frames();
        return (page.All.ContainsAnyExcept(0u) ? 1 : 0) + (rig is null ? 0 : 1) + heard + (Assets.Strings("en") is { Count: > 0 } ? 1 : 0);
    }

    private void Damage(string name, byte[] whole, string damage)
    {
        var path = Path.Combine(_folder, name);
        File.Delete(path);
        if (damage == "locked")
            Directory.CreateDirectory(path); // can't be opened as a file, not even by root
        else if (damage != "gone")
            Write(name, damage switch
            {
                "cut short" => whole[..(whole.Length / 2)],
                "empty" => [],
                "overwritten" => Noise(whole.Length),
                _ => [.. whole[..(whole.Length / 2)], .. Noise(whole.Length - whole.Length / 2)],
            });
    }

    private void Repair(string name, byte[] whole)
    {
        if (Directory.Exists(Path.Combine(_folder, name)))
            Directory.Delete(Path.Combine(_folder, name));
        Write(name, whole);
    }

    private void Write(string name, byte[] bytes) => File.WriteAllBytes(Path.Combine(_folder, name), bytes);

    private static byte[] Sound(int frames) => Qoa.Encode([.. Enumerable.Range(0, frames).Select(static i => (short)(i % 100 * 200))], 1, AudioPlayer.Rate);

    private static byte[] Noise(int length)
    {
        var bytes = new byte[length];
        new Random(7).NextBytes(bytes);
        return bytes;
    }
}
