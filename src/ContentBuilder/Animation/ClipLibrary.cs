using System.Text.Json;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>An item that a character holds: a drawing attached to one of the character's parts.</summary>
internal sealed record HeldItem(string Name, string Sprite, string PartName, string Anchor, float Scale);

/// <summary>The joints, held items and clips of a rig. Joints and clips include inherited ones.</summary>
internal sealed record RigAnimation(string File, Dictionary<string, string> Joints, List<HeldItem> HeldItems, List<ClipData> Clips)
{
    public static readonly RigAnimation None = new("", [], [], []);
}

/// <summary>Reads animation files. See content/animation/README.md for the format.</summary>
internal sealed class ClipLibrary(string folder)
{
    private sealed record AnimationFile(string File, string Text, JsonElement Root)
    {
        public IEnumerable<JsonProperty> Clips => GetProperties(Root, "clips");

        /// <summary>Returns the line number of the first JSON member with this name, for error messages.</summary>
        public int FindLine(string member)
        {
            var at = Text.IndexOf($"\"{member}\":", StringComparison.Ordinal);
            return at < 0 ? 1 : 1 + Text.AsSpan(0, at).Count('\n');
        }
    }

    /// <param name="name">Path of the rig, such as "Monster/wolf".</param>
    /// <returns><see cref="RigAnimation.None"/> if the rig has no animation file.</returns>
    public RigAnimation Load(string name)
    {
        if (!File.Exists(GetPath(name)))
            return RigAnimation.None;
        var files = ReadInheritanceChain(name).ToList();

        var joints = new Dictionary<string, string>();
        foreach (var joint in files.SelectMany(file => GetProperties(file.Root, "joints")))
            joints.TryAdd(joint.Name, joint.Value.GetString()!);

        var clips = files.SelectMany(file => file.Clips).Select(clip => clip.Name).Distinct().Select(clip => BuildClip(files, clip, 0, 0)).ToList();
        return new RigAnimation(files[0].File, joints, GetProperties(files[0].Root, "holds").Select(held => ReadHeldItem(files[0], held)).ToList(), clips);
    }

    /// <summary>
    /// Returns the parts that the rig's own clips animate, with the clip's name and line number. Used to find parts that the
    /// drawing doesn't have. Inherited clips are skipped, because they may animate such parts.
    /// </summary>
    public IEnumerable<(string Clip, string Part, int Line)> GetAnimatedParts(string name)
    {
        if (!File.Exists(GetPath(name)))
            yield break;
        var ownFile = ReadInheritanceChain(name).First();
        foreach (var clip in ownFile.Clips)
            foreach (var track in GetProperties(clip.Value, "tracks"))
                yield return (clip.Name, track.Name.Split('.')[0], ownFile.FindLine(track.Name));
    }

    private string GetPath(string name) => Path.Combine(folder, name + ".json");

    /// <summary>Returns the rig's file and the files that it inherits from, nearest first.</summary>
    private IEnumerable<AnimationFile> ReadInheritanceChain(string name)
    {
        for (string? next = name; next != null;)
        {
            var file = GetPath(next);
            if (!File.Exists(file))
                throw new ContentException(GetPath(name), $"there is no animation file '{next}.json'.");
            var text = File.ReadAllText(file);
            var source = new AnimationFile(file, text, Json.Parse(file, text));
            yield return source;
            next = source.Root.TryGetProperty("family", out var family) ? "families/" + family.GetString() : null;
        }
    }

    /// <summary>
    /// Builds a clip. A clip can extend another one, named by its property "from". With the clip's own name, it extends the
    /// inherited clip of that name (like a base call). Any other name means the most derived clip (like a virtual call).
    /// </summary>
    private static ClipData BuildClip(List<AnimationFile> files, string clip, int level, int depth)
    {
        while (level < files.Count && files[level].Clips.All(item => item.Name != clip))
            level++;
        if (level == files.Count)
            throw new ContentException(files[0].File, files[0].FindLine("clips"), $"clip '{clip}' does not exist, but another clip extends it (\"from\").");

        var file = files[level];
        if (depth > 16)
            throw new ContentException(file.File, file.FindLine(clip), $"clip '{clip}' extends itself (\"from\").");
        var json = file.Root.GetProperty("clips").GetProperty(clip);
        ClipData? baseClip = null;
        if (json.TryGetProperty("from", out var from))
        {
            var other = from.GetString()!;
            baseClip = BuildClip(files, other, other == clip ? level + 1 : 0, depth + 1);
        }

        return ReadClip(file, clip, json, baseClip);
    }

