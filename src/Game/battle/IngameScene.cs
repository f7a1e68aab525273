namespace HVT;

/// <summary>The scene "Ingame": a camera, a place for the hero, and the manager that does the rest.</summary>
public static class IngameScene
{
    public const string Name = "Ingame";

    public static void Register()
    {
        Layer.SetContacts();
        Scenes.Register(Name, Build);
    }

    private static void Build()
    {
        var camera = new SceneObject("Camera").Add<MoveCamera>(); // first: the ground is laid where it looks
        var manager = new SceneObject(nameof(IngameManager)).Add<IngameManager>();
        manager.Cam = camera;
        manager.PlayerParent = new SceneObject("Party");
    }
}
