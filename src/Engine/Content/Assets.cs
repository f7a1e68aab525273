using System.Collections.Concurrent;
using System.Text.Json;

namespace Emberwatch.Engine;

/// <summary>
/// Gives access to the built content by resource path: sprites, texture pages, texts, sounds, rigs. <see cref="Mount"/> only
/// reads the index; everything else is loaded on demand, from any thread. Missing resources are logged once and return null.
/// </summary>
public static class Assets
{
    private static readonly ConcurrentDictionary<string, RigData?> s_rigs = new();
    private static readonly ConcurrentDictionary<string, SoundData?> s_soundEffects = new();
    private static readonly ConcurrentDictionary<string, bool> s_reportedWarnings = new();
    private static string s_dataFolder = "";
    private static ContentIndex s_index = new();
    private static Dictionary<string, Sprite> s_sprites = [];
    private static HashSet<string> s_atlases = [];
    private static Dictionary<string, (string[] Clips, ClipOrder Order, bool Loops)> s_sounds = [];

    public static bool IsMounted => s_dataFolder.Length > 0;

    public static IReadOnlyList<AtlasPage> Pages => s_index.Pages;

    public static IEnumerable<Sprite> Sprites => s_sprites.Values;

    /// <param name="folder">
    /// The data folder written by the content builder. If null, this is "data" next to the executable or, when running from a
    /// build folder, "artifacts/data" in one of its parent folders.
    /// </param>
    public static bool Mount(string? folder = null)
    {
        folder ??= FindDataFolder();
        if (folder == null)
        {
            StartFailure.Report("There is no data folder: build the game first.");
            return false;
        }

        try
        {
            using var file = File.OpenRead(Path.Combine(folder, ContentIndex.FileName));
            var index = ContentIndex.Read(file);
            s_sprites = index.Sprites.ToDictionary(sprite => sprite.Name);
            s_sounds = index.Sounds.ToDictionary(sound => sound.Name, sound => (sound.Clips, sound.Order, sound.Loops));
            (s_index, s_dataFolder) = (index, folder);
        }
        catch (Exception error)
        {
            StartFailure.Report($"{Path.Combine(folder, ContentIndex.FileName)} can't be read ({error.Message}): build the game again.");
            return false;
        }

        s_atlases = [.. s_sprites.Values.Select(sprite => sprite.AtlasName)];
        s_rigs.Clear();
        s_soundEffects.Clear();
        s_reportedWarnings.Clear();
        return true;
    }

    /// <param name="name">"atlas.sprite", or "atlas.sprite/part" for a part of an animated drawing.</param>
    public static Sprite? FindSprite(string name) => s_sprites.TryGetValue(name, out var sprite) ? sprite : ReportMissing<Sprite>("sprite", name);

    public static bool HasSprite(string name) => s_sprites.ContainsKey(name);

    public static bool HasAtlas(string atlas) => s_atlases.Contains(atlas);

    /// <summary>Returns a text file by its path without extension, such as "Json/stage" or "badWords".</summary>
    public static string? ReadText(string path) => Read("text", path, File.ReadAllText);

    public static byte[]? ReadBytes(string path) => Read("file", path, File.ReadAllBytes);

    public static bool HasFile(string path) => s_index.Files.ContainsKey(path);

    /// <summary>Returns the XML of a template, such as "UI/Popup/Popup_common".</summary>
    public static string? ReadTemplate(string path) => Read("template", ContentIndex.TemplatePrefix + path, File.ReadAllText);

    public static bool HasTemplate(string path) => HasFile(ContentIndex.TemplatePrefix + path);

    /// <summary>Returns the paths of all templates in a folder, such as "Effect/Monster_Skills". "" means all folders.</summary>
    public static IEnumerable<string> GetTemplatePaths(string folder) =>
        from path in s_index.Files.Keys where path.StartsWith(folder.Length == 0 ? ContentIndex.TemplatePrefix : $"{ContentIndex.TemplatePrefix}{folder}/", StringComparison.Ordinal) select path[ContentIndex.TemplatePrefix.Length..];

