using System.Globalization;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// An SVG file with the game's own attributes. Animated drawings consist of parts: top-level groups with an id and a pivot.
/// Points are converted to the engine's coordinates, with the origin in the lower left corner and y up.
/// </summary>
internal sealed class Drawing
{
    private readonly string _file;
    private readonly XElement _root;
    private readonly List<XElement> _partGroups;

    private Drawing(string atlas, string name, string file, XElement root)
    {
        (AtlasName, Name, _file, _root) = (atlas, name, file, root);
        if (ColorValidator.FindInvalidColors(root).Select(fault => CreateError(fault.Element, fault.Message)).ToList() is { Count: > 0 } faults)
            throw new AggregateException(faults);
        var box = ReadNumbers(root, "viewBox", 4) ?? throw CreateError(root, "the drawing has no viewBox.");
        if (box[0] != 0 || box[1] != 0)
            throw CreateError(root, "the viewBox must start at 0 0.");
        Size = new Vector2(box[2], box[3]);

        _partGroups = root.Elements().Where(element => element.Name.LocalName == "g" && element.Attribute("id") != null && element.Attribute("data-pivot") != null).ToList();
        Anchors = root.Attributes().Where(attribute => attribute.Name.LocalName.StartsWith("data-anchor-", StringComparison.Ordinal))
            .ToDictionary(attribute => attribute.Name.LocalName["data-anchor-".Length..], attribute => ReadPoint(root, attribute.Name.LocalName)!.Value);
    }

    public string AtlasName { get; }
    public string Name { get; }
    public Vector2 Size { get; }
    public IReadOnlyDictionary<string, Vector2> Anchors { get; }

    public string SpriteName => $"{AtlasName}.{Name}";
    public Vector2? Pivot => ReadPoint(_root, "data-pivot");
    public Borders SliceBorders => ReadBorders("data-slice");
    public Borders FillBorders => ReadBorders("data-fill");
    public float AdvanceWidth => ReadNumbers(_root, "data-advance", 1)?[0] ?? 0;

    public bool IsTiled => _root.Attribute("data-repeat") != null;

    /// <summary>Names of the parts in drawing order; empty if the drawing isn't divided into parts.</summary>
    public IEnumerable<string> PartNames => _partGroups.Select(group => group.Attribute("id")!.Value);

    public Vector2 GetPartPivot(string part) => ReadPoint(FindGroup(part), "data-pivot")!.Value;

    public bool IsPartHidden(string part) => FindGroup(part).Attribute("data-hidden") != null;

    public static Drawing Load(string file)
    {
        var atlas = Path.GetFileName(Path.GetDirectoryName(file))!;
        try
        {
            return new Drawing(atlas, Path.GetFileNameWithoutExtension(file), file, XDocument.Load(file, LoadOptions.SetLineInfo).Root!);
        }
        catch (XmlException error)
        {
            throw new ContentException(file, error.LineNumber, error.Message);
        }
    }

    /// <summary>
    /// Reads only the part names, without loading the whole document, because every build does this for all drawings.
    /// </summary>
    public static List<string> ReadPartNames(string file)
    {
        var parts = new List<string>();
        using var reader = XmlReader.Create(file);
        try
        {
            while (reader.Read())
                if (reader is { Depth: 1, NodeType: XmlNodeType.Element, LocalName: "g" } && reader.GetAttribute("data-pivot") != null && reader.GetAttribute("id") is { } name)
                    parts.Add(name);
        }
        catch (XmlException error)
        {
            throw new ContentException(file, error.LineNumber, error.Message);
        }

        return parts;
    }

    /// <summary>Returns the SVG text of a part, or of the whole drawing if the part is null.</summary>
    public string GetSvg(string? part)
    {
        if (part == null)
            return _root.ToString(SaveOptions.DisableFormatting);
        var partElement = new XElement(FindGroup(part));
        partElement.SetAttributeValue("display", null); // "display" only hides the part in other SVG viewers

        // Move the other parts to "defs", where they aren't rendered: this part may reference their shapes.
        var others = _partGroups.Where(group => group != FindGroup(part));
        var partDrawing = new XElement(_root.Name, _root.Attributes(), _root.Elements().Except(_partGroups), new XElement(_root.Name.Namespace + "defs", others), partElement);
        return partDrawing.ToString(SaveOptions.DisableFormatting);
    }

    private XElement FindGroup(string part) => _partGroups.Find(group => group.Attribute("id")!.Value == part) ?? throw CreateError(_root, $"the drawing has no part '{part}'.");

    private Borders ReadBorders(string attribute) => ReadNumbers(_root, attribute, 4) is { } n ? new Borders(n[0], n[1], n[2], n[3]) : default;

    private Vector2? ReadPoint(XElement element, string attribute) => ReadNumbers(element, attribute, 2) is { } n ? new Vector2(n[0], Size.Y - n[1]) : null;

    private float[]? ReadNumbers(XElement element, string attribute, int count)
    {
        if (element.Attribute(attribute) is not { } text)
            return null;
        var words = text.Value.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[words.Length];
        for (var i = 0; i < words.Length; i++)
            if (!float.TryParse(words[i], CultureInfo.InvariantCulture, out numbers[i]))
                throw CreateError(element, $"{attribute} '{text.Value}' must consist of numbers.");
        return numbers.Length == count ? numbers : throw CreateError(element, $"{attribute} '{text.Value}' must consist of {count} numbers.");
    }

    private ContentException CreateError(XElement element, string message) => new(_file, ((IXmlLineInfo)element).LineNumber, message);
}
