using System.Collections;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>A value in a compiled template. It is created anew for each object that is built.</summary>
internal abstract record Value
{
    public abstract object? Make(Site site, SceneObject it);
}

internal sealed record Constant(object? What) : Value
{
    public override object? Make(Site site, SceneObject it) => What;
}

/// <summary>A localized text. Looked up for each object, because the player can change the language.</summary>
internal sealed record Words(string Key) : Value
{
    public override object Make(Site site, SceneObject it) => TemplateValues.Translate(Key);
}

/// <summary>Another object of the template, or one of its components.</summary>
internal sealed record Reference(int Element, int Component) : Value
{
    public override object? Make(Site site, SceneObject it) =>
        site.Find(Element) is not { } found ? null : Component < 0 ? found : found.Components[Component];
}

/// <summary>An object that wraps a component. Its constructor has the component as the only parameter.</summary>
internal sealed record Wrapped(ConstructorInfo Maker, Value Inner) : Value
{
    public override object Make(Site site, SceneObject it) => Maker.Invoke([Inner.Make(site, it)]);
}

internal sealed record Many(Type Type, IReadOnlyList<Value> Items) : Value
{
    public override object Make(Site site, SceneObject it)
    {
        IList list = Type.IsArray ? Array.CreateInstance(Type.GetElementType()!, Items.Count) : (IList)Activator.CreateInstance(Type)!;
        for (var i = 0; i < Items.Count; i++)
            if (Type.IsArray)
                list[i] = Items[i].Make(site, it);
            else
                list.Add(Items[i].Make(site, it));
        return list;
    }

    /// <summary>Returns the item type of a list or array, and null for all other types.</summary>
    public static Type? ItemOf(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;
}

/// <summary>An object that is no component, with values for its members.</summary>
internal sealed record Data(Type Type, List<(Member Member, Value Value)> Members) : Value
{
    public override object Make(Site site, SceneObject it)
    {
        var made = Activator.CreateInstance(Type)!;
        foreach (var (member, value) in Members)
            member.Set(made, value.Make(site, it));
        return made;
    }
}

/// <summary>A method without parameters, used as an event handler.</summary>
internal sealed record Call(Value On, MethodInfo Method, Type Delegate) : Value
{
    public override object? Make(Site site, SceneObject it) =>
        On.Make(site, it) is { } target ? Method.CreateDelegate(Delegate, target) : null;
}
