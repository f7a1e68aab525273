namespace Emberwatch.Engine;

/// <summary>
/// Compiles a template, with all includes inserted, to a <see cref="Blueprint"/>. First creates all elements and their
/// components, then reads the attributes, which can refer to other elements, and finally assigns named elements to fields
/// of the same name. After an error, only the attribute concerned is ignored.
/// </summary>
internal sealed partial class TemplateCompiler
{
    private const string AddedComponentPrefix = "Add.";

    private readonly List<BlueprintElement> _elements = [];
    private readonly List<Node> _nodes = [];
    private readonly List<(int Element, int Component, Node Node)> _addedComponents = [];
    private readonly Dictionary<(int Element, int Component, string Field), List<Value>> _listsByField = [];
    private readonly Dictionary<(int Element, string Attribute), int> _inlineComponents = [];
    private readonly TemplateReader _reader;

    private TemplateCompiler(TemplateReader reader) => _reader = reader;

    /// <summary>Returns null if there is no such template.</summary>
    public static Blueprint? Compile(string path)
    {
        var reader = new TemplateReader();
        var compiler = new TemplateCompiler(reader);
        if (reader.Read(path) is not { } root)
            return null;
        // The root element "Add.X" adds the component X to the object that includes the template. If the template is compiled
        // alone, there is no such object: create one with the component X.
        if (root.Name.StartsWith(AddedComponentPrefix, StringComparison.Ordinal))
            root = root.WithName(root.Name[AddedComponentPrefix.Length..]);
        compiler.AddElement(root, -1, path[(path.LastIndexOf('/') + 1)..]);
        for (var i = 0; i < compiler._elements.Count; i++)
            compiler.ReadAttributes(i);
        foreach (var (element, component, node) in compiler._addedComponents)
            compiler.ReadComponent(element, component, node);
        // Outermost elements first: if several elements match a field, only the first one is assigned.
        foreach (var i in Enumerable.Range(0, compiler._elements.Count).OrderBy(compiler.GetDepth))
            compiler.AssignByName(i);
        return new Blueprint { Path = path, Elements = [.. compiler._elements], Sources = reader.Sources, Errors = reader.Errors };
    }

    private int GetDepth(int element) => element < 0 ? 0 : 1 + GetDepth(_elements[element].ParentIndex);

    private void AddError(SourceLocation location, string message) => _reader.Errors.Add(new TemplateException(location, message));

    // ---- elements and their components

    private void AddElement(Node node, int parent, string? name = null)
    {
        var index = _elements.Count;
        var element = new BlueprintElement { Name = node["name"] ?? name ?? node.Name, Location = node.Location, ParentIndex = parent };
        _elements.Add(element);
        _nodes.Add(node);
        if (parent >= 0 && node.Name != nameof(UiRect) && NeedsRectForChildren(_elements[parent]))
            element.Components.Add(typeof(UiRect));
        if (node.Name != "Object")
            AddComponent(element, node.Name, node.Location);
        element.MainComponentIndex = Math.Max(0, element.Components.Count - 1);
        AddListedComponents(element, node);
        ApplyStyles(node, [.. element.Components.Skip(element.MainComponentIndex), .. element.Components.Take(element.MainComponentIndex)]);
        AddListedComponents(element, node);
        foreach (var child in node.Children)
            if (child.Name.StartsWith(AddedComponentPrefix, StringComparison.Ordinal))
                AddComponentElement(index, child);
        AddInlineComponents(index, node);
        foreach (var child in node.Children)
            if (IsObjectElement(child))
                AddElement(child, index);
        element.End = _elements.Count;
    }

    /// <summary>Sets the attributes of a component. Adds the component first, unless it was already added as a required one.</summary>
    private void AddComponentElement(int index, Node node)
    {
        var components = _elements[index].Components;
        var component = components.FindIndex(it => it == ComponentTypes.Find(node.Name[AddedComponentPrefix.Length..]));
        if (component < 0 || _addedComponents.Exists(it => it.Element == index && it.Component == component))
        {
            if (!AddComponent(_elements[index], node.Name[AddedComponentPrefix.Length..], node.Location))
                return;
            component = components.Count - 1;
        }
        ApplyStyles(node, [components[component]]);
        _addedComponents.Add((index, component, node));
    }

    /// <summary>Whether children need a <see cref="UiRect"/>. Objects in a <see cref="WorldView"/> don't have one.</summary>
    private static bool NeedsRectForChildren(BlueprintElement element) => element.Components.Contains(typeof(UiRect)) && !element.Components.Contains(typeof(WorldView));

    /// <summary>Whether the XML element stands for an object. Lowercase elements are data of the component around them.</summary>
    private static bool IsObjectElement(Node node) => char.IsUpper(node.Name[0]) && !node.Name.Contains('.');

    private static bool IsDataElement(Node node) => char.IsLower(node.Name[0]);

    private bool AddComponent(BlueprintElement element, string name, SourceLocation location)
    {
        if (ComponentTypes.Find(name) is not { } type)
        {
            AddError(location, $"There is no component \"{name}\".");
            return false;
        }
        AddComponent(element, type);
        return true;
    }

    /// <summary>Adds a component, after the components that it requires.</summary>
    private static void AddComponent(BlueprintElement element, Type type)
    {
        if (type == typeof(UiRect) && element.Components.Contains(type))
            return;
        foreach (var needed in ComponentTypes.GetRequiredComponents(type))
            if (!element.Components.Exists(needed.IsAssignableFrom))
                AddComponent(element, needed);
        element.Components.Add(type);
    }

