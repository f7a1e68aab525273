namespace Emberwatch.Engine;

/// <summary>
/// Compiles a template, with all includes inserted, to a <see cref="Blueprint"/>. First creates all elements and their
/// components, then reads the attributes, which can refer to other elements, and finally assigns named elements to fields
/// of the same name. After an error, only the attribute concerned is ignored.
/// </summary>
internal sealed partial class TemplateCompiler
{
    private const string Added = "Add.";

    private readonly List<Element> _elements = [];
    private readonly List<Node> _nodes = [];
    private readonly List<(int Element, int Component, Node Node)> _added = [];
    private readonly Dictionary<(int Element, int Component, string Field), List<Value>> _lists = [];
    private readonly Dictionary<(int Element, string Mark), int> _inline = [];
    private readonly TemplateReader _reader;

    private TemplateCompiler(TemplateReader reader) => _reader = reader;

    /// <summary>Returns null if there is no such template.</summary>
    public static Blueprint? Compile(string path)
    {
        var reader = new TemplateReader();
        var compiler = new TemplateCompiler(reader);
        if (reader.Read(path) is not { } root)
            return null;
        if (root.Name.StartsWith(Added, StringComparison.Ordinal))
            root = root.As(root.Name[Added.Length..]); // a Kit template that adds a component to other elements: treat it as an element to compile it alone
        compiler.AddElement(root, -1, path[(path.LastIndexOf('/') + 1)..]);
        for (var i = 0; i < compiler._elements.Count; i++)
            compiler.ReadMarks(i);
        foreach (var (element, component, node) in compiler._added)
            compiler.ReadComponent(element, component, node);
        // Outer elements first: if two with the same name match the same field, the one closer to it is assigned.
        foreach (var i in Enumerable.Range(0, compiler._elements.Count).OrderBy(compiler.Depth))
            compiler.LinkName(i);
        return new Blueprint { Path = path, Elements = [.. compiler._elements], Sources = reader.Sources, Faults = reader.Faults };
    }

    private int Depth(int element) => element < 0 ? 0 : 1 + Depth(_elements[element].Parent);

    private void Fault(Place place, string message) => _reader.Faults.Add(new TemplateException(place, message));

    // ---- elements and their components

    private void AddElement(Node node, int parent, string? name = null)
    {
        var index = _elements.Count;
        var element = new Element { Name = node["name"] ?? name ?? node.Name, Place = node.Place, Parent = parent };
        _elements.Add(element);
        _nodes.Add(node);
        if (parent >= 0 && node.Name != nameof(UiRect) && IsInScreen(_elements[parent]))
            element.Components.Add(typeof(UiRect));
        if (node.Name != "Object")
            AddComponent(element, node.Name, node.Place);
        element.Main = Math.Max(0, element.Components.Count - 1);
        AddNamed(element, node);
        ApplyStyles(node, [.. element.Components.Skip(element.Main), .. element.Components.Take(element.Main)]);
        AddNamed(element, node);
        foreach (var child in node.Children)
            if (child.Name.StartsWith(Added, StringComparison.Ordinal))
                AddOwn(index, child);
        AddInline(index, node);
        foreach (var child in node.Children)
            if (IsObject(child))
                AddElement(child, index);
        element.End = _elements.Count;
    }

    /// <summary>Adds a component with attributes, or only sets these if it was already added because another one needs it.</summary>
    private void AddOwn(int index, Node node)
    {
        var components = _elements[index].Components;
        var at = components.FindIndex(it => it == ComponentTypes.Find(node.Name[Added.Length..]));
        if (at < 0 || _added.Exists(it => it.Element == index && it.Component == at))
        {
            if (!AddComponent(_elements[index], node.Name[Added.Length..], node.Place))
                return;
            at = components.Count - 1;
        }
        ApplyStyles(node, [components[at]]);
        _added.Add((index, at, node));
    }

    /// <summary>Whether children need a <see cref="UiRect"/>. Objects in a <see cref="WorldView"/> don't have one.</summary>
    private static bool IsInScreen(Element element) => element.Components.Contains(typeof(UiRect)) && !element.Components.Contains(typeof(WorldView));

    /// <summary>Whether the XML element stands for an object. Lowercase elements are data of the component around them.</summary>
    private static bool IsObject(Node node) => char.IsUpper(node.Name[0]) && !node.Name.Contains('.');

    private static bool IsData(Node node) => char.IsLower(node.Name[0]);

    private bool AddComponent(Element element, string name, Place place)
    {
        if (ComponentTypes.Find(name) is not { } type)
        {
            Fault(place, $"There is no component \"{name}\".");
            return false;
        }
        AddComponent(element, type);
        return true;
    }

    /// <summary>Adds a component, after the ones that it needs.</summary>
    private static void AddComponent(Element element, Type type)
    {
        if (type == typeof(UiRect) && element.Components.Contains(type))
            return;
        foreach (var needed in ComponentTypes.NeededBy(type))
            if (!element.Components.Exists(needed.IsAssignableFrom))
                AddComponent(element, needed);
        element.Components.Add(type);
    }

