using System.Diagnostics;
using System.Globalization;

namespace HVT;

/// <summary>Covers the screen before a scene goes and uncovers the next one.</summary>
public static class SceneFadeController
{
    private static readonly string[] FadeInPaths = ["UI/Common/FadeIn_00", "UI/Ingame/IngameStartBG"];
    private static readonly string[] FadeOutPaths = ["UI/Common/FadeOut_00"];

    private static SceneObject? _current;
    private static long s_covered;

    public static Task FadeOut(int index)
    {
        s_covered = Stopwatch.GetTimestamp();
        return InstantiateFadeObject(Template.Find(FadeOutPaths[Math.Min(index, FadeOutPaths.Length - 1)])!);
    }

    /// <summary>The log tells how long the player has waited. A title or lobby that begins anew has no cover to lift.</summary>
    public static Task FadeIn(int index)
    {
        if (_current.Alive())
            Log.Info("Scene", string.Create(CultureInfo.InvariantCulture, $"{Scenes.Current} stands after {Stopwatch.GetElapsedTime(s_covered).TotalSeconds:0.00} s."));
        return InstantiateFadeObject(Template.Find(FadeInPaths[Math.Min(index, FadeInPaths.Length - 1)])!);
    }

    /// <summary>Ends with the cover's animation. The cover stays until the next one takes its place.</summary>
    public static async Task InstantiateFadeObject(Template template)
    {
        if (_current.Alive())
            _current.Destroy();
        var cover = _current = template.Create(UiManager.StaticRoot.popup);
        if (cover.Get<Animator>() is { } animator)
            await Async.Delay(animator.State().Length > 0 ? 1 : 0); // a second for the clip that it plays
        else if (cover.Get<Sequence>() is { IsPlaying: true } sequence)
            // counted in pictures, not by the world's clock: a finished battle stands still
            while (sequence.Alive() && sequence.IsPlaying && sequence.Elapsed < 1)
                await Async.NextFrame();
        else
            await Async.Delay(0.2f);
    }
}