    private static HeldItem ReadHeldItem(AnimationFile file, JsonProperty held)
    {
        string GetText(string member) => held.Value.TryGetProperty(member, out var value)
            ? value.GetString()!
            : throw new ContentException(file.File, file.FindLine(held.Name), $"'{held.Name}' has no '{member}'.");
        return new HeldItem(held.Name, GetText("sprite"), GetText("on"), GetText("at"), held.Value.TryGetProperty("scale", out var scale) ? scale.GetSingle() : 1);
    }

    private static ClipData ReadClip(AnimationFile file, string name, JsonElement json, ClipData? baseClip)
    {
        ContentException CreateError(string member, string message) => new(file.File, file.FindLine(member), $"clip '{name}': {message}");

        var tracks = GetProperties(json, "tracks").Select(track => ReadTrack(track, message => CreateError(track.Name, message))).ToList();
        if (baseClip != null)
            tracks.InsertRange(0, baseClip.Tracks.Where(inherited => !tracks.Exists(track => track.Part == inherited.Part && track.Property == inherited.Property)));

        var events = json.TryGetProperty("events", out var list)
            ? [.. list.EnumerateArray().Select(item => new ClipEvent(item[0].GetSingle(), item[1].GetString()!))]
            : baseClip?.Events ?? [];
        var length = json.TryGetProperty("length", out var seconds) ? seconds.GetSingle() : baseClip?.Length ?? throw CreateError(name, "has no length.");
        var loop = json.TryGetProperty("loop", out var loops) ? loops.GetBoolean() : baseClip?.Loop ?? false;
        if (length <= 0)
            throw CreateError(name, "the length must be above 0.");

        foreach (var track in tracks)
        {
            var target = $"{track.Part}.{char.ToLowerInvariant(track.Property.ToString()[0])}{track.Property.ToString()[1..]}";
            if (track.Keys.Any(key => key.Time < 0 || key.Time > length))
                throw CreateError(target, $"{target}: the time of a key is outside the clip.");
            if (track.Keys.Zip(track.Keys.Skip(1)).Any(pair => pair.First.Time >= pair.Second.Time))
                throw CreateError(target, $"{target}: the times of the keys must increase.");
        }

        if (events.FirstOrDefault(item => item.Time < 0 || item.Time > length) is { Name: not null } outsideEvent)
            throw CreateError(name, $"the time of event '{outsideEvent.Name}' is outside the clip.");
        return new ClipData(name, length, loop, [.. tracks.Where(track => track.Keys.Length > 0)], events);
    }

    private static ClipTrack ReadTrack(JsonProperty track, Func<string, ContentException> createError)
    {
        var dot = track.Name.IndexOf('.', StringComparison.Ordinal);
        if (dot < 0)
            throw createError($"the name of track '{track.Name}' must have the form 'part.property'.");
        if (!Enum.TryParse<ClipProperty>(track.Name[(dot + 1)..], ignoreCase: true, out var property))
            throw createError($"{track.Name}: no such property.");
        return new ClipTrack(track.Name[..dot], property, [.. track.Value.EnumerateArray().Select(key => ReadKeyframe(key, track.Name, createError))]);
    }

    private static Keyframe ReadKeyframe(JsonElement key, string track, Func<string, ContentException> createError)
    {
        if (key.GetArrayLength() is < 2 or > 3)
            throw createError($"{track}: a key is [time, value] or [time, value, ease].");
        var ease = ClipEase.InOut;
        if (key.GetArrayLength() == 3 && !Enum.TryParse(key[2].GetString(), ignoreCase: true, out ease))
            throw createError($"{track}: there is no ease '{key[2]}'.");
        return new Keyframe(key[0].GetSingle(), key[1].GetSingle(), ease);
    }

    private static IEnumerable<JsonProperty> GetProperties(JsonElement json, string name) =>
        json.TryGetProperty(name, out var members) ? members.EnumerateObject() : [];
}
