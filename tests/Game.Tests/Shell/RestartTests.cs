/*
 * Checks that a login that is interrupted or fails can be started over without losing saved
 * currency. The constructor registers an intro scene that counts its starts and begins a login,
 * and the tests enter it through Restart. They then step frames and compare the currencies, the
 * open popups and the log.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Shell;

/// <summary>Returns to the title and restarts the game from there.</summary>
public sealed class RestartTests : PlayerTestBase
{
    private int _titleCount;

    public RestartTests()
    {
        GameManager.DestroyInstance();
        LocalizationManager.SetLanguage("en");
        Scenes.Register(IntroSceneManager.SceneName, () =>
        {
            _titleCount++;
            GameManager.Instance.Initialize().Forget();
        });
    }

    private static List<Popup_Common> Popups => UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>();

    private static void WaitForTitle() => Assert.True(HeadlessHost.RunUntil(static () => GameManager.Instance.IsInitialized, timeout: 20));

    [Fact]
    public void Returning_to_the_title_at_any_frame_of_a_login_loses_nothing()
    {
        AddCurrency(Gold, 5000);
        AddCurrency(Gem, 70);
        Finish(Save.SaveChanges(false));
        var currencies = Player.Currency.GetAllCurrency();
        // Spreads the login over more frames, which gives the loop below more points to interrupt.
        Server.LatencyFrames = 2;
        var frames = 0;
        // Round n runs n frames before it interrupts the login, from 0 upwards, until a login
        // completes in time. If one needs 20 frames, the rounds run from 0 to 20 and frames ends
        // at 21.
        for (var isLoggedIn = false; !isLoggedIn; frames++)
        {
            GameManager.Instance.Restart();
            HeadlessHost.RunFrames(frames);
            isLoggedIn = GameManager.Instance.IsInitialized;
            GameManager.Instance.Restart();
            WaitForTitle();
            Assert.Equal(currencies, Player.Currency.GetAllCurrency());
        }
        // Fewer than 15 rounds would mean that the login was hardly interrupted at all.
        Assert.InRange(frames, 15, 200);
        Assert.Empty(Popups);
        Assert.True(LogLines.Count == 0, string.Join("\n", LogLines));
    }

    /// <summary>
    /// Each step of the login fails in turn. The player must see a single error, whose button restarts the login.
    /// </summary>
    [Theory]
    [InlineData("Load")]
    [InlineData("LoadMoney")]
    [InlineData("ListGifts")]
    public void A_failed_login_shows_one_error_and_the_next_login_restores_everything(string failingCall)
    {
        AddCurrency(Gold, 5000);
        Finish(Save.SaveChanges(false));
        var currencies = Player.Currency.GetAllCurrency();
        // Matches by prefix, so "Load" also makes a LoadMoney call fail.
        Server.ChooseOutcome = call => call.StartsWith(failingCall, StringComparison.Ordinal) ? CallOutcome.RequestLost : CallOutcome.Success;
        GameManager.Instance.Restart();
        HeadlessHost.RunFor(1);
        Assert.Equal(LocalizationManager.GetLocalizedString("error_save"), Assert.Single(Popups).textMessage.Value);
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Popups[0].buttonOk.button!.Press();
        HeadlessHost.RunFrames(2);
        WaitForTitle();
        // One start comes from Restart and one from the button.
        Assert.Equal((2, 0), (_titleCount, Popups.Count));
        Assert.Equal(currencies, Player.Currency.GetAllCurrency());
    }

    [Fact]
    public void A_scene_that_fails_to_start_shows_an_error_and_leads_to_the_title()
    {
        GameManager.Instance.Restart();
        WaitForTitle();
        Scenes.Register(nameof(ESceneName.Ingame), static () => throw new InvalidOperationException("no map"));
        // Not awaited, since the failure has to reach the player as a popup.
        GameManager.Instance.ChangeScene(ESceneName.Ingame).Forget();
        HeadlessHost.RunFor(1);
        Assert.Equal(LocalizationManager.GetLocalizedString("error_scene"), Assert.Single(Popups).textMessage.Value);
        Popups[0].buttonOk.button!.Press();
        HeadlessHost.RunFrames(2);
        WaitForTitle();
        Assert.Equal((2, 0), (_titleCount, Popups.Count));
    }
}
