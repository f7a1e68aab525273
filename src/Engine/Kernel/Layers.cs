namespace Emberwatch.Engine;

/// <summary>Names of the 32 layers of scene objects. Physics queries and collisions filter by layer. Layer 0 is "Default".</summary>
public static class Layers
{
    private static readonly List<string> s_names = ["Default"];

    /// <summary>Returns the index of a layer. An unknown name is assigned the next free index.</summary>
    public static int GetIndex(string name)
    {
        var index = s_names.IndexOf(name);
        if (index >= 0)
            return index;
        if (s_names.Count == 32)
            throw new InvalidOperationException($"Can't add the layer \"{name}\": all 32 are in use.");
        s_names.Add(name);
        return s_names.Count - 1;
    }

    public static int GetMask(params ReadOnlySpan<string> names)
    {
        var mask = 0;
        foreach (var name in names)
            mask |= 1 << GetIndex(name);
        return mask;
    }
}
