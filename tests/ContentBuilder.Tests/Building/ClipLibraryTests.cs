using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Building;

public sealed class ClipLibraryTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-clips").FullName;

    public ClipLibraryTests()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "families"));
        Write("families/beast", """
            {
              "joints": { "head": "body" },
              "clips": {
                "move": { "length": 1, "loop": true, "tracks": { "root.y": [[0, 0]], "head.x": [[0, 1]] }, "events": [[0.5, "step"]] },
                "idle": { "from": "move" }
              }
            }
            """);
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Overriding_a_clip_of_the_family_also_changes_the_clips_that_extend_it()
    {
        Write("wolf", """{ "family": "beast", "clips": { "move": { "from": "move", "length": 2, "tracks": { "head.x": [], "tail.rotation": [[0.5, 9, "back"]] } } } }""");
        var wolf = new ClipLibrary(_folder).Load("wolf");
        Assert.Equal("body", wolf.Joints["head"]);
        foreach (var name in (string[])["move", "idle"])
        {
            var clip = wolf.Clips.Single(clip => clip.Name == name);
            Assert.Equal((2, true, 1), (clip.Length, clip.Loop, clip.Events.Length));
            Assert.Equal([("root", ClipProperty.Y), ("tail", ClipProperty.Rotation)], clip.Tracks.Select(track => (track.Part, track.Property)));
            Assert.Equal(new Keyframe(0.5f, 9, ClipEase.Back), clip.Tracks[1].Keys[0]);
        }
    }

    [Theory]
    [InlineData("""{ "length": 1, "tracks": { "body.size": [[0, 1]] } }""", "no such property")]
    [InlineData("""{ "length": 1, "tracks": { "body.x": [[0, 1, "soft"]] } }""", "no ease 'soft'")]
    [InlineData("""{ "length": 1, "tracks": { "body.x": [[2, 1]] } }""", "outside the clip")]
    [InlineData("""{ "length": 1, "tracks": { "body.x": [[0.5, 1], [0.2, 1]] } }""", "must increase")]
    [InlineData("""{ "tracks": {} }""", "no length")]
    [InlineData("""{ "from": "fly" }""", "'fly' does not exist")]
    [InlineData("""{ "from": "run" }""", "does not exist")]
    public void Mistakes_are_reported_with_file_and_line(string clip, string message)
    {
        Write("wolf", $$"""
            {
              "clips": {
                "run": {{clip}}
              }
            }
            """);
        var error = Assert.Throws<ContentException>(() => new ClipLibrary(_folder).Load("wolf")).ToString();
        Assert.Matches(@"wolf\.json\([23]\): error", error);
        Assert.Contains(message, error);
    }

    /// <summary>
    /// Clips of a family may animate parts that some rigs of the family don't have. Clips of a single rig may not.
    /// </summary>
    [Fact]
    public void Every_clip_of_the_game_moves_only_parts_that_exist()
    {
        GameContent.Load();
        using var errors = new ErrorCollector();
        var clips = Path.Combine(GameContent.Folder, "animation");
        var library = new ClipLibrary(clips);
        foreach (var file in Directory.GetFiles(clips, "*.json", SearchOption.AllDirectories))
        {
            var name = Path.GetRelativePath(clips, file)[..^".json".Length].Replace('\\', '/');
            if (name.StartsWith("families/", StringComparison.Ordinal) || !errors.Require(Assets.HasRig(name), $"{name}: the drawing has no parts"))
                continue;
            var rig = name.StartsWith("Weapons/", StringComparison.Ordinal) ? Assets.GetRig("Characters/rowan")!.WithWeapon(Assets.GetRig(name)!) : Assets.GetRig(name)!;
            foreach (var (clip, part, line) in library.GetAnimatedParts(name))
                errors.Require(rig.IndexOf(part) >= 0, $"{name}.json({line}): clip '{clip}' moves '{part}', which doesn't exist in the drawing");
        }
    }

    private void Write(string name, string text) => File.WriteAllText(Path.Combine(_folder, name + ".json"), text);
}
