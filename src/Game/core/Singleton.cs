namespace Bramwick.Core;

/// <summary>Base class of singletons that are created on first use.</summary>
public class Singleton<T> where T : class, new()
{
    private static T? _instance;

    public static T Instance
    {
        get
        {
            if (_instance is null)
                CreateInstance();
            return _instance!;
        }
    }

    public static void CreateInstance() => _instance = new T();

    /// <summary>Drops the instance. The next access to <see cref="Instance"/> creates a new one.</summary>
    public static void DestroyInstance() => _instance = null;
}
