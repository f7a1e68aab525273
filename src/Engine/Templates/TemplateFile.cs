/*
 * Turns template XML into a tree of Node objects, which TemplateReader expands into new nodes.
 * Read takes the text from the source folder if the file exists there, otherwise from Assets, and
 * hands it to Parse, which builds the tree with a stack of open elements. Nodes and attributes
 * keep their SourceLocation, so that an error found long after parsing can still name the line.
 */
using System.Xml;

namespace Emberwatch.Engine;

/// <summary>A position in a template file, shown in error messages as "UI/Popup/Popup_common.xml(12)".</summary>
internal readonly record struct SourceLocation(string File, int Line)
{
    public override string ToString() => $"{File}.xml({Line})";
}

internal sealed record NodeAttribute(string Name, string Value, SourceLocation Location);

/// <summary>An XML element of a template.</summary>
internal sealed class Node(string name, SourceLocation location)
{
    public readonly string Name = name;
    public readonly SourceLocation Location = location;
    public readonly List<NodeAttribute> Attributes = [];
    public readonly List<Node> Children = [];

    /// <summary>
    /// The copy is shallow: it has its own lists, but the child nodes in them are shared with this
    /// node, so changing a child changes it in both.
    /// </summary>
    public Node WithName(string name)
    {
        var other = new Node(name, Location);
        other.Attributes.AddRange(Attributes);
        other.Children.AddRange(Children);
        return other;
    }

    public string? this[string attributeName] => Attributes.Find(it => it.Name == attributeName)?.Value;

    /// <summary>Removes an attribute and returns it. For attributes that the compiler handles itself, such as "style".</summary>
    public NodeAttribute? TakeAttribute(string attributeName)
    {
        // This changes the node itself. TemplateReader therefore calls it on the copy that Expand
        // makes, not on the tree in its file cache.
        var taken = Attributes.Find(it => it.Name == attributeName);
        if (taken is not null)
            Attributes.Remove(taken);
        return taken;
    }

    /// <summary>
    /// Leaves this node as it is, because the same content may be searched again by another Slot,
    /// which still needs the "slot" attribute to match.
    /// </summary>
    public Node WithoutAttribute(string attributeName)
    {
        var copy = new Node(Name, Location);
        copy.Attributes.AddRange(Attributes.Where(it => it.Name != attributeName));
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
    /// <summary>
    /// With DTDs prohibited, a DOCTYPE raises an XmlException, which Parse reports as a
    /// TemplateException.
    /// </summary>
    private static readonly XmlReaderSettings s_readerSettings = new()
    {
        IgnoreComments = true,
        IgnoreWhitespace = true,
        IgnoreProcessingInstructions = true,
        DtdProcessing = DtdProcessing.Prohibit,
    };

    /// <summary>The source folder "content/templates" for hot reload, or null to use only the built content.</summary>
    public static string? SourceFolder { get; set; } =
        Environment.GetEnvironmentVariable("EMBERWATCH_CONTENT") is { Length: > 0 } content ? Path.Combine(content, "templates") : null;

    /// <summary>
    /// Assets are asked only once they are mounted. A file in the source folder counts even before
    /// that.
    /// </summary>
    public static bool Exists(string path) => ExistsInSourceFolder(path) || Assets.IsMounted && Assets.HasTemplate(path);

    /// <summary>
    /// Without a source folder the time is the same constant for all paths. For a path missing from
    /// the source folder, File returns a fixed date in 1601 instead of throwing, so creating the
    /// file later changes the result.
    /// </summary>
    public static DateTime GetModificationTime(string path) => SourceFolder is null ? default : File.GetLastWriteTimeUtc(GetFilePath(path));

    /// <summary>Returns null if there is no such file.</summary>
    public static Node? Read(string path)
    {
        if (!Exists(path))
            return null;
        var text = ExistsInSourceFolder(path) ? File.ReadAllText(GetFilePath(path)) : Assets.ReadTemplate(path);
        return text is null ? null : Parse(path, text);
    }

    public static Node Parse(string path, string text)
    {
        using var reader = XmlReader.Create(new StringReader(text), s_readerSettings);
        var lineInfo = (IXmlLineInfo)reader;
        var openElements = new Stack<Node>();
        Node? root = null;
        try
        {
            while (reader.Read())
            {
                // Only elements that were pushed get an EndElement, so each pop matches its push
                // and the top of the stack is the parent of the next element.
                if (reader.NodeType == XmlNodeType.EndElement)
                    openElements.Pop();
                else if (reader.NodeType == XmlNodeType.Text)
                    throw new TemplateException(new SourceLocation(path, lineInfo.LineNumber), "Text between elements is not allowed: use an attribute.");
                if (reader.NodeType != XmlNodeType.Element)
                    continue;
                var node = new Node(reader.Name, new SourceLocation(path, lineInfo.LineNumber));
                // Must be read before moving to the attributes, where the reader no longer reports
                // on the element. Otherwise <A x="1"/> would be pushed and never popped, and its
                // next sibling would become its child.
                var empty = reader.IsEmptyElement;
                while (reader.MoveToNextAttribute())
                    node.Attributes.Add(new NodeAttribute(reader.Name, reader.Value, new SourceLocation(path, lineInfo.LineNumber)));
                if (openElements.TryPeek(out var parent))
                    parent.Children.Add(node);
                root ??= node;
                if (!empty)
                    openElements.Push(node);
            }
        }
        catch (XmlException error)
        {
            throw new TemplateException(new SourceLocation(path, error.LineNumber), error.Message);
        }
        return root ?? throw new TemplateException(new SourceLocation(path, 1), "The file is empty.");
    }

    private static bool ExistsInSourceFolder(string path) => SourceFolder is not null && File.Exists(GetFilePath(path));

    /// <summary>
    /// Callers must check that SourceFolder is set. Template paths have no extension:
    /// "Kit/PopupButton" becomes Kit/PopupButton.xml in that folder.
    /// </summary>
    private static string GetFilePath(string path) => Path.Combine(SourceFolder!, path + ".xml");
}
