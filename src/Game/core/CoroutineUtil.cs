using System.Collections;

namespace Bramwick.Core;

/// <summary>Runs coroutines for code that isn't a component. The coroutines stop when the scene ends.</summary>
public sealed class CoroutineUtil : Component
{
    private static CoroutineUtil? s_instance;

    public static Coroutine StartCoroutineFromUtil(IEnumerator routine)
    {
        if (!s_instance.IsAlive())
            s_instance = new SceneObject("Coroutine Util").Add<CoroutineUtil>();
        return s_instance.StartCoroutine(routine);
    }
}
