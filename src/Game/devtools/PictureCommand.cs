using System.Numerics;

namespace HVT;

/// <summary>
/// Saves images of templates without starting the game. Screens show the data of a <see cref="SamplePlayer"/>:
/// <code>
/// picture UI/Popup/Popup_common popup.png             one template
/// picture UI/Popup/ folder                            all templates below a folder, one file each
/// picture Dev/Widgets widgets.png ko tap=60,600       in Korean, after a tap at this position; hold=x,y keeps the pointer pressed
/// </code>
/// Positions are in pixels from the lower left corner.
/// </summary>
internal static class PictureCommand
{
    private static readonly string[] s_battleTemplates = ["UI/Ingame/", "UI/Outgame/Canvas_Challenge/Canvas_BossRaidSelectSkill"]; // templates that need a running battle

    /// <summary>Returns false if the arguments are for another command.</summary>
    public static bool Run(string[] args)
    {
        if (args is not ["picture", var template, var target, .. var more])
            return false;
        SystemLibraries.RequireFontconfig();
        using var folder = new TemporaryPlayerFolder(); // the template's components must not overwrite the player's real save
        LocalizationManager.SetLanguage(more.FirstOrDefault(static it => !it.Contains('='), "en"));
        HeadlessHost.Reset();
        SamplePlayer.LogIn();
        if (template.EndsWith('/'))
            foreach (var path in Assets.GetTemplatePaths(template.TrimEnd('/')))
                SaveImage(path, Path.Combine(target, path[template.Length..].Replace('/', '.') + ".png"), more);
        else
            SaveImage(template, target, more);
        return true;
    }

    private static void SaveImage(string template, string file, string[] touches)
    {
        HeadlessHost.Reset();
        var screen = new SceneObject("Screen").Add<Canvas>().Object;
        var instance = Template.Create(template, screen);
        if (instance.Get<UiRect>() is { Dock: Edge.None, Fill: Edge.None } rect)
            rect.Fill = Edge.All;
        if (instance.Get<UiView>() is { } view && !Array.Exists(s_battleTemplates, template.StartsWith))
            view.Show();
        HeadlessHost.RunFor(1);
        foreach (var touch in touches)
            if (touch.Split('=', ',') is [var kind and ("tap" or "hold"), var x, var y])
            {
                var position = new Vector2(float.Parse(x), float.Parse(y));
                Input.FeedPointer(position, true);
                HeadlessHost.RunFrames(2);
                Input.FeedPointer(position, kind == "hold");
                HeadlessHost.RunFor(kind == "hold" ? 0.1f : 1);
            }
        Screenshot.Take().Save(file);
    }
}
