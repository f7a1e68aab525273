namespace Bramwick.Core;

/// <summary>One instance for the whole process, made when first asked for.</summary>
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

    /// <summary>Forgets the instance; who holds it keeps a working object, and the next <see cref="Instance"/> is a new one.</summary>
    public static void DestroyInstance() => _instance = null;
}
