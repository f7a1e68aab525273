/*
 * Replays the intro from the title, skips it and starts the game, using simulated taps and keys.
 * The test registers both scenes itself, then checks after each key which scene is current and
 * whether the intro is on screen.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Shell;

public sealed class TitleTests : PlayerTestBase
{
    [Fact]
    public void The_intro_can_be_replayed_and_skipped_before_Return_starts_the_game()
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => Template.Create("UI/Intro/Intro"));
        // An empty scene suffices, as only the change of Scenes.Current is checked.
        Scenes.Register(nameof(ESceneName.Outgame), static () => { });
        GameManager.DestroyInstance();
        GameManager.Instance.IsFirstLogin.Value = false; // on the first login, a tap would also call the platform
        Scenes.Load(IntroSceneManager.SceneName);
        var title = Scenes.Find<IntroSceneManager>()!;
        Assert.True(HeadlessHost.RunUntil(() => title.canvas_title.btnReplayIntro.Object.Active));
        HeadlessHost.RunFor(0.5f);
        TestInput.Tap(title.canvas_title.btnReplayIntro, 0.5f);
        // While the intro plays, Return must neither start the game nor end the intro.
        TestInput.PressKey(Key.Return, 0.5f);
        Assert.Equal((IntroSceneManager.SceneName, true), (Scenes.Current, IsIntroPlaying()));
        TestInput.PressKey(Key.Escape, 0.5f);
        Assert.Equal((IntroSceneManager.SceneName, false), (Scenes.Current, IsIntroPlaying()));
        TestInput.PressKey(Key.Return, 0.5f);
        Assert.Equal(nameof(ESceneName.Outgame), Scenes.Current);
    }

    /// <summary>
    /// The intro counts as playing while the safe area has a direct child of this name.
    /// </summary>
    private static bool IsIntroPlaying() => UiManager.SceneRoot.safeArea.Children.Any(static it => it.Name == "Opening");
}
