using System.Reflection;

namespace Emberwatch.Engine;

internal sealed partial class TemplateCompiler
{
    /// <summary>Converts an attribute to a value of the given type. Returns null after reporting an error.</summary>
    private Value? Read(int index, Type type, Mark mark)
    {
        var text = mark.Value;
        if (type == typeof(string))
            return ReadText(mark);
        if (IsObjectLike(type))
            return text.Length == 0 ? new Constant(null) : Refer(index, type, mark);
        if (typeof(Delegate).IsAssignableFrom(type))
            return ReadCall(index, type, mark);
        if (Many.ItemOf(type) is { } item && !TemplateValues.Knows(type))
        {
            var items = new List<Value>();
            foreach (var part in text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
                if (Read(index, item, mark with { Value = part }) is { } value)
                    items.Add(value);
            return new Many(type, items);
        }
        if (TemplateValues.Knows(type))
            try
            {
                return new Constant(TemplateValues.Parse(type, text));
            }
            catch (FormatException error)
            {
                Fault(mark.Place, $"{mark.Name}: {error.Message}");
                return null;
            }
        if (WrapperOf(type, static _ => true) is { } maker && Refer(index, maker.GetParameters()[0].ParameterType, mark) is { } inner)
            return new Wrapped(maker, inner);
        Fault(mark.Place, $"{mark.Name} is a {type.Name}, which can't be written as text.");
        return null;
    }

    private Value ReadText(Mark mark)
    {
        if (!mark.Value.StartsWith('@'))
            return new Constant(mark.Value.Replace("\\n", "\n", StringComparison.Ordinal));
        var key = mark.Value[1..];
        if (!TemplateValues.KnowsText(key))
            Fault(mark.Place, $"There is no text \"{key}\".");
        return new Words(key);
    }

    /// <summary>Finds an event handler: "Close" in the nearest ancestor that has it, "panel.Close" in the object "panel".</summary>
    private Call? ReadCall(int index, Type type, Mark mark)
    {
        var dot = mark.Value.LastIndexOf('.');
        var method = mark.Value[(dot + 1)..];
        var from = dot < 0 ? index : FindNamed(index, mark.Value[..dot]);
        for (var at = from; at >= 0; at = dot < 0 ? _elements[at].Parent : -1)
            for (var i = 0; i < _elements[at].Components.Count; i++)
                if (_elements[at].Components[i].GetMethod(method, BindingFlags.Instance | BindingFlags.Public, Type.EmptyTypes) is { } found)
                    return new Call(new Reference(at, i), found, type);
        Fault(mark.Place, $"{mark.Name}: nothing here can \"{mark.Value}\".");
        return null;
    }

    private Value? Refer(int index, Type type, Mark mark)
    {
        var found = mark.Value == "this" ? index : FindNamed(index, mark.Value);
        if (found < 0)
            Fault(mark.Place, $"{mark.Name}: there is no object \"{mark.Value}\" here.");
        else if (PointAt(found, type) is { } value)
            return value;
        else
            Fault(mark.Place, $"{mark.Name}: \"{mark.Value}\" has no {type.Name}.");
        return null;
    }

    /// <summary>Returns the nearest element with this name. Searches the descendants first, then those of each ancestor.</summary>
    private int FindNamed(int index, string name)
    {
        for (var around = index; around >= 0; around = _elements[around].Parent)
            for (var i = around; i < _elements[around].End; i++)
                if (_elements[i].Name == name)
                    return i;
        return -1;
    }

    /// <summary>Whether members of this type are assigned automatically from objects of the same name.</summary>
    internal static bool IsFilledByName(Type type) => IsObjectLike(type) || WrapperOf(type, static _ => true) is not null;

    private static bool IsObjectLike(Type type) =>
        type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type) || (type.IsInterface && !type.IsGenericType && !TemplateValues.Knows(type));

    private Reference? PointAt(int element, Type type)
    {
        if (type == typeof(SceneObject))
            return new Reference(element, -1);
        var components = _elements[element].Components;
        for (var i = 0; i < components.Count; i++)
            if (type.IsAssignableFrom(components[i]))
                return new Reference(element, i);
        return null;
    }

    private static ConstructorInfo? WrapperOf(Type type, Func<Type, bool> suits) =>
        type.IsClass && !type.IsAbstract && type != typeof(string)
            ? Array.Find(type.GetConstructors(), it => it.GetParameters() is [var one] && typeof(Component).IsAssignableFrom(one.ParameterType) && suits(one.ParameterType))
            : null;

    // ---- data: lowercase elements

