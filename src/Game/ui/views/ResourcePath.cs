namespace HVT;

/// <summary>The template that a view is built from, and the name it is registered under.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ResourcePath(string path) : Attribute
{
    public string Path { get; } = path;
}

/// <summary>The view lives under the persistent root, not in its scene.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class DontDestroyOnLoad : Attribute;
