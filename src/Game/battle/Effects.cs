using System.Numerics;

namespace HVT;

/// <summary>Creates visual effects from templates. A missing template is logged once and never stops the battle.</summary>
public static class Effects
{
    private static readonly HashSet<string> s_missingPaths = [];

    public static SceneObject? Play(string path, Vector2 position) => Exists(path) ? ResourceManager.Instantiate(path, position) : null;

    /// <summary>Plays an effect that is attached to the owner and moves with it.</summary>
    public static SceneObject? PlayAttached(string path, SceneObject owner) => Exists(path) ? ResourceManager.Instantiate(path, owner) : null;

    private static bool Exists(string path)
    {
        if (ResourceManager.LoadAsset<Template>(path) is not null)
            return true;
        if (s_missingPaths.Add(path))
            Log.Error("Effects", $"There is no template \"{path}\".");
        return false;
    }
}