    private void ReadData(int index, int component, Node node)
    {
        foreach (var child in node.Children.Where(IsData))
        {
            var element = _elements[index];
            var found = component < 0 ? FindMember(element, child.Name) : FindWay(element.Components[component], child.Name) is { } way ? (component, way) : null;
            if (found is not var (owner, members))
            {
                Fault(child.Place, $"{node.Name} has no \"{child.Name}\".");
                continue;
            }
            var type = members[^1].Type;
            if (Many.ItemOf(type) is not { } item)
                element.Fills.Add(new Fill(owner, members, MakeData(index, type, child)));
            else if (element.Fills.Find(it => it.Component == owner && it.Way.SequenceEqual(members)) is { Value: Many many })
                ((List<Value>)many.Items).Add(MakeData(index, item, child));
            else
                element.Fills.Add(new Fill(owner, members, new Many(type, new List<Value> { MakeData(index, item, child) })));
        }
    }

    private Data MakeData(int index, Type type, Node node)
    {
        var members = new List<(Member, Value)>();
        foreach (var mark in node.Marks)
            if (FindWay(type, mark.Name) is not [var member])
                Fault(mark.Place, $"{node.Name} has no \"{mark.Name}\".");
            else if (Read(index, member.Type, mark) is { } value)
                members.Add((member, value));
        foreach (var group in node.Children.GroupBy(static it => it.Name))
            if (FindWay(type, group.Key) is not [var member])
                Fault(group.First().Place, $"{node.Name} has no \"{group.Key}\".");
            else if (Many.ItemOf(member.Type) is { } item)
                members.Add((member, new Many(member.Type, [.. group.Select(it => MakeData(index, item, it))])));
            else
                members.Add((member, MakeData(index, member.Type, group.Last())));
        return new Data(type, members);
    }

    // ---- assigning objects to fields by name

    private void LinkName(int index)
    {
        if (_nodes[index]["name"] is not { } name)
            return;
        for (var at = _elements[index].Parent; at >= 0; at = _elements[at].Parent)
            if (Link(at, -1, name, type => PointAt(index, type), direct: at == _elements[index].Parent))
                return;
    }

    /// <summary>Like <see cref="LinkName"/>, for an added component. Also searches the same object for the field.</summary>
    private void LinkComponent(int index, int component, string name)
    {
        for (var at = index; at >= 0; at = _elements[at].Parent)
            if (Link(at, at == index ? component : -1, name, type => type.IsAssignableFrom(_elements[index].Components[component]) ? new Reference(index, component) : null))
                return;
    }

    /// <summary>Sets the field of this name in all components of the element that have it. Returns whether there is any.</summary>
    private bool Link(int element, int except, string name, Func<Type, Reference?> point, bool direct = false)
    {
        var linked = false;
        for (var i = 0; i < _elements[element].Components.Count; i++)
        {
            if (i == except || FieldFor(_elements[element].Components[i], name) is not { } way || !direct && way[^1].Info.IsDefined(typeof(FromChildAttribute), inherit: true))
                continue;
            var type = way[^1].Type;
            if (IsFilled(element, i, way))
                linked |= point(type) is not null;
            else if (point(type) is { } reference)
                linked = Add(i, way, reference);
            else if (Many.ItemOf(type) is { } item && point(item) is { } entry)
                linked = AddToList(element, i, way, entry);
            else if (WrapperOf(type, it => point(it) is not null) is { } maker)
                linked = Add(i, way, new Wrapped(maker, point(maker.GetParameters()[0].ParameterType)!));
        }
        return linked;

        bool Add(int component, Member[] way, Value value)
        {
            _elements[element].Fills.Add(new Fill(component, way, value));
            return true;
        }
    }

    /// <summary>Whether an attribute or a closer element has already set the member. False for lists: they take all matches.</summary>
    private bool IsFilled(int element, int component, Member[] way)
    {
        var key = FieldKey(element, component, way);
        return !_lists.ContainsKey(key) && _elements[element].Fills.Exists(it => FieldKey(element, it.Component, it.Way) == key);
    }

    private static (int Element, int Component, string Field) FieldKey(int element, int component, Member[] way) =>
        (element, component, string.Join('.', way.Select(static it => it.Name)));

    /// <summary>Finds the field for an object's name. Lists collect several: "star", "star1", "stars1" belong to "stars".</summary>
    private static Member[]? FieldFor(Type type, string name)
    {
        if (FindWay(type, name) is { } way)
            return way;
        var bare = name.TrimEnd('0', '1', '2', '3', '4', '5', '6', '7', '8', '9');
        return bare.Length is 0 || bare.Length == name.Length && FindWay(type, name + "s") is null ? null
            : (FindWay(type, bare) ?? FindWay(type, bare + "s")) is { } list && Many.ItemOf(list[^1].Type) is not null ? list : null;
    }

    private bool AddToList(int element, int component, Member[] way, Reference entry)
    {
        var key = FieldKey(element, component, way);
        if (!_lists.TryGetValue(key, out var list))
        {
            _lists[key] = list = [];
            _elements[element].Fills.Add(new Fill(component, way, new Many(way[^1].Type, list)));
        }
        list.Add(entry);
        return true;
    }
}
