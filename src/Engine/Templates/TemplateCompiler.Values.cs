using System.Reflection;

namespace Emberwatch.Engine;

internal sealed partial class TemplateCompiler
{
    /// <summary>Converts an attribute to a value of the given type. Returns null after reporting an error.</summary>
    private Value? ReadValue(int index, Type type, NodeAttribute attribute)
    {
        var text = attribute.Value;
        if (type == typeof(string))
            return ReadText(attribute);
        if (IsObjectOrComponent(type))
            return text.Length == 0 ? new Constant(null) : ReadReference(index, type, attribute);
        if (typeof(Delegate).IsAssignableFrom(type))
            return ReadMethod(index, type, attribute);
        if (ValueList.GetItemType(type) is { } item && !TemplateValues.CanParse(type))
        {
            var items = new List<Value>();
            foreach (var part in text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
                if (ReadValue(index, item, attribute with { Value = part }) is { } value)
                    items.Add(value);
            return new ValueList(type, items);
        }
        if (TemplateValues.CanParse(type))
            try
            {
                return new Constant(TemplateValues.Parse(type, text));
            }
            catch (FormatException error)
            {
                AddError(attribute.Location, $"{attribute.Name}: {error.Message}");
                return null;
            }
        if (FindWrapperConstructor(type, static _ => true) is { } constructor && ReadReference(index, constructor.GetParameters()[0].ParameterType, attribute) is { } inner)
            return new WrappedComponent(constructor, inner);
        AddError(attribute.Location, $"{attribute.Name} has the type {type.Name}, which can't be set by an attribute.");
        return null;
    }

    private Value ReadText(NodeAttribute attribute)
    {
        if (!attribute.Value.StartsWith('@'))
            return new Constant(attribute.Value.Replace("\\n", "\n", StringComparison.Ordinal));
        var key = attribute.Value[1..];
        if (!TemplateValues.HasTranslation(key))
            AddError(attribute.Location, $"There is no localization key \"{key}\".");
        return new LocalizedText(key);
    }

    /// <summary>
    /// Finds the method for an event: "Close" on this object or the nearest ancestor that has it, "panel.Close" on the object "panel".
    /// </summary>
    private MethodReference? ReadMethod(int index, Type type, NodeAttribute attribute)
    {
        var dot = attribute.Value.LastIndexOf('.');
        var method = attribute.Value[(dot + 1)..];
        var from = dot < 0 ? index : FindElementByName(index, attribute.Value[..dot]);
        for (var current = from; current >= 0; current = dot < 0 ? _elements[current].ParentIndex : -1)
            for (var i = 0; i < _elements[current].Components.Count; i++)
                if (_elements[current].Components[i].GetMethod(method, BindingFlags.Instance | BindingFlags.Public, Type.EmptyTypes) is { } found)
                    return new MethodReference(new ObjectReference(current, i), found, type);
        AddError(attribute.Location, $"{attribute.Name}: there is no public method \"{attribute.Value}\" without parameters here.");
        return null;
    }

    private Value? ReadReference(int index, Type type, NodeAttribute attribute)
    {
        var found = attribute.Value == "this" ? index : FindElementByName(index, attribute.Value);
        if (found < 0)
            AddError(attribute.Location, $"{attribute.Name}: there is no object \"{attribute.Value}\" in this template.");
        else if (GetReference(found, type) is { } value)
            return value;
        else
            AddError(attribute.Location, $"{attribute.Name}: \"{attribute.Value}\" has no {type.Name}.");
        return null;
    }

    /// <summary>Returns the nearest element with this name. Searches the descendants first, then those of each ancestor.</summary>
    private int FindElementByName(int index, string name)
    {
        for (var ancestor = index; ancestor >= 0; ancestor = _elements[ancestor].ParentIndex)
            for (var i = ancestor; i < _elements[ancestor].End; i++)
                if (_elements[i].Name == name)
                    return i;
        return -1;
    }

    /// <summary>Whether a field of this type is automatically set to the template object that has the field's name.</summary>
    internal static bool IsAssignedByName(Type type) => IsObjectOrComponent(type) || FindWrapperConstructor(type, static _ => true) is not null;

    private static bool IsObjectOrComponent(Type type) =>
        type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type) || (type.IsInterface && !type.IsGenericType && !TemplateValues.CanParse(type));

    private ObjectReference? GetReference(int element, Type type)
    {
        if (type == typeof(SceneObject))
            return new ObjectReference(element, -1);
        var components = _elements[element].Components;
        for (var i = 0; i < components.Count; i++)
            if (type.IsAssignableFrom(components[i]))
                return new ObjectReference(element, i);
        return null;
    }

    private static ConstructorInfo? FindWrapperConstructor(Type type, Func<Type, bool> isSuitable) =>
        type.IsClass && !type.IsAbstract && type != typeof(string)
            ? Array.Find(type.GetConstructors(), it => it.GetParameters() is [var parameter] && typeof(Component).IsAssignableFrom(parameter.ParameterType) && isSuitable(parameter.ParameterType))
            : null;

    // ---- lowercase XML elements, which set members of the component that contains them

