using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>An alternative, shorter name for a component class or member in templates.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Property | AttributeTargets.Field, Inherited = false)]
public sealed class TemplateNameAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>Declares that a component needs another component on the same object. Templates add the other one first.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class RequireComponentAttribute(Type component) : Attribute
{
    public Type Component { get; } = component;
}

/// <summary>
/// Finds component classes by name, in the engine and all assemblies that reference it. If a name is unknown, searches the
/// assemblies that were loaded since the last search. Don't use the AssemblyLoad event instead: its handlers run while other
/// threads wait for the same assembly, which can cause a deadlock.
/// </summary>
internal static class ComponentTypes
{
    private static readonly Lock s_lock = new();
    private static readonly Dictionary<string, Type> s_types = [];
    private static readonly HashSet<Assembly> s_searchedAssemblies = [];

    public static Type? Find(string name)
    {
        lock (s_lock)
        {
            if (s_types.TryGetValue(name, out var type))
                return type;
            foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
                if (s_searchedAssemblies.Add(assembly))
                    AddTypesOf(assembly);
            return s_types.GetValueOrDefault(name);
        }
    }

    public static IEnumerable<Type> GetRequiredComponents(Type type) => from needs in type.GetCustomAttributes<RequireComponentAttribute>(inherit: true) select needs.Component;

    private static void AddTypesOf(Assembly assembly)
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
