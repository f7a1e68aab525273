using System.Collections;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>A value in a compiled template. <see cref="Create"/> evaluates it for each object that is built.</summary>
internal abstract record Value
{
    public abstract object? Create(BuildContext context, SceneObject sceneObject);
}

internal sealed record Constant(object? Content) : Value
{
    public override object? Create(BuildContext context, SceneObject sceneObject) => Content;
}

/// <summary>A localized text. Looked up for each object, because the player can change the language.</summary>
internal sealed record LocalizedText(string Key) : Value
{
    public override object Create(BuildContext context, SceneObject sceneObject) => TemplateValues.Translate(Key);
}

/// <summary>Refers to an object of the template, or to one of its components. Component index -1: the object itself.</summary>
internal sealed record ObjectReference(int ElementIndex, int ComponentIndex) : Value
{
    public override object? Create(BuildContext context, SceneObject sceneObject) =>
        context.FindObject(ElementIndex) is not { } found ? null : ComponentIndex < 0 ? found : found.Components[ComponentIndex];
}

/// <summary>Creates an object whose constructor takes a component, and passes this component to it.</summary>
internal sealed record WrappedComponent(ConstructorInfo Constructor, Value Inner) : Value
{
    public override object Create(BuildContext context, SceneObject sceneObject) => Constructor.Invoke([Inner.Create(context, sceneObject)]);
}

internal sealed record ValueList(Type Type, IReadOnlyList<Value> Items) : Value
{
    public override object Create(BuildContext context, SceneObject sceneObject)
    {
        IList list = Type.IsArray ? Array.CreateInstance(Type.GetElementType()!, Items.Count) : (IList)Activator.CreateInstance(Type)!;
        for (var i = 0; i < Items.Count; i++)
            if (Type.IsArray)
                list[i] = Items[i].Create(context, sceneObject);
            else
                list.Add(Items[i].Create(context, sceneObject));
        return list;
    }

    /// <summary>Returns the item type of a list or array, and null for all other types.</summary>
    public static Type? GetItemType(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;
}

/// <summary>An instance of a plain class, not a component, with values for its members.</summary>
internal sealed record Data(Type Type, List<(Member Member, Value Value)> Members) : Value
{
    public override object Create(BuildContext context, SceneObject sceneObject)
    {
        var instance = Activator.CreateInstance(Type)!;
        foreach (var (member, value) in Members)
            member.Set(instance, value.Create(context, sceneObject));
        return instance;
    }
}

/// <summary>A method without parameters, used as an event handler.</summary>
internal sealed record MethodReference(Value Target, MethodInfo Method, Type DelegateType) : Value
{
    public override object? Create(BuildContext context, SceneObject sceneObject) =>
        Target.Create(context, sceneObject) is { } target ? Method.CreateDelegate(DelegateType, target) : null;
}
