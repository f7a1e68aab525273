namespace HVT;

// Attributes and types for a binding editor. The game doesn't have one.

[AttributeUsage(AttributeTargets.Field)]
public sealed class BindingPathAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class ComponentPropertyPathAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class BindableComponentAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class BindableGameObjectAttribute : Attribute;

/// <summary>Restricts the types that can be selected for a field to concrete subtypes of <see cref="FilterType"/>.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class TypeFilterAttribute(Type filterTypeIn) : Attribute
{
    public Type FilterType { get; } = filterTypeIn;

    public Predicate<Type> FilterFunc => type => type is { IsAbstract: false, IsGenericType: false, IsInterface: false } && type.InheritsOrImplements(FilterType);
}

public sealed class PropertyBindingBuilder : Component
{
    [BindingPath] public string? sourcePath;
    public SceneObject? targetGameObject;

    public Type? viewDataType { get; set; }

    /// <summary>
    /// The type of the values in the view's field that <see cref="sourcePath"/> names; null if there is no such field.
    /// </summary>
    public Type? GetSourcePropertyType(Type viewType) => sourcePath is null ? null
        : Array.Find(viewType.GetBindFields() ?? [], it => it.Name == sourcePath)?.FieldType.GetGenericArguments().FirstOrDefault();
}

/// <summary>A type that is stored by its name. Only finds types in assemblies that are already loaded.</summary>
public sealed class SerializableType
{
    public string assemblyQualifiedName = "";

    public Type? Type { get => Find(assemblyQualifiedName); set => assemblyQualifiedName = value?.AssemblyQualifiedName ?? ""; }

    internal static Type? Find(string? name) => string.IsNullOrEmpty(name) ? null : Type.GetType(
        name,
        static assembly => Array.Find(AppDomain.CurrentDomain.GetAssemblies(), it => it.GetName().Name == assembly.Name),
        static (assembly, type, ignoreCase) => assembly?.GetType(type, throwOnError: false, ignoreCase));
}

public sealed class SerializableTypes
{
    public string[] assemblyQualifiedName = [];

    public Type? this[int i] { get => SerializableType.Find(assemblyQualifiedName[i]); set => assemblyQualifiedName[i] = value?.AssemblyQualifiedName ?? ""; }

    public IEnumerable<Type?> Types => assemblyQualifiedName.Select(SerializableType.Find);
}
