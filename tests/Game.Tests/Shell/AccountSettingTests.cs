/*
 * Tests what happens to a player's identity, gold and login type when an account is linked, logged
 * out or deleted. The constructor starts the game against a PlayerServer and waits for the title;
 * from there the tests act as a player would, by pressing buttons of Canvas_SocialPopup and
 * Popup_Common. Deletion takes two steps, first on the platform and then on the game server, and
 * DeleteOnPlatformOnly stops it between them. The helpers advance the game by frames and return
 * once a task or condition is met, so the checks after them see a settled state.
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
public sealed class AccountSettingTests : SystemDialogs, IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();
    private bool _picksAccount = true;
    /// <summary>
    /// Read anew at each simulated call, so a test can switch the rejection on and off while the
    /// game runs.
    /// </summary>
    private bool _rejectsDeletion;

    public AccountSettingTests()
    {
        Current = this;
        GameContent.Load();
        ServerManager.Server = new PlayerServer();
        // Copies the options and changes just the simulated error, where null means that the call
        // gets none. Only the game server's delete call is affected; platform failures are set
        // through SimulateFailure.
        LocalServices.ConfigureOptions = options => options with
        {
            FindSimulatedCallError = method => _rejectsDeletion && method == "/api.Auth/Delete" ? new CallException(ErrorCode.InternalServerError, CallException.TitleAction, "Not now.") : null,
        };
        GameProcess.Start();
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        Scenes.Load(IntroSceneManager.SceneName);
        WaitForTitle();
    }

    private static Popup_Common? Notice => Scenes.Find<Popup_Common>();

    private static GameManager Manager => GameManager.Instance;

    /// <summary>
    /// Belongs to whoever is logged in at the time of reading. Tests keep a copy, since a completed
    /// deletion step logs in a new player.
    /// </summary>
    private static (string Id, string Password) Credentials => (Player.UID, TransferPassword.Current);

    private static Canvas_SocialPopup Popup => UiManager.Get<Canvas_SocialPopup>();

    /// <summary>
    /// Chooses the first account on each call, so linking again after a logout finds the player
    /// linked before. Null simulates a canceled selection.
    /// </summary>
    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) => Task.FromResult(_picksAccount ? accounts[0] : null);

    [Fact]
    public void A_guest_links_an_account_logs_out_and_returns_with_it()
    {
        var (linkedPlayerId, gold) = EarnGold();
        LinkGoogleAccount();
        Assert.Equal("successLogin", Popup.usm.CurrentStateName);
        PressAndWaitForTitle(Popup.btn_ok);
        Assert.Equal((linkedPlayerId, gold, ELoginType.Google), (Player.UID, Player.Currency.Get(CurrencyKey.Gold), Manager.LoginType.Value));

        Manager.ShownGuidePageCount.Value = 3;
        HeadlessHost.RunUntilCompleted(Manager.Logout());
        PressAndWaitForTitle(Popup.btn_ok);
        var newGuestId = Player.UID;
        Assert.NotEqual(linkedPlayerId, newGuestId);
        Assert.Equal((true, 0), (Manager.IsFirstLogin.Value, Manager.ShownGuidePageCount.Value));

        // The Google account already has a player. The guest first declines to switch to that player, and later accepts.
        LinkGoogleAccount();
        Assert.Equal("continueLogin", Popup.usm.CurrentStateName);
        Popup.btn_no.button!.Press();
        WaitUntil(() => Player.UID == newGuestId && Manager.LoginType.Value == ELoginType.Guest);
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 7));
        Assert.True(HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false)) > 0);
        Manager.Restart();
        WaitForTitle();
        Assert.Equal(newGuestId, Player.UID);

        LinkGoogleAccount();
        PressAndWaitForTitle(Popup.btn_continue);
        // The balance is the one from the first link: the 7 gold saved by the guest must not be
        // added to it.
        Assert.Equal((linkedPlayerId, gold, ELoginType.Google), (Player.UID, Player.Currency.Get(CurrencyKey.Gold), Manager.LoginType.Value));
    }

    [Fact]
    public void Canceling_the_account_selection_keeps_the_guest()
    {
        var id = Player.UID;
        _picksAccount = false;
        LinkGoogleAccount();
        Assert.Null(Scenes.Find<Popup_Common>()); // canceling is no error
        Manager.Restart();
        WaitForTitle();
        Assert.Equal((id, ELoginType.Guest), (Player.UID, Manager.LoginType.Value));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_account_is_deleted_completely_or_not_at_all(bool platformAnswers)
    {
        var (id, gold) = EarnGold();
        if (!platformAnswers)
            LocalServices.SimulateFailure("/api/members/leave/member", "break");
        // The task stays pending until the button is pressed, while its window is already filled
        // for the next check.
        var deletion = Manager.DeleteAccount();
        Assert.Contains(id, Popup.text_delete_center.Value);
        Popup.btn_idDelete.button!.Press();
        HeadlessHost.RunUntilCompleted(deletion);
        LocalServices.SimulateFailure("/api/members/leave/member", "ok");
        if (platformAnswers)
            PressAndWaitForTitle(Scenes.Find<Popup_Common>()!.buttonOk);
        else
        {
            Manager.Restart();
            WaitForTitle();
        }
        // For true, the id and the gold must both have changed; for false, neither may have.
        Assert.Equal(platformAnswers, Player.UID != id);
        Assert.Equal(platformAnswers, Player.Currency.Get(CurrencyKey.Gold) != gold);
    }

    /// <summary>
    /// The account is deleted on the platform, but not on the game server. The player has no way to retry the deletion there.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void An_incomplete_deletion_is_finished_by_a_later_start(int rejectionCount)
    {
        LinkGoogleAccount();
        PressAndWaitForTitle(Popup.btn_ok);
        var deletedId = Player.UID;
        // A count of 1 rejects only the deletion itself, so the restart at the end of this helper
        // completes it. A count of 2 also rejects the attempt made by that restart, which leaves
        // no notice, and the Restart below completes it.
        DeleteOnPlatformOnly(rejectsNextAttempt: rejectionCount > 1);
        var newId = Player.UID;
        Assert.NotEqual(deletedId, newId);
        if (rejectionCount > 1)
        {
            Assert.Null(Notice);
            _rejectsDeletion = false;
            Manager.Restart();
            WaitForTitle();
        }
        Assert.Equal(LocalizationManager.GetLocalizedString("outgame_setting_social_account_delete_success"), Notice!.textMessage.Value);
        Assert.False(Preferences.Has("LeavingAccount"));

        LinkGoogleAccount(); // the Google account has no player anymore
        PressAndWaitForTitle(Popup.btn_ok);
        Assert.Equal(newId, Player.UID);
    }

    /// <summary>The button of the result window leads to the title. If the window opened there, it could never be closed.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_logout_or_deletion_that_ends_after_returning_to_the_title_opens_no_window_there(bool isDeletion)
    {
        var operation = isDeletion ? Manager.DeleteAccount() : Manager.Logout();
        if (isDeletion)
        {
            Popup.btn_idDelete.button!.Press();
            HeadlessHost.RunFrames(2);
        }
        // Without this check, the test could pass with an operation that ended before the return
        // to the title.
        Assert.False(operation.IsCompleted);
        Manager.Restart();
        HeadlessHost.RunUntilCompleted(operation);
        WaitForTitle();
        Assert.Equal((null, null), (UiManager.TopView, Notice));
    }

    [Fact]
    public void Signing_in_to_an_account_cancels_its_incomplete_deletion()
    {
        LinkGoogleAccount();
        PressAndWaitForTitle(Popup.btn_ok);
        var deletedId = Player.UID;
        DeleteOnPlatformOnly(rejectsNextAttempt: true);
        Assert.NotEqual(deletedId, Player.UID);
        LinkGoogleAccount();
        PressAndWaitForTitle(Popup.btn_continue);
        var (id, gold) = EarnGold();
        _rejectsDeletion = false;
        // The rejection is off now, so a deletion that was still pending would go through at one
        // of these starts and change the id.
        for (var start = 0; start < 2; start++)
        {
            RestartGame();
            Assert.Equal((deletedId, deletedId, gold, null), (id, Player.UID, Player.Currency.Get(CurrencyKey.Gold), Notice));
        }
    }

    [Fact]
    public void Two_incomplete_deletions_are_finished_without_affecting_the_current_player()
    {
        var first = Credentials;
        DeleteOnPlatformOnly(rejectsNextAttempt: true);
        var second = Credentials;
        DeleteOnPlatformOnly(rejectsNextAttempt: true);
        var id = Player.UID;

        // The third deletion fails on the platform already, so it must not be finished later.
        LocalServices.SimulateFailure("/api/members/leave/member", "break");
        var deletion = Manager.DeleteAccount();
        Popup.btn_idDelete.button!.Press();
        HeadlessHost.RunUntilCompleted(deletion);
        LocalServices.SimulateFailure("/api/members/leave/member", "ok");
        Assert.Equal((null, true, true), (Notice, AccountExists(first), AccountExists(second)));

        _rejectsDeletion = false;
        RestartGame();
        Assert.Equal((id, "Your account is gone. Travel well.", false, false), (Player.UID, Notice?.textMessage.Value, AccountExists(first), AccountExists(second)));
        // A further start finds nothing left to finish, so the notice appears once.
        RestartGame();
        Assert.Equal((id, null), (Player.UID, Notice));
    }

    [Fact]
    public void An_expired_login_isnt_reported_as_a_finished_deletion()
    {
        var deletedAccount = Credentials;
        DeleteOnPlatformOnly(rejectsNextAttempt: true);
        var id = Player.UID;
        _rejectsDeletion = false;
        // The clock moves after the deletion was stored, so its login is 31 days old at the
        // restart. The account must still exist, and no success may be shown.
        ServerTime.Clock = new ManualClock(DateTimeOffset.UtcNow.AddDays(31));
        RestartGame();
        Assert.Equal((id, null, true), (Player.UID, Notice, AccountExists(deletedAccount)));
    }

    /// <summary>Older versions stored pending deletions without a player id.</summary>
    [Fact]
    public void A_pending_deletion_without_a_player_id_deletes_nothing()
    {
        var id = Player.UID;
        // The tokens are those of the current player, so a deletion based on this entry would hit
        // that player.
        Preferences.SetSecret("LeavingAccount", $"{ApiBase<Api>.GetAuthToken()} {Preferences.GetText("FirebaseCustomToken")}");
        RestartGame();
        Assert.Equal((id, null, false), (Player.UID, Notice, Preferences.Has("LeavingAccount")));
    }

    public void Dispose()
    {
        GameProcess.Stop();
        CompositionRoot.Reset();
        _folder.Dispose();
    }

    /// <summary>
    /// Stops and starts the game as a whole, while Manager.Restart only returns to the title within
    /// a running game.
    /// </summary>
    private static void RestartGame()
    {
        GameProcess.Stop();
        GameProcess.Start();
        Scenes.Load(IntroSceneManager.SceneName);
        WaitForTitle();
    }

    /// <summary>Deletes the account on the platform, lets the game server reject the deletion, and restarts the game.</summary>
    private void DeleteOnPlatformOnly(bool rejectsNextAttempt)
    {
        _rejectsDeletion = true;
        var deletion = Manager.DeleteAccount();
        Popup.btn_idDelete.button!.Press();
        WaitUntil(static () => Notice is not null);
        // Must come before the press: the return to the title tries the deletion again, and this
        // value decides whether that attempt succeeds.
        _rejectsDeletion = rejectsNextAttempt;
        PressAndWaitForTitle(Notice!.buttonOk);
        Assert.True(deletion.IsCompleted);
    }

    /// <summary>
    /// True if the migration call gives a response; a call without one counts as a missing account.
    /// </summary>
    private static bool AccountExists((string Id, string Password) guest) =>
        HeadlessHost.RunUntilCompleted(Api.Migration.MigratePasswordAsync(guest.Id, guest.Password, callOption: ApiCallOption.AllDisableOption)).Response is not null;

    /// <summary>
    /// The gold returned is the new total, which may be more than the 4321 added here. It is saved
    /// at once so that later logins load it.
    /// </summary>
    private static (string Id, long Gold) EarnGold()
    {
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 4321));
        HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
        return (Player.UID, Player.Currency.Get(CurrencyKey.Gold));
    }

    private static void LinkGoogleAccount()
    {
        HeadlessHost.RunUntilCompleted(Manager.LinkFederation(ELoginType.Google));
        HeadlessHost.RunFrames(2);
    }

    /// <summary>Presses a button that leads to the title.</summary>
    private static void PressAndWaitForTitle(ButtonBase button)
    {
        // The two frames let the press take effect, as IsInitialized may still be true from the
        // previous login and would end the wait at once.
        button.button!.Press();
        HeadlessHost.RunFrames(2);
        WaitForTitle();
    }

    /// <summary>
    /// Looks up GameManager.Instance again on each poll, so an instance replaced during the restart
    /// is noticed.
    /// </summary>
    private static void WaitForTitle() => WaitUntil(static () => Manager.IsInitialized);

    private static void WaitUntil(Func<bool> condition) => HeadlessHost.RunUntilCompleted(Async.Until(condition));
}
