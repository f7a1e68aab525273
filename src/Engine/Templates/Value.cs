using System.Collections;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>How a value comes to be when an object is built.</summary>
internal abstract record Value
{
    public abstract object? Make(Site site, SceneObject it);
}

internal sealed record Constant(object? What) : Value
{
    public override object? Make(Site site, SceneObject it) => What;
}

/// <summary>Looked up at each building: the player may have changed the language.</summary>
internal sealed record Words(string Key) : Value
{
    public override object Make(Site site, SceneObject it) => TemplateValues.Translate(Key);
}

/// <summary>Another object of the template, or a component on it.</summary>
internal sealed record Reference(int Element, int Component) : Value
{
    public override object? Make(Site site, SceneObject it) =>
        site.Find(Element) is not { } found ? null : Component < 0 ? found : found.Components[Component];
}

/// <summary>A plain object around a component, made by its constructor.</summary>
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

    /// <summary>What a list or array holds; null for everything else.</summary>
    public static Type? ItemOf(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;
}

/// <summary>A plain object with its members, new for each building.</summary>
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

/// <summary>A method without parameters, to be called when something happens.</summary>
internal sealed record Call(Value On, MethodInfo Method, Type Delegate) : Value
{
    public override object? Make(Site site, SceneObject it) =>
        On.Make(site, it) is { } target ? Method.CreateDelegate(Delegate, target) : null;
}
