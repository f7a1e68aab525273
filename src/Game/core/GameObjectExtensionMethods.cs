using System.Collections;

namespace Bramwick.Core;

public static class GameObjectExtensionMethods
{
    public static T GetOrAddComponent<T>(this SceneObject obj) where T : Component, new() => obj.GetOrAdd<T>();

    /// <summary>Path of the object in the scene, such as "/Root/Panel/Button".</summary>
    public static string GetFullPath(this SceneObject obj) => obj.Parent is null ? "/" + obj.Name : $"{obj.Parent.GetFullPath()}/{obj.Name}";

    /// <summary>Starts a coroutine, or does nothing if the object is inactive or destroyed.</summary>
    public static void SafeStartCoroutine(this Component behaviour, IEnumerator routine)
    {
        if (behaviour.IsAlive() && behaviour.Object.Active)
            behaviour.StartCoroutine(routine);
    }
}
