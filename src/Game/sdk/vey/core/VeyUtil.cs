namespace Vey.Engine;

public static class VeyUtil
{
    public static string AppVer => DeviceProfile.Current.AppVersion;

    public static string Platform => DeviceProfile.Current.Platform;

    public static bool IsEditor => false;
}

/// <summary>Registry for methods of optional modules, which a build may not include.</summary>
public static class VeyReflectionUtil
{
    private static readonly Dictionary<(string Assembly, string Class, string Method), Delegate> s_methods = [];

    internal static void Register(string assemblyName, string className, string methodName, Delegate operation) =>
        s_methods[(assemblyName, className, methodName)] = operation;

    /// <summary>
    /// Finds a registered method; null if the build doesn't include it. Despite its name, doesn't call the method.
    /// </summary>
    public static Delegate? CallStatic(string assemblyName, string className, string methodName)
    {
        if (s_methods.TryGetValue((assemblyName, className, methodName), out var operation))
            return operation;
        var missing = !s_methods.Keys.Any(key => key.Assembly == assemblyName) ? assemblyName
            : !s_methods.Keys.Any(key => key.Assembly == assemblyName && key.Class == className) ? className
            : $"{assemblyName}.{className}.{methodName}";
        VeyLogger.Debug($"[Reflection] {missing} not found");
        return null;
    }
}
