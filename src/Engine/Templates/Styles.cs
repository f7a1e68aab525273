namespace Emberwatch.Engine;

/// <summary>
/// The content of Styles.xml: constants (<c>$ember</c>) and styles, which are named sets of attributes for a component class.
/// A style also applies to derived classes and can be based on another style.
/// </summary>
internal sealed class Styles
{
    private const string Path = "Styles";

    private static Styles? s_current;

    private readonly Dictionary<string, string> _constants = [];
    private readonly Dictionary<(string Element, string Style), Node> _styles = [];
    private readonly DateTime _modificationTime = TemplateFile.GetModificationTime(Path);

    private Styles()
    {
        if (TemplateFile.Read(Path) is not { } root)
            return;
        foreach (var node in root.Children)
        {
            var name = node.TakeAttribute("name")?.Value ?? throw new TemplateException(node.Location, "A style needs a name.");
            if (node.Name == "Constant")
                _constants[name] = Resolve(node["value"] ?? throw new TemplateException(node.Location, "A constant needs a value."));
            else
            {
                for (var i = 0; i < node.Attributes.Count; i++)
                    node.Attributes[i] = node.Attributes[i] with { Value = Resolve(node.Attributes[i].Value) };
                _styles[(node.Name, name)] = node;
            }
        }

        // Replaces constants by their values. A constant can refer to those defined above it.
        string Resolve(string value)
        {
            foreach (var (name, constant) in _constants.OrderByDescending(static it => it.Key.Length))
                value = value.Replace("$" + name, constant, StringComparison.Ordinal);
            return value;
        }
    }

    /// <summary>Returns the current styles. Reloads them if Styles.xml has changed.</summary>
    public static Styles GetCurrent()
    {
        if (s_current is null || s_current._modificationTime != TemplateFile.GetModificationTime(Path))
            s_current = new Styles();
        return s_current;
    }

    public static void Clear() => s_current = null;

    public string? GetConstant(string name) => _constants.GetValueOrDefault(name);

    /// <summary>Adds the attributes of the style "default", which each component class can have.</summary>
    public void ApplyDefaults(IReadOnlyList<Type> components, List<NodeAttribute> attributes)
    {
        foreach (var type in components)
            if (FindStyle("default", [type]) is { } style)
                attributes.AddRange(style.Attributes);
    }

    /// <summary>Adds the attributes of several styles; later styles take precedence. Returns false if a style is unknown.</summary>
    public bool TryApply(string names, IReadOnlyList<Type> components, List<NodeAttribute> attributes)
    {
        foreach (var name in names.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (FindStyle(name, components) is not { } style)
                return false;
            if (style["style"] is { } baseStyle && !TryApply(baseStyle, components, attributes))
                return false;
            foreach (var attribute in style.Attributes)
                if (attribute.Name != "style")
                    SetAttribute(attributes, attribute);
        }
        return true;
    }

    public static void SetAttribute(List<NodeAttribute> attributes, NodeAttribute attribute)
    {
        attributes.RemoveAll(it => string.Equals(it.Name, attribute.Name, StringComparison.OrdinalIgnoreCase));
        attributes.Add(attribute);
    }

    private Node? FindStyle(string name, IReadOnlyList<Type> components)
    {
        foreach (var component in components)
            for (var type = component; type is not null; type = type.BaseType)
                if (_styles.TryGetValue((type.Name, name), out var found))
                    return found;
        return _styles.GetValueOrDefault(("Object", name));
    }
}