    /// <summary>Adds the components listed in the attribute "with". Called again after applying styles, which can also set it.</summary>
    private void AddListedComponents(BlueprintElement element, Node node)
    {
        while (node.TakeAttribute("with") is { } names)
            foreach (var type in names.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                AddComponent(element, type, names.Location);
    }

    private void ApplyStyles(Node node, IReadOnlyList<Type> components)
    {
        var attributes = new List<NodeAttribute>();
        _reader.Styles.ApplyDefaults(components, attributes);
        if (node.TakeAttribute("style") is { } names && !_reader.Styles.TryApply(names.Value, components, attributes))
            AddError(names.Location, $"There is no style \"{names.Value}\" for {node.Name}.");
        foreach (var attribute in node.Attributes)
            Styles.SetAttribute(attributes, attribute);
        node.Attributes.Clear();
        node.Attributes.AddRange(attributes);
    }

    /// <summary>Adds a component for each template attribute that assigns a class name to a field for components.</summary>
    private void AddInlineComponents(int index, Node node)
    {
        var element = _elements[index];
        foreach (var attribute in node.Attributes)
            if (FindMember(element, attribute.Name) is var (_, path) && typeof(Component).IsAssignableFrom(path[^1].Type)
                && ComponentTypes.Find(attribute.Value) is { } type && path[^1].Type.IsAssignableFrom(type))
            {
                AddComponent(element, attribute.Value, attribute.Location);
                _inlineComponents[(index, attribute.Name)] = element.Components.Count - 1;
            }
    }

    // ---- reading attributes

    private void ReadAttributes(int index)
    {
        var (element, node) = (_elements[index], _nodes[index]);
        foreach (var attribute in node.Attributes)
        {
            if (attribute.Name is "name" || TrySetObjectProperty(element, attribute))
                continue;
            if (_inlineComponents.TryGetValue((index, attribute.Name), out var inline))
            {
                var (component, path) = FindMember(element, attribute.Name)!.Value;
                element.Assignments.Add(new Assignment(component, path, new ObjectReference(index, inline)));
            }
            else if (FindMember(element, attribute.Name) is var (component, path))
                AddAssignment(index, component, path, attribute);
            else if (!TrySetTransform(element, attribute))
                AddError(attribute.Location, $"{node.Name} has no \"{attribute.Name}\".");
        }
        AddDataAssignments(index, -1, node);
    }

    private void ReadComponent(int index, int component, Node node)
    {
        foreach (var attribute in node.Attributes)
            if (attribute.Name == "name")
                AssignComponentByName(index, component, attribute.Value);
            else if (FindMemberPath(_elements[index].Components[component], attribute.Name) is { } path)
                AddAssignment(index, component, path, attribute);
            else
                AddError(attribute.Location, $"{node.Name} has no \"{attribute.Name}\".");
        AddDataAssignments(index, component, node);
    }

    private void AddAssignment(int index, int component, Member[] path, NodeAttribute attribute)
    {
        if (ReadValue(index, path[^1].Type, attribute) is { } value)
            _elements[index].Assignments.Add(new Assignment(component, path, value));
    }

    /// <summary>Handles the attributes "active", "tag" and "layer", unless a component has a member of that name.</summary>
    private bool TrySetObjectProperty(BlueprintElement element, NodeAttribute attribute)
    {
        if (element.Components.Exists(it => Member.Find(it, attribute.Name) is not null))
            return false;
        switch (attribute.Name)
        {
            case "active":
                element.Active = (bool)Parse(typeof(bool), attribute, true)!;
                return true;
            case "tag":
                element.Tag = attribute.Value;
                return true;
            case "layer":
                element.Layer = attribute.Value;
                return true;
            default:
                return false;
        }
    }

    /// <summary>Handles the attributes "at", "scale" and "rotation". Called only if no component has a member of that name.</summary>
    private bool TrySetTransform(BlueprintElement element, NodeAttribute attribute)
    {
        switch (attribute.Name)
        {
            case "at":
                element.LocalPosition = (System.Numerics.Vector2)Parse(typeof(System.Numerics.Vector2), attribute, default(System.Numerics.Vector2))!;
                return true;
            case "scale":
                element.Scale = (System.Numerics.Vector2)Parse(typeof(System.Numerics.Vector2), attribute, System.Numerics.Vector2.One)!;
                return true;
            case "rotation":
                element.Rotation = (float)Parse(typeof(float), attribute, 0f)!;
                return true;
            default:
                return false;
        }
    }

    private object? Parse(Type type, NodeAttribute attribute, object? fallback)
    {
        try
        {
            return TemplateValues.Parse(type, attribute.Value);
        }
        catch (FormatException error)
        {
            AddError(attribute.Location, $"{attribute.Name}: {error.Message}");
            return fallback;
        }
    }

    private static (int Component, Member[] Path)? FindMember(BlueprintElement element, string name)
    {
        // Search order: the component that the element is named after, added components, required components.
        var count = element.Components.Count;
        foreach (var find in (Func<Type, string, Member?>[])[Member.Find, Member.FindWithOtherCase])
            for (var i = 0; i < count; i++)
                if ((i + element.MainComponentIndex) % count is var component && FindMemberPath(element.Components[component], name, find) is { } path)
                    return (component, path);
        return null;
    }

    private static Member[]? FindMemberPath(Type type, string name) => FindMemberPath(type, name, Member.Find) ?? FindMemberPath(type, name, Member.FindWithOtherCase);

    private static Member[]? FindMemberPath(Type type, string name, Func<Type, string, Member?> find)
    {
        var steps = name.Split('.');
        var path = new Member[steps.Length];
        for (var i = 0; i < steps.Length; i++)
        {
            if (steps[i].Length == 0 || find(type, steps[i]) is not { } member)
                return null;
            path[i] = member;
            type = member.Type;
        }
        return path;
    }
}
