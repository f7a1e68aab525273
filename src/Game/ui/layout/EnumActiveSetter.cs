namespace HVT;

/// <summary>Activates the objects that belong to an enum value and deactivates the objects of all other values.</summary>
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
        EnumMapping? selectedEntry = null;
        foreach (var entry in mapping)
            if (EqualityComparer<T>.Default.Equals(entry.enumValue, enumValue))
                selectedEntry = entry;
            else
                Show(entry, false);
        // activate objects last, because an object can belong to several enum values
        if (selectedEntry is not null)
            Show(selectedEntry, true);
    }

    private static void Show(EnumMapping entry, bool active)
    {
        foreach (var it in entry.gameObjects)
            it.SetActive(active);
    }
}
