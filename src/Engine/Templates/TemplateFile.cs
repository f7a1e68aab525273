using System.Xml;

namespace Emberwatch.Engine;

/// <summary>A position in a template file, shown in error messages as "UI/Popup/Popup_common.xml(12)".</summary>
internal readonly record struct Place(string File, int Line)
{
    public override string ToString() => $"{File}.xml({Line})";
}

internal sealed record Mark(string Name, string Value, Place Place);

/// <summary>An XML element of a template.</summary>
internal sealed class Node(string name, Place place)
{
    public readonly string Name = name;
    public readonly Place Place = place;
    public readonly List<Mark> Marks = [];
    public readonly List<Node> Children = [];

    public Node As(string name)
    {
        var other = new Node(name, Place);
        other.Marks.AddRange(Marks);
        other.Children.AddRange(Children);
        return other;
    }

    public string? this[string mark] => Marks.Find(it => it.Name == mark)?.Value;

    /// <summary>Removes and returns an attribute that is meant for the compiler, such as "style", not for a component.</summary>
    public Mark? Take(string mark)
    {
        var taken = Marks.Find(it => it.Name == mark);
        if (taken is not null)
            Marks.Remove(taken);
        return taken;
    }

    public Node Without(string mark)
    {
        var copy = new Node(Name, Place);
        copy.Marks.AddRange(Marks.Where(it => it.Name != mark));
        copy.Children.AddRange(Children);
        return copy;
    }
}

/// <summary>
/// Reads template files from the built content. If the environment variable EMBERWATCH_CONTENT names a source folder, its
/// files take precedence and are reloaded when they change.
/// </summary>
internal static class TemplateFile
{
    private static readonly XmlReaderSettings s_reading = new()
    {
        IgnoreComments = true,
        IgnoreWhitespace = true,
        IgnoreProcessingInstructions = true,
        DtdProcessing = DtdProcessing.Prohibit,
    };

    /// <summary>The source folder "content/templates" for hot reload, or null to use only the built content.</summary>
    public static string? Folder { get; set; } =
        Environment.GetEnvironmentVariable("EMBERWATCH_CONTENT") is { Length: > 0 } content ? Path.Combine(content, "templates") : null;

    public static bool Exists(string path) => IsInFolder(path) || Assets.IsMounted && Assets.HasTemplate(path);

    public static DateTime ChangedAt(string path) => Folder is null ? default : File.GetLastWriteTimeUtc(FileOf(path));

    /// <summary>Returns null if there is no such file.</summary>
    public static Node? Read(string path)
    {
        if (!Exists(path))
            return null;
        var text = IsInFolder(path) ? File.ReadAllText(FileOf(path)) : Assets.Template(path);
        return text is null ? null : Parse(path, text);
    }

    public static Node Parse(string path, string text)
    {
        using var reader = XmlReader.Create(new StringReader(text), s_reading);
        var lines = (IXmlLineInfo)reader;
        var open = new Stack<Node>();
        Node? root = null;
        try
        {
            while (reader.Read())
            {
                if (reader.NodeType == XmlNodeType.EndElement)
                    open.Pop();
                else if (reader.NodeType == XmlNodeType.Text)
                    throw new TemplateException(new Place(path, lines.LineNumber), "Text stands between the elements; give it to an attribute.");
                if (reader.NodeType != XmlNodeType.Element)
                    continue;
                var node = new Node(reader.Name, new Place(path, lines.LineNumber));
                var empty = reader.IsEmptyElement;
                while (reader.MoveToNextAttribute())
                    node.Marks.Add(new Mark(reader.Name, reader.Value, new Place(path, lines.LineNumber)));
                if (open.TryPeek(out var parent))
                    parent.Children.Add(node);
                root ??= node;
                if (!empty)
                    open.Push(node);
            }
        }
        catch (XmlException error)
        {
            throw new TemplateException(new Place(path, error.LineNumber), error.Message);
        }
        return root ?? throw new TemplateException(new Place(path, 1), "The file is empty.");
    }

    private static bool IsInFolder(string path) => Folder is not null && File.Exists(FileOf(path));

    private static string FileOf(string path) => Path.Combine(Folder!, path + ".xml");
}
