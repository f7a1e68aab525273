namespace HVT;

/// <summary>The battle scene: a camera, a parent object for the party, and the <see cref="IngameManager"/>.</summary>
public static class IngameScene
{
    public const string Name = "Ingame";

    public static void Register()
    {
        Layer.SetUpCollisions();
        Scenes.Register(Name, Build);
    }

    private static void Build()
    {
        var camera = new SceneObject("Camera").Add<MoveCamera>(); // created first, so that the camera moves before the ground tiles are updated
        var manager = new SceneObject(nameof(IngameManager)).Add<IngameManager>();
        manager.Cam = camera;
        manager.PlayerParent = new SceneObject("Party");
    }
}
