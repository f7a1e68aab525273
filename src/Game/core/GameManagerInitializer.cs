namespace HVT;

/// <summary>Starts the game from a scene that was opened by itself. The first scene of the game does this on its own. Nobody uses it yet.</summary>
public sealed class GameManagerInitializer : Component
{
    protected override void OnCreate()
    {
        GameManager.Instance.Initialize().Forget();
        Object.Destroy();
    }
}
