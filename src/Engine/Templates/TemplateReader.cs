using System.Text.RegularExpressions;

namespace Emberwatch.Engine;

/// <summary>
/// Reads a template and expands it to a complete tree: inserts included files with their parameters and slots, and replaces
/// constants by their values.
/// </summary>
internal sealed partial class TemplateReader
{
    /// <summary>
    /// Folder of reusable templates. Their file names can be used as elements: "PopupButton" includes Kit/PopupButton.xml, even
    /// if a component class has the same name.
    /// </summary>
    private const string KitFolder = "Kit/";
    private const int MaxIncludeDepth = 16;

    private static readonly Dictionary<string, NodeAttribute> s_noParameters = [];
    private static readonly IReadOnlyList<Node> s_noNodes = [];

    private readonly Dictionary<string, (Node Root, HashSet<string> Parameters)> _fileCache = [];
    private int _includeDepth;

    public Styles Styles { get; } = Styles.GetCurrent();

    public List<TemplateException> Errors { get; } = [];

    /// <summary>All template files that were read, with their modification times.</summary>
    public Dictionary<string, DateTime> Sources { get; } = [];

    public Node? Read(string path)
    {
        if (LoadFile(path) is not { } file)
            return null;
        return Expand(file.Root, s_noParameters, s_noNodes).FirstOrDefault();
    }

    private (Node Root, HashSet<string> Parameters)? LoadFile(string path)
    {
        if (_fileCache.TryGetValue(path, out var known))
            return known;
        Sources[path] = TemplateFile.GetModificationTime(path);
        if (TemplateFile.Read(path) is not { } root)
            return null;
        var parameters = new HashSet<string>();
        AddParameters(root, parameters);
        return _fileCache[path] = (root, parameters);

        static void AddParameters(Node node, HashSet<string> parameters)
        {
            foreach (var attribute in node.Attributes)
                foreach (Match match in ParameterPattern().Matches(attribute.Value))
                    parameters.Add(match.Groups["name"].Value);
            foreach (var child in node.Children)
                AddParameters(child, parameters);
        }
    }

    /// <param name="isKitRoot">Whether the node is the root of a Kit template. Its name always stands for the component class.</param>
    private IEnumerable<Node> Expand(Node node, IReadOnlyDictionary<string, NodeAttribute> parameters, IReadOnlyList<Node> content, bool isKitRoot = false)
    {
        var result = new Node(node.Name, node.Location);
        foreach (var attribute in node.Attributes)
            if (ReplaceParameters(attribute, parameters) is { } expandedAttribute)
                result.Attributes.Add(expandedAttribute);
            else if (attribute.Name == "if")
                return s_noNodes;
        if (result.TakeAttribute("if")?.Value is "" or "false")
            return s_noNodes;

        if (node.Name == "Slot")
        {
            var name = result["name"];
            var slotContent = content.Where(it => it["slot"] == name).Select(static it => it.WithoutAttribute("slot")).ToList();
            return slotContent.Count > 0 ? slotContent : ExpandChildren(node, parameters, content);
        }
        if (!isKitRoot && GetIncludedPath(result) is { } path)
            return Include(result, path, ExpandChildren(node, parameters, content));
        result.Children.AddRange(ExpandChildren(node, parameters, content));
        return [result];
    }

    private List<Node> ExpandChildren(Node node, IReadOnlyDictionary<string, NodeAttribute> parameters, IReadOnlyList<Node> content) =>
        [.. node.Children.SelectMany(child => Expand(child, parameters, content))];

    private static string? GetIncludedPath(Node node)
    {
        if (node.Name == "Include")
            return node.TakeAttribute("from")?.Value ?? throw new TemplateException(node.Location, "An Include needs the path of a template: from=\"UI/...\".");
        var kit = KitFolder + node.Name;
        // Inside Kit/X.xml, the element X is the component class X: the template can't include itself.
        return node.Location.File == kit || !TemplateFile.Exists(kit) ? null : kit;
    }

    private IReadOnlyList<Node> Include(Node includeNode, string path, List<Node> content)
    {
        if (LoadFile(path) is not { } file)
        {
            Errors.Add(new TemplateException(includeNode.Location, $"There is no template \"{path}\" to include."));
            return s_noNodes;
        }
        if (++_includeDepth > MaxIncludeDepth)
            throw new TemplateException(includeNode.Location, $"\"{path}\" includes itself.");
        var parameters = new Dictionary<string, NodeAttribute>();
        var ownAttributes = new List<NodeAttribute>();
        foreach (var attribute in includeNode.Attributes)
            if (file.Parameters.Contains(attribute.Name))
                parameters[attribute.Name] = attribute;
            else
                ownAttributes.Add(attribute);
        var expanded = Expand(file.Root, parameters, content, path.StartsWith(KitFolder, StringComparison.Ordinal)).ToList();
        _includeDepth--;
        if (expanded.Count == 0)
            return expanded;
        var root = expanded[0];
        foreach (var attribute in ownAttributes)
        {
            root.Attributes.RemoveAll(it => it.Name == attribute.Name && attribute.Name != "with");
            root.Attributes.Add(attribute);
        }
        if (!HasSlot(file.Root))
            root.Children.AddRange(content);
        return expanded;

        static bool HasSlot(Node node) => node.Name == "Slot" || node.Children.Exists(HasSlot);
    }

    /// <summary>
    /// Replaces the parameters and constants in an attribute by their values. Returns null if the attribute consists only of a
    /// parameter without a value, so that the component keeps its default. Errors in a parameter's value are reported at the
    /// position where it was written.
    /// </summary>
    private NodeAttribute? ReplaceParameters(NodeAttribute attribute, IReadOnlyDictionary<string, NodeAttribute> parameters)
    {
        var (value, location) = (attribute.Value, attribute.Location);
        if (value.Contains('{'))
        {
            var isValueMissing = false;
            value = ParameterPattern().Replace(value, match =>
            {
                if (parameters.TryGetValue(match.Groups["name"].Value, out var argument))
                {
                    location = argument.Location;
                    return argument.Value;
                }
                isValueMissing |= !match.Groups["default"].Success;
                return match.Groups["default"].Value;
            });
            if (isValueMissing && (value.Length == 0 || attribute.Name == "if"))
                return null;
        }
        if (value.Contains('$'))
            value = ConstantPattern().Replace(value, match => Styles.GetConstant(match.Groups["name"].Value) ?? Unknown(match));
        return attribute with { Value = value, Location = location };

        string Unknown(Match match)
        {
            Errors.Add(new TemplateException(attribute.Location, $"There is no constant \"{match.Value}\"."));
            return "";
        }
    }

    [GeneratedRegex(@"\{(?<name>[A-Za-z]\w*)(\|(?<default>[^}]*))?\}")]
    private static partial Regex ParameterPattern();

    [GeneratedRegex(@"\$(?<name>[A-Za-z]\w*)")]
    private static partial Regex ConstantPattern();
}
