namespace HVT;

/// <summary>Shows the objects that belong to a value and hides those of all others.</summary>
public abstract class EnumActiveSetter<T> : Component where T : struct, Enum
{
    public sealed class EnumMapping
    {
        public T enumValue;
        public SceneObject[] gameObjects = [];
    }

    public List<EnumMapping> mapping = [];

    public void SetEnum(T enumValue)
    {
        EnumMapping? chosen = null;
        foreach (var entry in mapping)
            if (EqualityComparer<T>.Default.Equals(entry.enumValue, enumValue))
                chosen = entry;
            else
                Show(entry, false);
        // last, for an object may belong to several values
        if (chosen is not null)
            Show(chosen, true);
    }

    private static void Show(EnumMapping entry, bool active)
    {
        foreach (var it in entry.gameObjects)
            it.SetActive(active);
    }
}
