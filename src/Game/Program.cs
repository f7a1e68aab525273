using System.Globalization;
using System.Numerics;
using Emberwatch.Engine;

// Numbers in files and texts have a point on every machine.
CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
if (!Assets.Mount())
    return 1;
if (HVT.PictureCommand.Run(args))
    return 0;
// While the window opens:
Renderer.LoadAhead("scene_title");
HVT.LocalServices.Begin();
Scenes.Register("Intro", ShowTitle);
WindowHost.Run("Emberwatch", static () => Scenes.Load("Intro"), File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "icon.png")));
return 0;

static void ShowTitle()
{
    var canvas = new SceneObject("Title").Add<Canvas>();
    Show("Scene.title", Screen.Size / 2);
    Show("Scene.logo", new Vector2(360, 1040));

    void Show(string sprite, Vector2 middle)
    {
        var image = new SceneObject(sprite, canvas.Object).Add<Image>();
        image.Sprite = Assets.FindSprite(sprite);
        image.Rect.SetAnchors(Vector2.Zero, Vector2.Zero);
        image.Rect.Size = image.Sprite?.Size ?? Vector2.Zero;
        image.Rect.AnchoredPosition = middle;
    }
}
