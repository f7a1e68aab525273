using System.Numerics;

namespace HVT;

/// <summary>
/// <c>touch</c>: a window with a button at its top, in its middle and at its bottom. It says which one was pressed, so
/// that a script with a mouse can see whether clicks land where they should.
/// </summary>
internal static class TouchCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["touch"])
            return false;
        WindowHost.Run("Emberwatch", static () =>
        {
            var screen = new SceneObject("screen").Add<Canvas>().Object;
            foreach (var (name, edge) in new[] { ("top", Edge.Top), ("middle", Edge.None), ("bottom", Edge.Bottom) })
            {
                var button = new SceneObject(name, screen);
                button.Add<Image>().Color = Color.Green;
                var rect = button.GetOrAdd<UiRect>();
                (rect.Dock, rect.Size) = (edge, new Vector2(80, 40));
                button.Add<Button>().Click = () => Console.WriteLine(name);
            }
            Console.WriteLine("ready");
        });
        return true;
    }
}
