using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Index of a data folder: lists its pages, sprites, sounds and files, which are loaded on demand.</summary>
internal sealed class ContentIndex
{
    public const string FileName = "index.bin";

    /// <summary>Increment when the format of any content file changes. The game rejects data folders of other versions.</summary>
    public const int Version = 1;

    /// <summary>
    /// Prefixes of the resource paths in the index. Files of different kinds, such as a template and a text file, can have the
    /// same path after the prefix.
    /// </summary>
    public const string TemplatePrefix = "Templates/", RigPrefix = "Rigs/", FontPrefix = "Fonts/", StringsPrefix = "Strings/";

    private const int Magic = 0x57424d45;

    public List<AtlasPage> Pages { get; } = [];
    public List<Sprite> Sprites { get; } = [];

    /// <summary>Each sound with its clips, the order in which the clips are played, and whether the sound loops.</summary>
    public List<(string Name, string[] Clips, ClipOrder Order, bool Loops)> Sounds { get; } = [];

    /// <summary>File names by resource path.</summary>
    public Dictionary<string, string> Files { get; } = [];

    public void Write(Stream stream)
    {
        using var file = new BinaryWriter(stream);
        file.Write(Magic);
        file.Write(Version);

        file.Write(Pages.Count);
        foreach (var page in Pages)
        {
            file.Write(page.Name);
            file.Write(page.Width);
            file.Write(page.Height);
        }

        file.Write(Sprites.Count);
        foreach (var sprite in Sprites)
        {
            file.Write(sprite.Name);
            file.Write(sprite.PageIndex);
            foreach (var point in (Vector2[])[sprite.Size, sprite.Min, sprite.Max, sprite.Pivot])
                Write(file, point);
            foreach (var number in (float[])[sprite.TextureLeft, sprite.TextureTop, sprite.TextureRight, sprite.TextureBottom, sprite.AdvanceWidth])
                file.Write(number);
            Write(file, sprite.SliceBorders);
            Write(file, sprite.FillBorders);
            Write(file, sprite.Anchors);
        }

        file.Write(Sounds.Count);
        foreach (var (name, clips, order, loops) in Sounds)
        {
            file.Write(name);
            file.Write((byte)order);
            file.Write(loops);
            file.Write(clips.Length);
            foreach (var clip in clips)
                file.Write(clip);
        }

        file.Write(Files.Count);
        foreach (var (path, name) in Files)
        {
            file.Write(path);
            file.Write(name);
        }
    }

    public static ContentIndex Read(Stream stream)
    {
        using var file = new BinaryReader(stream);
        if (file.ReadInt32() != Magic || file.ReadInt32() != Version)
            throw new InvalidDataException("The file was written by another version of the content builder.");
        var index = new ContentIndex();

        for (var count = file.ReadInt32(); count > 0; count--)
        {
            index.Pages.Add(new AtlasPage { Id = index.Pages.Count, Name = file.ReadString(), Width = file.ReadInt32(), Height = file.ReadInt32() });
        }

        for (var count = file.ReadInt32(); count > 0; count--)
        {
            index.Sprites.Add(new Sprite
            {
                Name = file.ReadString(),
                PageIndex = file.ReadInt32(),
                Size = ReadPoint(file),
                Min = ReadPoint(file),
                Max = ReadPoint(file),
                Pivot = ReadPoint(file),
                TextureLeft = file.ReadSingle(),
                TextureTop = file.ReadSingle(),
                TextureRight = file.ReadSingle(),
                TextureBottom = file.ReadSingle(),
                AdvanceWidth = file.ReadSingle(),
                SliceBorders = ReadBorders(file),
                FillBorders = ReadBorders(file),
                Anchors = ReadAnchors(file),
            });
        }

        for (var count = file.ReadInt32(); count > 0; count--)
        {
            var (name, order, loops) = (file.ReadString(), (ClipOrder)file.ReadByte(), file.ReadBoolean());
            var clips = new string[file.ReadInt32()];
            for (var i = 0; i < clips.Length; i++)
                clips[i] = file.ReadString();
            index.Sounds.Add((name, clips, order, loops));
        }

        for (var count = file.ReadInt32(); count > 0; count--)
            index.Files.Add(file.ReadString(), file.ReadString());
        return index;
    }

    internal static void Write(BinaryWriter file, Vector2 point)
    {
        file.Write(point.X);
        file.Write(point.Y);
    }

    internal static Vector2 ReadPoint(BinaryReader file) => new(file.ReadSingle(), file.ReadSingle());

    private static void Write(BinaryWriter file, Borders borders)
    {
        foreach (var number in (float[])[borders.Left, borders.Top, borders.Right, borders.Bottom])
            file.Write(number);
    }

    private static Borders ReadBorders(BinaryReader file) => new(file.ReadSingle(), file.ReadSingle(), file.ReadSingle(), file.ReadSingle());

    internal static void Write(BinaryWriter file, IReadOnlyDictionary<string, Vector2> anchors)
    {
        file.Write(anchors.Count);
        foreach (var (name, point) in anchors)
        {
            file.Write(name);
            Write(file, point);
        }
    }

    internal static IReadOnlyDictionary<string, Vector2> ReadAnchors(BinaryReader file)
    {
        var count = file.ReadInt32();
        if (count == 0)
            return Sprite.NoAnchors;
        var anchors = new Dictionary<string, Vector2>(count);
        for (; count > 0; count--)
            anchors.Add(file.ReadString(), ReadPoint(file));
        return anchors;
    }
}
