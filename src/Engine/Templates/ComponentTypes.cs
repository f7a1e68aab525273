using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>A second, shorter name by which templates may call a component class or one of its members.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Property | AttributeTargets.Field, Inherited = false)]
public sealed class TemplateNameAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>Objects with this component have that one too; templates put it there first.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class NeedsAttribute(Type component) : Attribute
{
    public Type Component { get; } = component;
}

/// <summary>
/// Component classes by simple name, from the engine and every assembly that builds on it. New assemblies are looked for
/// when a name is missing. Listening to their loading instead can stop the game for good: whoever is kept waiting in the
/// middle of a load keeps all others waiting who need that assembly.
/// </summary>
internal static class ComponentTypes
{
    private static readonly Lock s_lock = new();
    private static readonly Dictionary<string, Type> s_types = [];
    private static readonly HashSet<Assembly> s_known = [];

    public static Type? Find(string name)
    {
        lock (s_lock)
        {
            if (s_types.TryGetValue(name, out var type))
                return type;
            foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
                if (s_known.Add(assembly))
                    Learn(assembly);
            return s_types.GetValueOrDefault(name);
        }
    }

    public static IEnumerable<Type> NeededBy(Type type) => from needs in type.GetCustomAttributes<NeedsAttribute>(inherit: true) select needs.Component;

    private static void Learn(Assembly assembly)
    {
        var engine = typeof(Component).Assembly;
        if (assembly != engine && !Array.Exists(assembly.GetReferencedAssemblies(), it => it.Name == engine.GetName().Name))
            return;
        foreach (var type in assembly.GetTypes())
        {
            if (!type.IsSubclassOf(typeof(Component)) || type.IsAbstract || type.ContainsGenericParameters || type.GetConstructor(Type.EmptyTypes) is null)
                continue;
            s_types.TryAdd(type.Name, type);
            if (type.GetCustomAttribute<TemplateNameAttribute>() is { } other)
                s_types.TryAdd(other.Name, type);
        }
    }
}
