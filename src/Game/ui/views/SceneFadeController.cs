using System.Diagnostics;

namespace HVT;

/// <summary>Fades out the screen before a scene change, and fades in the new scene.</summary>
public static class SceneFadeController
{
    private static readonly string[] FadeInPaths = ["UI/Common/FadeIn_00", "UI/Ingame/IngameStartBG"];
    private static readonly string[] FadeOutPaths = ["UI/Common/FadeOut_00"];

    private static SceneObject? _current;
    private static long s_fadeOutTimestamp;

    public static Task FadeOut(int index)
    {
        s_fadeOutTimestamp = Stopwatch.GetTimestamp();
        return InstantiateFadeObject(Template.Find(FadeOutPaths[Math.Min(index, FadeOutPaths.Length - 1)])!);
    }

    /// <summary>Fades in the new scene. After a fade-out, logs how long the scene change took.</summary>
    public static Task FadeIn(int index)
    {
        if (_current.IsAlive())
            Log.Info("Scene", $"{Scenes.Current} is ready after {Stopwatch.GetElapsedTime(s_fadeOutTimestamp).TotalSeconds:0.00} s.");
        return InstantiateFadeObject(Template.Find(FadeInPaths[Math.Min(index, FadeInPaths.Length - 1)])!);
    }

    /// <summary>
    /// Creates an object that covers the screen, and completes when its fade animation ends. The object remains until the next
    /// fade.
    /// </summary>
    public static async Task InstantiateFadeObject(Template template)
    {
        if (_current.IsAlive())
            _current.Destroy();
        var fadeObject = _current = template.Create(UiManager.StaticRoot.popup);
        if (fadeObject.Get<Animator>() is { } animator)
            await Async.Delay(animator.GetState().Length > 0 ? 1 : 0); // wait for the animation, if any: all fades take one second
        else if (fadeObject.Get<Sequence>() is { IsPlaying: true } sequence)
            // wait in frames, because game time is stopped after a battle
            while (sequence.IsAlive() && sequence.IsPlaying && sequence.Elapsed < 1)
                await Async.NextFrame();
        else
            await Async.Delay(0.2f);
    }
}
