/*
 * Checks that a return to the title, followed by a new login, keeps the player's progress, whether
 * a login was interrupted, a login was refused or a scene failed to start. The constructor
 * discards the game manager and registers an intro scene that counts its visits and begins a
 * login. Tests trigger that scene by Restart or by an error's button, then let WaitForTitle run
 * the host until the login is done.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Shell;

/// <summary>Returns to the title and restarts the game from there.</summary>
public sealed class WayBackTests : Home
{
    /// <summary>
    /// Two tests expect 2: one visit from their own Restart and one from the button of the error.
    /// </summary>
    private int _titles;

    public WayBackTests()
    {
        GameManager.DestroyInstance();
        LocalizationManager.SetLanguage("en");
        Scenes.Register(IntroSceneManager.SceneName, () =>
        {
            _titles++;
            GameManager.Instance.Initialize().Forget();
        });
    }

    private static List<Popup_Common> Windows => UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>();

    private static void WaitForTitle() => Assert.True(HeadlessHost.RunUntil(static () => GameManager.Instance.IsInitialized, atMost: 20));

    [Fact]
    public void At_any_frame_of_a_login_the_player_can_go_back_to_the_title_and_loses_nothing()
    {
        Give(Gold, 5000);
        Give(Gem, 70);
        Finish(Save.SaveChanges(false));
        // Taken after the save, this is what each later login has to bring back.
        var purse = Player.Currency.GetAllCurrency();
        // Slower answers spread the login over more frames, which gives the loop more points at
        // which to interrupt it.
        Server.Delay = 2;
        var frames = 0;
        // Pass n interrupts the login after n frames, until one is complete by then. The counter
        // also rises after the last pass: if 20 frames are enough, it ends at 21.
        for (var whole = false; !whole; frames++)
        {
            GameManager.Instance.Restart();
            HeadlessHost.Frames(frames);
            whole = GameManager.Instance.IsInitialized;
            GameManager.Instance.Restart();
            WaitForTitle();
            Assert.Equal(purse, Player.Currency.GetAllCurrency());
        }
        // The lower bound makes sure that the loop really interrupted a login at many points.
        Assert.InRange(frames, 15, 200);
        Assert.Empty(Windows);
        Assert.True(Logged.Count == 0, string.Join("\n", Logged));
    }

    /// <summary>
    /// Each step of the login fails in turn. The player must see a single error, whose button restarts the login.
    /// </summary>
    [Theory]
    [InlineData("Load")]
    [InlineData("LoadMoney")]
    [InlineData("ListGifts")]
    public void A_login_that_fails_says_so_once_and_the_next_one_finds_everything(string lost)
    {
        Give(Gold, 5000);
        Finish(Save.SaveChanges(false));
        var purse = Player.Currency.GetAllCurrency();
        // Compares prefixes, so "Load" refuses "LoadMoney" as well. Even with several refused
        // calls there may be just one window.
        Server.Fate = call => call.StartsWith(lost, StringComparison.Ordinal) ? Outcome.Refused : Outcome.Answered;
        GameManager.Instance.Restart();
        HeadlessHost.Run(1);
        Assert.Equal(LocalizationManager.GetLocalizedString("error_save"), Assert.Single(Windows).textMessage.Value);
        Server.Fate = static _ => Outcome.Answered;
        Windows[0].buttonOk.button!.Press();
        HeadlessHost.Frames(2);
        WaitForTitle();
        Assert.Equal((2, 0), (_titles, Windows.Count));
        Assert.Equal(purse, Player.Currency.GetAllCurrency());
    }

    [Fact]
    public void A_scene_that_can_not_start_says_so_and_leads_to_the_title()
    {
        GameManager.Instance.Restart();
        WaitForTitle();
        Scenes.Register(nameof(ESceneName.Ingame), static () => throw new InvalidOperationException("no map"));
        GameManager.Instance.ChangeScene(ESceneName.Ingame).Forget();
        HeadlessHost.Run(1);
        Assert.Equal(LocalizationManager.GetLocalizedString("error_scene"), Assert.Single(Windows).textMessage.Value);
        Windows[0].buttonOk.button!.Press();
        // IsInitialized is still true from the first login. These frames let the button's restart
        // begin before WaitForTitle looks at it.
        HeadlessHost.Frames(2);
        WaitForTitle();
        Assert.Equal((2, 0), (_titles, Windows.Count));
    }
}
