/*
 * Plays guest login, linking, logout and account deletion end to end: tests press popup buttons
 * and run headless frames until GameManager is initialized again. The constructor makes the test
 * instance the device's dialogs, sets a PlayerServer and loads the intro scene, so a test starts
 * with a logged-in player at the title. _picks and _refusesDeletion are read at the moment of a
 * call, which lets a test change the outcome between two steps. StopHalfWay prepares the
 * unfinished deletion that later starts have to deal with.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server.Calls;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;

namespace Emberwatch.Game.Tests.Shell;

/// <summary>
/// The account functions of the settings screen, with the real services. The player always picks the same Google account.
/// </summary>
public sealed class AccountRoadTests : DeviceScreens, IDisposable
{
    private readonly PlayerFolder _folder = new();
    /// <summary>
    /// Read before the constructor body replaces Current, so Dispose can put the earlier dialogs
    /// back.
    /// </summary>
    private readonly DeviceScreens _before = Current;
    private bool _picks = true;
    private bool _refusesDeletion;

    public AccountRoadTests()
    {
        Current = this;
        Project.Load();
        ServerManager.Server = new PlayerServer();
        // Refuses only the game server's delete call, and only while the flag is set; null lets a
        // call through. The platform's own leave call is disturbed separately, so a test can fail
        // either half of a deletion.
        LocalServices.Adjust = options => options with
        {
            Refuse = method => _refusesDeletion && method == "/api.Auth/Delete" ? new Refusal(ErrorCode.InternalServerError, Refusal.Title, "Not now.") : null,
        };
        Machine.OpenGame();
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        Scenes.Load(IntroSceneManager.SceneName);
        WaitForTitle();
    }

    private static Popup_Common? Notice => Scenes.Find<Popup_Common>();

    private static GameManager Manager => GameManager.Instance;

    /// <summary>
    /// Taken before a deletion, the pair lets IsKnown ask about a player who is no longer the
    /// current one.
    /// </summary>
    private static (string Id, string Password) Guest => (Player.UID, TransferPassword.Current);

    private static Canvas_SocialPopup Popup => UiManager.Get<Canvas_SocialPopup>();

    /// <summary>
    /// Null stands for a player who cancels. Taking the first account each time makes a second Link
    /// meet the player tied by the first.
    /// </summary>
    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Task.FromResult(_picks ? accounts[0] : null);

    [Fact]
    public void A_guest_is_tied_to_an_account_logs_out_and_comes_back_from_another_guest()
    {
        var (old, gold) = Earn();
        Link();
        Assert.Equal("successLogin", Popup.usm.CurrentStateName);
        Press(Popup.btn_ok);
        Assert.Equal((old, gold, ELoginType.Google), (Player.UID, Player.Currency.Get(CurrencyKey.Gold), Manager.LoginType.Value));

        Manager.Lessons.Value = 3;
        HeadlessHost.Finish(Manager.Logout());
        Press(Popup.btn_ok);
        var guest = Player.UID;
        Assert.NotEqual(old, guest);
        Assert.Equal((true, 0), (Manager.IsFirstLogin.Value, Manager.Lessons.Value));

        // The Google account already has a player: the guest first keeps his own one, then he switches.
        Link();
        Assert.Equal("continueLogin", Popup.usm.CurrentStateName);
        Popup.btn_no.button!.Press();
        Wait(() => Player.UID == guest && Manager.LoginType.Value == ELoginType.Guest);
        // The saved 7 gold show that the guest can still write after declining. They must not turn
        // up in the linked player's balance at the end.
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 7));
        Assert.True(HeadlessHost.Finish(Player.DbContext.SaveChanges(false)) > 0);
        Manager.Restart();
        WaitForTitle();
        Assert.Equal(guest, Player.UID);

        Link();
        Press(Popup.btn_continue);
        Assert.Equal((old, gold, ELoginType.Google), (Player.UID, Player.Currency.Get(CurrencyKey.Gold), Manager.LoginType.Value));
    }

    [Fact]
    public void Whoever_picks_no_account_stays_who_he_is()
    {
        var id = Player.UID;
        _picks = false;
        Link();
        Assert.Null(Scenes.Find<Popup_Common>()); // canceling is no error
        Manager.Restart();
        WaitForTitle();
        Assert.Equal((id, ELoginType.Guest), (Player.UID, Manager.LoginType.Value));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_account_is_deleted_whole_or_not_at_all(bool platformAnswers)
    {
        var (old, gold) = Earn();
        if (!platformAnswers)
            LocalServices.Disturb("/api/members/leave/member", "break");
        // Not finished here, as the deletion goes on only after the button in its window is
        // pressed.
        var deletion = Manager.DeleteAccount();
        Assert.Contains(old, Popup.text_delete_center.Value);
        Popup.btn_idDelete.button!.Press();
        HeadlessHost.Finish(deletion);
        LocalServices.Disturb("/api/members/leave/member", "ok");
        if (platformAnswers)
            Press(Scenes.Find<Popup_Common>()!.buttonOk);
        else
        {
            Manager.Restart();
            WaitForTitle();
        }
        // The parameter is the expected result: with true, id and gold must both differ from
        // before, with false both must be the same.
        Assert.Equal(platformAnswers, Player.UID != old);
        Assert.Equal(platformAnswers, Player.Currency.Get(CurrencyKey.Gold) != gold);
    }

    /// <summary>
    /// The account is deleted on the platform, but not on the game server. The player himself has no way to repeat that call.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_deletion_that_stopped_half_way_is_finished_by_a_later_start(int refusals)
    {
        Link();
        Press(Popup.btn_ok);
        var old = Player.UID;
        // With 1, only the deletion itself is refused and the restart inside StopHalfWay finishes
        // it. With 2, that start is refused as well, stays silent, and the next restart finishes
        // the deletion.
        StopHalfWay(nextIsRefused: refusals > 1);
        var next = Player.UID;
        Assert.NotEqual(old, next);
        if (refusals > 1)
        {
            Assert.Null(Notice);
            _refusesDeletion = false;
            Manager.Restart();
            WaitForTitle();
        }
        Assert.Equal(LocalizationManager.GetLocalizedString("outgame_setting_social_account_delete_success"), Notice!.textMessage.Value);
        Assert.False(Preferences.Has("LeavingAccount"));

        Link(); // the Google account has no player anymore
        Press(Popup.btn_ok);
        Assert.Equal(next, Player.UID);
    }

    /// <summary>The window's button leads to the title. If the window opened there, it could never be closed.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_is_at_the_title_before_his_account_is_left_meets_no_window_there(bool deletes)
    {
        var leaving = deletes ? Manager.DeleteAccount() : Manager.Logout();
        if (deletes)
        {
            Popup.btn_idDelete.button!.Press();
            HeadlessHost.Frames(2);
        }
        // Guards the premise: the operation must still be running when the game returns to the
        // title.
        Assert.False(leaving.IsCompleted);
        Manager.Restart();
        HeadlessHost.Finish(leaving);
        WaitForTitle();
        Assert.Equal((null, null), (UiManager.TopView, Notice));
    }

    [Fact]
    public void Who_comes_back_to_his_account_has_taken_its_deletion_back()
    {
        Link();
        Press(Popup.btn_ok);
        var old = Player.UID;
        StopHalfWay(nextIsRefused: true);
        Assert.NotEqual(old, Player.UID);
        Link();
        Press(Popup.btn_continue);
        var (id, gold) = Earn();
        _refusesDeletion = false;
        // The second start would reveal a deletion that the first one only put off.
        for (var start = 0; start < 2; start++)
        {
            Open();
            Assert.Equal((old, old, gold, null), (id, Player.UID, Player.Currency.Get(CurrencyKey.Gold), Notice));
        }
    }

    [Fact]
    public void Each_of_two_deletions_is_finished_and_neither_disturbs_a_third()
    {
        // Must be read before StopHalfWay, which ends with another player logged in.
        var first = Guest;
        StopHalfWay(nextIsRefused: true);
        var second = Guest;
        StopHalfWay(nextIsRefused: true);
        var id = Player.UID;

        // The third deletion fails on the platform already, so it must not be finished later.
        LocalServices.Disturb("/api/members/leave/member", "break");
        var deletion = Manager.DeleteAccount();
        Popup.btn_idDelete.button!.Press();
        HeadlessHost.Finish(deletion);
        LocalServices.Disturb("/api/members/leave/member", "ok");
        Assert.Equal((null, true, true), (Notice, IsKnown(first), IsKnown(second)));

        _refusesDeletion = false;
        Open();
        Assert.Equal((id, "Your account is gone. Travel well.", false, false), (Player.UID, Notice?.textMessage.Value, IsKnown(first), IsKnown(second)));
        Open();
        Assert.Equal((id, null), (Player.UID, Notice));
    }

    [Fact]
    public void Nobody_reads_that_an_account_is_gone_when_only_its_login_has_grown_old()
    {
        var old = Guest;
        StopHalfWay(nextIsRefused: true);
        var id = Player.UID;
        _refusesDeletion = false;
        // Moved only after the pending deletion was stored, so its login is 31 days old at the
        // next start. IsKnown uses id and password instead and still gets an answer.
        ServerTime.Clock = new HandClock(DateTimeOffset.UtcNow.AddDays(31));
        Open();
        Assert.Equal((id, null, true), (Player.UID, Notice, IsKnown(old)));
    }

    /// <summary>Older versions stored the deletion note without a player id.</summary>
    [Fact]
    public void A_note_that_does_not_tell_who_leaves_deletes_nobody()
    {
        var id = Player.UID;
        // Holds the current player's own tokens, so acting on this note would delete him and
        // change the id checked below.
        Preferences.SetSecret("LeavingAccount", $"{ApiBase<Api>.GetAuthToken()} {Preferences.GetText("FirebaseCustomToken")}");
        Open();
        Assert.Equal((id, null, false), (Player.UID, Notice, Preferences.Has("LeavingAccount")));
    }

    public void Dispose()
    {
        // The clock and Adjust are static and would carry over into the next test. The game is
        // closed before its folder is disposed of.
        ServerTime.Clock = TimeProvider.System;
        LocalServices.Adjust = null;
        Current = _before;
        Machine.CloseGame();
        _folder.Dispose();
    }

    /// <summary>
    /// Unlike Manager.Restart, closes and reopens the game itself. The intro scene registered in
    /// the constructor is used again.
    /// </summary>
    private static void Open()
    {
        Machine.CloseGame();
        Machine.OpenGame();
        Scenes.Load(IntroSceneManager.SceneName);
        WaitForTitle();
    }

    /// <summary>Deletes the account on the platform, lets the game server reject the deletion, and restarts the game.</summary>
    private void StopHalfWay(bool nextIsRefused)
    {
        _refusesDeletion = true;
        var deletion = Manager.DeleteAccount();
        Popup.btn_idDelete.button!.Press();
        Wait(static () => Notice is not null);
        // Set before the button is pressed, as the way back to the title starts a login that tries
        // the deletion again.
        _refusesDeletion = nextIsRefused;
        Press(Notice!.buttonOk);
        Assert.True(deletion.IsCompleted);
    }

    /// <summary>
    /// Counts a call without a response as an unknown player.
    /// </summary>
    private static bool IsKnown((string Id, string Password) guest) =>
        HeadlessHost.Finish(Api.Migration.MigratePasswordAsync(guest.Id, guest.Password, callOption: ApiCallOption.AllDisableOption)).Response is not null;

    /// <summary>
    /// Returns the whole balance after adding 4321, not the amount added. Saving first lets the
    /// gold survive a restart.
    /// </summary>
    private static (string Id, long Gold) Earn()
    {
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 4321));
        HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
        return (Player.UID, Player.Currency.Get(CurrencyKey.Gold));
    }

    private static void Link()
    {
        HeadlessHost.Finish(Manager.LinkFederation(ELoginType.Google));
        HeadlessHost.Frames(2);
    }

    /// <summary>Presses a button that leads to the title.</summary>
    private static void Press(ButtonBase it)
    {
        // IsInitialized can still be true from the last login right after the press. The two
        // frames let the restart begin, or the wait could end at once.
        it.button!.Press();
        HeadlessHost.Frames(2);
        WaitForTitle();
    }

    private static void WaitForTitle() => Wait(static () => Manager.IsInitialized);

    private static void Wait(Func<bool> condition) => HeadlessHost.Finish(Async.Until(condition));
}
