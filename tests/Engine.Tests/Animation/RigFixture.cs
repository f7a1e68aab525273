using System.Numerics;

namespace Emberwatch.Engine.Tests.Animation;

/// <summary>
/// A content folder with a single rig, "Monster/imp": a body, its head, and a second face that only the clip "hit" shows. The
/// head's pivot is 100 units above the ground. The clip "move" turns the body by 90 degrees in one second.
/// </summary>
public sealed class RigFixture : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-rig").FullName;

    public RigFixture()
    {
        var index = new ContentIndex { Pages = { new AtlasPage { Id = 0, Name = "Monster", Width = 256, Height = 256 } } };
        RigPart[] parts =
        [
            new() { Name = "root" },
            CreatePart("body", new Vector2(100, 3), new Vector2(60, 0), new Vector2(140, 100)),
            CreatePart("head", new Vector2(100, 103), new Vector2(70, 100), new Vector2(130, 160)),
            CreatePart("hurt", new Vector2(100, 103), new Vector2(70, 100), new Vector2(130, 160), hidden: true),
        ];
        ClipData[] clips =
        [
            CreateClip("idle", 1, true, new ClipTrack("body", ClipProperty.Y, [new(0, 0, ClipEase.Linear)])),
            CreateClip("move", 1, true, new ClipTrack("body", ClipProperty.Rotation, [new(0, 0, ClipEase.Linear), new(1, 90, ClipEase.Linear)])) with
            {
                Events = [new ClipEvent(0, "cry"), new ClipEvent(0.5f, "step")],
            },
            CreateClip("hit", 0.4f, false, new ClipTrack("hurt", ClipProperty.Alpha, [new(0, 1, ClipEase.Hold)]), new ClipTrack("head", ClipProperty.X, [new(0, 16, ClipEase.Hold)])) with
            {
                Events = [new ClipEvent(0.4f, "hit")],
            },
        ];
        var rig = new RigFile.Content(new Vector2(200, 200), new Vector2(100, 3), parts, new() { ["head"] = "body", ["hurt"] = "head" }, [], [.. clips]);
        using (var file = File.Create(Path.Combine(_folder, "imp.rig")))
            RigFile.Write(file, rig);
        foreach (var part in parts)
            if (part.Sprite is { } sprite)
                index.Sprites.Add(sprite);
        index.Files.Add("Rigs/Monster/imp", "imp.rig");
        using (var file = File.Create(Path.Combine(_folder, ContentIndex.FileName)))
            index.Write(file);
        Assert.True(Assets.Mount(_folder));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private static ClipData CreateClip(string name, float length, bool loop, params ClipTrack[] tracks) => new(name, length, loop, tracks, []);

    private static RigPart CreatePart(string name, Vector2 joint, Vector2 min, Vector2 max, bool hidden = false) => new()
    {
        Name = name,
        SpriteName = "Monster.imp/" + name,
        Pivot = joint,
        IsHidden = hidden,
        Anchors = new Dictionary<string, Vector2> { ["mouth"] = new(100, 130) },
        Sprite = new Sprite { Name = "Monster.imp/" + name, PageIndex = 0, Size = new Vector2(200), Min = min, Max = max, Pivot = joint, TextureLeft = 0, TextureTop = 0, TextureRight = 1, TextureBottom = 1 },
    };
}
