using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Shell;

public sealed class TitleTests : Home
{
    [Fact]
    public void The_book_tells_the_story_one_key_ends_it_and_another_begins_the_game()
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => Template.Create("UI/Intro/Intro"));
        Scenes.Register(nameof(ESceneName.Outgame), static () => { });
        GameManager.DestroyInstance();
        GameManager.Instance.IsFirstLogin.Value = false; // on the first login, a tap would also call the platform
        Scenes.Load(IntroSceneManager.SceneName);
        var title = Scenes.Find<IntroSceneManager>()!;
        Assert.True(HeadlessHost.RunUntil(() => title.canvas_title.btnReplayIntro.Object.Active));
        HeadlessHost.Run(0.5f);
        Finger.Tap(title.canvas_title.btnReplayIntro, 0.5f);
        Finger.Press(Key.Return, 0.5f);
        Assert.Equal((IntroSceneManager.SceneName, true), (Scenes.Current, StoryIsTold()));
        Finger.Press(Key.Escape, 0.5f);
        Assert.Equal((IntroSceneManager.SceneName, false), (Scenes.Current, StoryIsTold()));
        Finger.Press(Key.Return, 0.5f);
        Assert.Equal(nameof(ESceneName.Outgame), Scenes.Current);
    }

    private static bool StoryIsTold() => UiManager.SceneRoot.safeArea.Children.Any(static it => it.Name == "Opening");
}
