namespace HVT;

/// <summary>The path of a view's template. The view is also registered under this path.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ResourcePath(string path) : Attribute
{
    public string Path { get; } = path;
}

/// <summary>The view survives scene changes, because it is created under the persistent root.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class DontDestroyOnLoad : Attribute;