    /// <summary>Adds the components listed in "with". Called again after applying styles, which can contain it too.</summary>
    private void AddNamed(Element element, Node node)
    {
        while (node.Take("with") is { } names)
            foreach (var type in names.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                AddComponent(element, type, names.Place);
    }

    private void ApplyStyles(Node node, IReadOnlyList<Type> components)
    {
        var marks = new List<Mark>();
        _reader.Styles.ApplyDefaults(components, marks);
        if (node.Take("style") is { } names && !_reader.Styles.Apply(names.Value, components, marks))
            Fault(names.Place, $"There is no style \"{names.Value}\" for {node.Name}.");
        foreach (var mark in node.Marks)
            Styles.Put(marks, mark);
        node.Marks.Clear();
        node.Marks.AddRange(marks);
    }

    /// <summary>If a component field is set to a class name, adds a component of that class to the same object.</summary>
    private void AddInline(int index, Node node)
    {
        var element = _elements[index];
        foreach (var mark in node.Marks)
            if (FindMember(element, mark.Name) is var (_, way) && typeof(Component).IsAssignableFrom(way[^1].Type)
                && ComponentTypes.Find(mark.Value) is { } type && way[^1].Type.IsAssignableFrom(type))
            {
                AddComponent(element, mark.Value, mark.Place);
                _inline[(index, mark.Name)] = element.Components.Count - 1;
            }
    }

    // ---- attributes

    private void ReadMarks(int index)
    {
        var (element, node) = (_elements[index], _nodes[index]);
        foreach (var mark in node.Marks)
        {
            if (mark.Name is "name" || SetOnObject(element, mark))
                continue;
            if (_inline.TryGetValue((index, mark.Name), out var inline))
            {
                var (component, way) = FindMember(element, mark.Name)!.Value;
                element.Fills.Add(new Fill(component, way, new Reference(index, inline)));
            }
            else if (FindMember(element, mark.Name) is var (component, way))
                AddFill(index, component, way, mark);
            else if (!Place(element, mark))
                Fault(mark.Place, $"{node.Name} has no \"{mark.Name}\".");
        }
        ReadData(index, -1, node);
    }

    private void ReadComponent(int index, int component, Node node)
    {
        foreach (var mark in node.Marks)
            if (mark.Name == "name")
                LinkComponent(index, component, mark.Value);
            else if (FindWay(_elements[index].Components[component], mark.Name) is { } way)
                AddFill(index, component, way, mark);
            else
                Fault(mark.Place, $"{node.Name} has no \"{mark.Name}\".");
        ReadData(index, component, node);
    }

    private void AddFill(int index, int component, Member[] way, Mark mark)
    {
        if (Read(index, way[^1].Type, mark) is { } value)
            _elements[index].Fills.Add(new Fill(component, way, value));
    }

    /// <summary>Handles the attributes "active", "tag" and "layer", unless a component has a member of that name.</summary>
    private bool SetOnObject(Element element, Mark mark)
    {
        if (element.Components.Exists(it => Member.Find(it, mark.Name) is not null))
            return false;
        switch (mark.Name)
        {
            case "active":
                element.Active = (bool)Parse(typeof(bool), mark, true)!;
                return true;
            case "tag":
                element.Tag = mark.Value;
                return true;
            case "layer":
                element.Layer = mark.Value;
                return true;
            default:
                return false;
        }
    }

    /// <summary>Handles the attributes "at", "scale" and "rotation". Called only if no component has a member of that name.</summary>
    private bool Place(Element element, Mark mark)
    {
        switch (mark.Name)
        {
            case "at":
                element.At = (System.Numerics.Vector2)Parse(typeof(System.Numerics.Vector2), mark, default(System.Numerics.Vector2))!;
                return true;
            case "scale":
                element.Scale = (System.Numerics.Vector2)Parse(typeof(System.Numerics.Vector2), mark, System.Numerics.Vector2.One)!;
                return true;
            case "rotation":
                element.Rotation = (float)Parse(typeof(float), mark, 0f)!;
                return true;
            default:
                return false;
        }
    }

    private object? Parse(Type type, Mark mark, object? absent)
    {
        try
        {
            return TemplateValues.Parse(type, mark.Value);
        }
        catch (FormatException error)
        {
            Fault(mark.Place, $"{mark.Name}: {error.Message}");
            return absent;
        }
    }

    private static (int Component, Member[] Way)? FindMember(Element element, string name)
    {
        // search order: the component that the element is named after, added components, components that it needs
        var count = element.Components.Count;
        foreach (var find in (Func<Type, string, Member?>[])[Member.Find, Member.FindLoosely])
            for (var i = 0; i < count; i++)
                if ((i + element.Main) % count is var component && FindWay(element.Components[component], name, find) is { } way)
                    return (component, way);
        return null;
    }

    private static Member[]? FindWay(Type type, string name) => FindWay(type, name, Member.Find) ?? FindWay(type, name, Member.FindLoosely);

    private static Member[]? FindWay(Type type, string name, Func<Type, string, Member?> find)
    {
        var steps = name.Split('.');
        var way = new Member[steps.Length];
        for (var i = 0; i < steps.Length; i++)
        {
            if (steps[i].Length == 0 || find(type, steps[i]) is not { } member)
                return null;
            way[i] = member;
            type = member.Type;
        }
        return way;
    }
}