    private void AddDataAssignments(int index, int component, Node node)
    {
        foreach (var child in node.Children.Where(IsDataElement))
        {
            var element = _elements[index];
            var found = component < 0 ? FindMember(element, child.Name) : FindMemberPath(element.Components[component], child.Name) is { } path ? (component, path) : null;
            if (found is not var (owner, members))
            {
                AddError(child.Location, $"{node.Name} has no \"{child.Name}\".");
                continue;
            }
            var type = members[^1].Type;
            if (ValueList.GetItemType(type) is not { } item)
                element.Assignments.Add(new Assignment(owner, members, ReadDataElement(index, type, child)));
            else if (element.Assignments.Find(it => it.ComponentIndex == owner && it.Path.SequenceEqual(members)) is { Value: ValueList list })
                ((List<Value>)list.Items).Add(ReadDataElement(index, item, child));
            else
                element.Assignments.Add(new Assignment(owner, members, new ValueList(type, new List<Value> { ReadDataElement(index, item, child) })));
        }
    }

    private Data ReadDataElement(int index, Type type, Node node)
    {
        var members = new List<(Member, Value)>();
        foreach (var attribute in node.Attributes)
            if (FindMemberPath(type, attribute.Name) is not [var member])
                AddError(attribute.Location, $"{node.Name} has no \"{attribute.Name}\".");
            else if (ReadValue(index, member.Type, attribute) is { } value)
                members.Add((member, value));
        foreach (var group in node.Children.GroupBy(static it => it.Name))
            if (FindMemberPath(type, group.Key) is not [var member])
                AddError(group.First().Location, $"{node.Name} has no \"{group.Key}\".");
            else if (ValueList.GetItemType(member.Type) is { } item)
                members.Add((member, new ValueList(member.Type, [.. group.Select(it => ReadDataElement(index, item, it))])));
            else
                members.Add((member, ReadDataElement(index, member.Type, group.Last())));
        return new Data(type, members);
    }

    // ---- assigning objects to fields by name

    /// <summary>Assigns an element to the field that has the element's name. Searches the nearest ancestor first.</summary>
    private void AssignByName(int index)
    {
        if (_nodes[index]["name"] is not { } name)
            return;
        for (var ancestor = _elements[index].ParentIndex; ancestor >= 0; ancestor = _elements[ancestor].ParentIndex)
            if (TryAssign(ancestor, -1, name, type => GetReference(index, type), isDirectChild: ancestor == _elements[index].ParentIndex))
                return;
    }

    /// <summary>
    /// Assigns an added component to the field with this name. Searches the component's own object first, then its ancestors.
    /// </summary>
    private void AssignComponentByName(int index, int component, string name)
    {
        for (var ancestor = index; ancestor >= 0; ancestor = _elements[ancestor].ParentIndex)
            if (TryAssign(ancestor, ancestor == index ? component : -1, name, type => type.IsAssignableFrom(_elements[index].Components[component]) ? new ObjectReference(index, component) : null))
                return;
    }

    /// <summary>
    /// Sets the field with this name in every component of the element that has such a field. Returns false if there is none of a
    /// matching type.
    /// </summary>
    private bool TryAssign(int element, int ignoredComponent, string name, Func<Type, ObjectReference?> getReference, bool isDirectChild = false)
    {
        var isAssigned = false;
        for (var i = 0; i < _elements[element].Components.Count; i++)
        {
            if (i == ignoredComponent || FindField(_elements[element].Components[i], name) is not { } path || !isDirectChild && path[^1].Info.IsDefined(typeof(FromChildAttribute), inherit: true))
                continue;
            var type = path[^1].Type;
            if (IsAssigned(element, i, path))
                isAssigned |= getReference(type) is not null;
            else if (getReference(type) is { } reference)
                isAssigned = Add(i, path, reference);
            else if (ValueList.GetItemType(type) is { } item && getReference(item) is { } entry)
                isAssigned = AddToList(element, i, path, entry);
            else if (FindWrapperConstructor(type, it => getReference(it) is not null) is { } constructor)
                isAssigned = Add(i, path, new WrappedComponent(constructor, getReference(constructor.GetParameters()[0].ParameterType)!));
        }
        return isAssigned;

        bool Add(int component, Member[] path, Value value)
        {
            _elements[element].Assignments.Add(new Assignment(component, path, value));
            return true;
        }
    }

    /// <summary>Whether an attribute or a previous element has already set the member. False for lists, which collect all matches.</summary>
    private bool IsAssigned(int element, int component, Member[] path)
    {
        var key = GetFieldKey(element, component, path);
        return !_listsByField.ContainsKey(key) && _elements[element].Assignments.Exists(it => GetFieldKey(element, it.ComponentIndex, it.Path) == key);
    }

    private static (int Element, int Component, string Field) GetFieldKey(int element, int component, Member[] path) =>
        (element, component, string.Join('.', path.Select(static it => it.Name)));

    /// <summary>
    /// Finds the field to which an object of this name is assigned. A list "stars" receives the objects "star", "star1", "star2"
    /// and so on.
    /// </summary>
    private static Member[]? FindField(Type type, string name)
    {
        if (FindMemberPath(type, name) is { } path)
            return path;
        var nameWithoutNumber = name.TrimEnd('0', '1', '2', '3', '4', '5', '6', '7', '8', '9');
        return nameWithoutNumber.Length is 0 || nameWithoutNumber.Length == name.Length && FindMemberPath(type, name + "s") is null ? null
            : (FindMemberPath(type, nameWithoutNumber) ?? FindMemberPath(type, nameWithoutNumber + "s")) is { } list && ValueList.GetItemType(list[^1].Type) is not null ? list : null;
    }

    private bool AddToList(int element, int component, Member[] path, ObjectReference entry)
    {
        var key = GetFieldKey(element, component, path);
        if (!_listsByField.TryGetValue(key, out var list))
        {
            _listsByField[key] = list = [];
            _elements[element].Assignments.Add(new Assignment(component, path, new ValueList(path[^1].Type, list)));
        }
        list.Add(entry);
        return true;
    }
}
