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
        using var writer = new BinaryWriter(stream);
        writer.Write(Magic);
        writer.Write(Version);

        writer.Write(Pages.Count);
        foreach (var page in Pages)
        {
            writer.Write(page.Name);
            writer.Write(page.Width);
            writer.Write(page.Height);
        }

        writer.Write(Sprites.Count);
        foreach (var sprite in Sprites)
        {
            writer.Write(sprite.Name);
            writer.Write(sprite.PageIndex);
            foreach (var point in (Vector2[])[sprite.Size, sprite.Min, sprite.Max, sprite.Pivot])
                Write(writer, point);
            foreach (var number in (float[])[sprite.TextureLeft, sprite.TextureTop, sprite.TextureRight, sprite.TextureBottom, sprite.AdvanceWidth])
                writer.Write(number);
            Write(writer, sprite.SliceBorders);
            Write(writer, sprite.FillBorders);
            Write(writer, sprite.Anchors);
        }

        writer.Write(Sounds.Count);
        foreach (var (name, clips, order, loops) in Sounds)
        {
            writer.Write(name);
            writer.Write((byte)order);
            writer.Write(loops);
            writer.Write(clips.Length);
            foreach (var clip in clips)
                writer.Write(clip);
        }

        writer.Write(Files.Count);
        foreach (var (path, name) in Files)
        {
            writer.Write(path);
            writer.Write(name);
        }
    }

    public static ContentIndex Read(Stream stream)
    {
        using var reader = new BinaryReader(stream);
        if (reader.ReadInt32() != Magic || reader.ReadInt32() != Version)
            throw new InvalidDataException("The file was written by another version of the content builder.");
        var index = new ContentIndex();

        for (var count = reader.ReadInt32(); count > 0; count--)
        {
            index.Pages.Add(new AtlasPage { Id = index.Pages.Count, Name = reader.ReadString(), Width = reader.ReadInt32(), Height = reader.ReadInt32() });
        }

        for (var count = reader.ReadInt32(); count > 0; count--)
        {
            index.Sprites.Add(new Sprite
            {
                Name = reader.ReadString(),
                PageIndex = reader.ReadInt32(),
                Size = ReadPoint(reader),
                Min = ReadPoint(reader),
                Max = ReadPoint(reader),
                Pivot = ReadPoint(reader),
                TextureLeft = reader.ReadSingle(),
                TextureTop = reader.ReadSingle(),
                TextureRight = reader.ReadSingle(),
                TextureBottom = reader.ReadSingle(),
                AdvanceWidth = reader.ReadSingle(),
                SliceBorders = ReadBorders(reader),
                FillBorders = ReadBorders(reader),
                Anchors = ReadAnchors(reader),
            });
        }

        for (var count = reader.ReadInt32(); count > 0; count--)
        {
            var (name, order, loops) = (reader.ReadString(), (ClipOrder)reader.ReadByte(), reader.ReadBoolean());
            var clips = new string[reader.ReadInt32()];
            for (var i = 0; i < clips.Length; i++)
                clips[i] = reader.ReadString();
            index.Sounds.Add((name, clips, order, loops));
        }

        for (var count = reader.ReadInt32(); count > 0; count--)
            index.Files.Add(reader.ReadString(), reader.ReadString());
        return index;
    }

    internal static void Write(BinaryWriter file, Vector2 point)
    {
        file.Write(point.X);
        file.Write(point.Y);
    }

    internal static Vector2 ReadPoint(BinaryReader reader) => new(reader.ReadSingle(), reader.ReadSingle());

    private static void Write(BinaryWriter file, Borders borders)
    {
        foreach (var number in (float[])[borders.Left, borders.Top, borders.Right, borders.Bottom])
            file.Write(number);
    }

    private static Borders ReadBorders(BinaryReader reader) => new(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle());

    internal static void Write(BinaryWriter file, IReadOnlyDictionary<string, Vector2> anchors)
    {
        file.Write(anchors.Count);
        foreach (var (name, point) in anchors)
        {
            file.Write(name);
            Write(file, point);
        }
    }

    internal static IReadOnlyDictionary<string, Vector2> ReadAnchors(BinaryReader reader)
    {
        var count = reader.ReadInt32();
        if (count == 0)
            return Sprite.NoAnchors;
        var anchors = new Dictionary<string, Vector2>(count);
        for (; count > 0; count--)
            anchors.Add(reader.ReadString(), ReadPoint(reader));
        return anchors;
    }
}
