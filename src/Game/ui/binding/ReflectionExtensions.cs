using System.Reflection;

namespace HVT;

public enum PathResolveOperation
{
    GetValue = 0,
    SetValue = 1,
}

/// <summary>Reflection helpers for binding by name. Currently unused.</summary>
public static class ReflectionExtensions
{
    public static FieldInfo[]? GetBindFields(this Type? type)
    {
        if (type is not null)
            return type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic);
        Log.Error("Binding", "GetBindFields Type Is NULL - Add View Script!!");
        return null;
    }

    public static PropertyInfo? FindProperty(this Type type, string name) => Array.Find(type.GetProperties(), it => it.Name == name);

    public static string GetFriendlyName(this Type? type)
    {
        if (type is null)
            return "None";
        var name = type.Name;
        if (type.IsGenericType && name.IndexOf('`') is var tick and >= 0)
            name = $"{name[..tick]}<{string.Join(',', type.GetGenericArguments().Select(static it => it.Name))}>";
        return type.IsNested ? $"{type.DeclaringType.GetFriendlyName()}.{name}" : name;
    }

    public static PropertyInfo? ResolvePublicPropertyPath(object? instance, string path) =>
        instance?.GetType().GetProperty(path, BindingFlags.Instance | BindingFlags.Public);

    /// <summary>
    /// Returns the getter of each property in a path such as "a.b.c". For the last property, <paramref name="operation"/> can
    /// request the setter instead of the getter.
    /// </summary>
    public static IEnumerable<MethodInfo> ResolvePublicPropertyPath(object? instance, PathResolveOperation operation, string? path)
    {
        if (instance is null || path is null)
            yield break;
        var steps = path.Split('.');
        var type = instance.GetType();
        for (var i = 0; i < steps.Length; i++)
        {
            var property = type.FindProperty(steps[i]) ?? throw new InvalidOperationException($"Failed to resolve property path {path}.");
            if (i < steps.Length - 1 || operation == PathResolveOperation.GetValue)
                yield return property.GetMethod!;
            else if (operation == PathResolveOperation.SetValue)
                yield return property.SetMethod!;
            type = property.PropertyType;
        }
    }

    public static object? InvokeGetOperation(IEnumerable<MethodInfo> accessors, object instance) =>
        accessors.Aggregate((object?)instance, static (value, accessor) => accessor.Invoke(value, null));

    public static void InvokeSetOperation(IEnumerable<MethodInfo> accessors, object instance, object?[] values)
    {
        var accessorList = accessors.ToList();
        accessorList[^1].Invoke(InvokeGetOperation(accessorList.SkipLast(1), instance), values);
    }

    public static void SyncValue(object source, object target, IEnumerable<MethodInfo> getAccessors, IEnumerable<MethodInfo> setAccessors) =>
        InvokeSetOperation(setAccessors, target, [InvokeGetOperation(getAccessors, source)]);

    public static bool HasAnyInterfaces(this Type type, Type interfaceType) =>
        Array.Exists(type.GetInterfaces(), it => it == interfaceType || (it.IsGenericType && it.GetGenericTypeDefinition() == interfaceType));

    public static bool HasAnyInterface(this Type type, Type interfaceType) => type.HasAnyInterfaces(interfaceType);

    public static Type ResolveGenericTypeDefinition(this Type type) => type;

    public static bool InheritsOrImplements(this Type type, Type baseType)
    {
        baseType = baseType.ResolveGenericTypeDefinition();
        for (var current = GetDefinition(type); current is not null && current != typeof(object); current = GetDefinition(current.BaseType))
            if (current == baseType || current.HasAnyInterfaces(baseType))
                return true;
        return false;

        static Type? GetDefinition(Type? it) => it is { IsGenericType: true } ? it.GetGenericTypeDefinition() : it;
    }

    /// <summary>Reads the value at a path of public fields and properties, such as "a.b.c".</summary>
    public static T? ResolveInstanceMember<T>(object? instance, string path)
    {
        if (instance is null)
            return default;
        var current = instance;
        foreach (var step in path.Split('.'))
        {
            var type = current?.GetType() ?? throw CreateMismatchError();
            current = type.GetProperty(step) is { } property ? property.GetValue(current) : (type.GetField(step) ?? throw CreateMismatchError()).GetValue(current);
        }
        return (T?)current;

        InvalidOperationException CreateMismatchError() => new($"Binding path {path} does not match dataSource of type {instance.GetType().Name}");
    }
}