    /// <summary>Returns a font file by name, such as "EmberRound-Bold".</summary>
    public static byte[]? ReadFont(string name) => ReadBytes(ContentIndex.FontPrefix + name);

    /// <summary>Returns the string table of a language, such as "en" or "ko".</summary>
    public static IReadOnlyDictionary<string, string>? ReadStrings(string language) =>
        Read("string table", ContentIndex.StringsPrefix + language, static file => JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllBytes(file)));

    /// <summary>
    /// Returns a sound, such as "Sounds/whip". Sound effects are cached. Music isn't, because it is large: each call reads
    /// the file again and returns a new object.
    /// </summary>
    public static SoundData? GetSound(string path)
    {
        if (s_soundEffects.TryGetValue(path, out var known))
            return known;
        var found = ReadSound(path);
        return found is { IsLooping: true } ? found : s_soundEffects.GetOrAdd(path, found);
    }

    /// <summary>Loads and decodes all sound effects on another thread, so that the first use of each causes no hitch.</summary>
    public static Task PreloadSoundEffects() => Task.Run(static () =>
    {
        foreach (var (path, info) in s_sounds)
            if (!info.Loops)
                GetSound(path)?.Preload();
    });

    public static bool HasSound(string path) => s_sounds.ContainsKey(path);

    /// <summary>Returns a rig, such as "Monster/wolf", "Characters/rowan", "Weapons/whip" or "World/campfire".</summary>
    public static RigData? GetRig(string path) => s_rigs.GetOrAdd(path, static path =>
        Read("rig", ContentIndex.RigPrefix + path, file =>
        {
            using var stream = new MemoryStream(File.ReadAllBytes(file));
            return RigFile.Read(stream, path);
        }));

    public static bool HasRig(string path) => HasFile(ContentIndex.RigPrefix + path);

    internal static unsafe bool LoadPage(AtlasPage page, byte* pixels) => ReadSafely(page.FilePath, file =>
    {
        var data = File.ReadAllBytes(file);
        var (width, height) = Qoi.GetSize(data);
        if ((width, height) != (page.Width, page.Height))
            throw new InvalidDataException($"The image has {width} x {height} pixels instead of {page.Width} x {page.Height}.");
        Qoi.Decode(data, new Span<byte>(pixels, width * height * 4));
        return page;
    }) is not null;

    /// <summary>Logs a warning, unless the same one has been logged before.</summary>
    internal static void WarnOnce(string message)
    {
        if (s_reportedWarnings.TryAdd(message, true))
            Log.Warning("Assets", message);
    }

    private static SoundData? ReadSound(string path) => s_sounds.TryGetValue(path, out var info)
        ? Read("sound", path, file => new SoundData(path, File.ReadAllBytes(file), info.Loops, info.Clips, info.Order))
        : ReportMissing<SoundData>("sound", path);

    private static T? Read<T>(string kind, string path, Func<string, T?> read) where T : class =>
        s_index.Files.TryGetValue(path, out var file) ? ReadSafely(file, read) : ReportMissing<T>(kind, path);

    /// <summary>Reads a file. Logs any exception, because the game can continue without a damaged file.</summary>
    private static T? ReadSafely<T>(string file, Func<string, T?> read) where T : class
    {
        try
        {
            return read(Path.Combine(s_dataFolder, file));
        }
        catch (Exception error)
        {
            WarnOnce($"{file} can't be read: {error.Message}");
            return null;
        }
    }

    private static T? ReportMissing<T>(string kind, string name) where T : class
    {
        WarnOnce(IsMounted ? $"There is no {kind} '{name}'." : $"{kind} '{name}' was requested before the data folder was mounted.");
        return null;
    }

    private static string? FindDataFolder()
    {
        var besideExecutable = Path.Combine(AppContext.BaseDirectory, "data");
        if (File.Exists(Path.Combine(besideExecutable, ContentIndex.FileName)))
            return besideExecutable;
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
        {
            var built = Path.Combine(folder.FullName, "artifacts", "data");
            if (File.Exists(Path.Combine(built, ContentIndex.FileName)))
                return built;
        }

        return null;
    }
}
