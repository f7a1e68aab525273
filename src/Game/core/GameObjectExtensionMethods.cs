using System.Collections;

namespace Bramwick.Core;

public static class GameObjectExtensionMethods
{
    public static T GetOrAddComponent<T>(this SceneObject obj) where T : Component, new() => obj.GetOrAdd<T>();

    /// <summary>"/Root/Panel/Button".</summary>
    public static string GetFullPath(this SceneObject obj) => obj.Parent is null ? "/" + obj.Name : $"{obj.Parent.GetFullPath()}/{obj.Name}";

    /// <summary>Starts nothing, and says nothing, on an object that is switched off.</summary>
    public static void SafeStartCoroutine(this Component behaviour, IEnumerator routine)
    {
        if (behaviour.Alive() && behaviour.Object.Active)
            behaviour.StartRoutine(routine);
    }
}
