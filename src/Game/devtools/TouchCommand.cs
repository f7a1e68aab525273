using System.Numerics;

namespace HVT;

/// <summary><c>touch</c>: opens a window with three buttons, and prints which one is clicked. Used to test mouse input.</summary>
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
