namespace HVT;

/// <summary>Initializes the game in a scene that is started directly, without the title scene. Currently unused.</summary>
public sealed class GameManagerInitializer : Component
{
    protected override void OnCreate()
    {
        GameManager.Instance.Initialize().Forget();
        Object.Destroy();
    }
}
