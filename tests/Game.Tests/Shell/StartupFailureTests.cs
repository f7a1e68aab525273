/*
 * Runs complete logins on a headless host while a chosen service fails, and checks what the player
 * is shown and whether the same account comes back. The constructor loads the content, creates a
 * new server and installs a hook that refuses the method named in a field. SetFailing switches a
 * failure on or off, through that field or through the local services. StartGame begins a login
 * without awaiting it, so a test has to call WaitUntil before it looks at the player or the
 * popups. Tests that need an existing account first start the game normally, note the player's ID
 * and stop the process.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;

namespace Emberwatch.Game.Tests.Shell;

/// <summary>Starts the game while one of its services fails.</summary>
public sealed class StartupFailureTests : IDisposable
{
    /// <summary>
    /// The field initializer runs before the constructor's body, so the folder exists before
    /// content and server are set up. Dispose removes it last.
    /// </summary>
    private readonly TemporaryPlayerFolder _folder = new();
    /// <summary>
    /// The hook reads this field whenever it is asked about a method, so SetFailing takes effect
    /// without installing the options again.
    /// </summary>
    private string _failingMethod = "";

    public StartupFailureTests()
    {
        GameContent.Load();
        ServerManager.Server = new PlayerServer();
        LocalServices.ConfigureOptions = options => options with
        {
            FindSimulatedCallError = method => method == _failingMethod ? new CallException(ErrorCode.RequestLocked, CallException.RetryAction, "Hold on.") : null,
        };
    }

    /// <summary>
    /// Searches the popup layer again at each access, so a count taken after a button press
    /// reflects the windows open at that moment.
    /// </summary>
    private static List<Popup_Common> Popups => UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>();

    [Theory]
    [InlineData("/api.System/Check")]
    [InlineData("/api.Master/Get")]
    [InlineData("/api.Auth/Login")]
    [InlineData("/api.Data/LoadMainCategory")]
    [InlineData("/api.Data/LoadMoney")]
    [InlineData("/api.Gift/List")]
    [InlineData("/api.Data/Save")]
    [InlineData("/identity/token")]
    [InlineData("/api/accounts/v3/firebase/autologin")]
    [InlineData("/api/accounts/v3/firebase/login")]
    [InlineData("/api/members/analytics")]
    [InlineData("*")]
    public void A_failing_service_causes_at_most_one_error_and_its_retry_restores_the_account(string failingService)
    {
        // This undisturbed run yields the ID with which the account is compared after the failure.
        StartGame();
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        var id = Player.UID;
        GameProcess.Stop();

        SetFailing(failingService, true);
        StartGame();
        // Both outcomes are allowed: a login that copes with the failure, or one that stops with a
        // popup. The wait therefore ends on either.
        WaitUntil(static () => GameManager.Instance.IsInitialized || Popups.Count > 0);
        // The service has to work again before the button is pressed, or the retry would meet the
        // same failure.
        SetFailing(failingService, false);
        if (!GameManager.Instance.IsInitialized)
        {
            var window = Assert.Single(Popups);
            Assert.Equal("Try again", window.buttonOk.text.Value);
            window.buttonOk.button!.Press();
            WaitUntil(static () => GameManager.Instance.IsInitialized);
        }
        // An equal ID shows that the player is back in the old account, not in a new one. No popup
        // may be left, neither the first nor a later one.
        Assert.Equal((id, 0), (Player.UID, Popups.Count));
    }

    [Fact]
    public void A_failed_maintenance_check_shows_a_notice_and_the_game_starts()
    {
        SetFailing("/routine/routine_aos", true);
        StartGame();
        // A popup doesn't end this wait: the login has to finish while the notice is still open,
        // which the check for a single popup then confirms.
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        SetFailing("/routine/routine_aos", false);
        Assert.Single(Popups).buttonOk.button!.Press();
        HeadlessHost.RunFor(1);
        Assert.Equal((true, 0), (GameManager.Instance.IsInitialized, Popups.Count));
    }

    [Theory]
    [InlineData("/identity/anonymous")]
    [InlineData("/api/accounts/v3/firebase/login")]
    public void A_full_disk_is_reported_even_if_the_stored_sign_in_is_lost(string failingService)
    {
        StartGame();
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        var id = Player.UID;
        GameProcess.Stop();
        // Removes the stored sign-in, so the next start can't rely on it. The test still expects
        // the same player ID at the end.
        File.Delete(Storage.GetPath("keychain.json"));

        var clock = new FullDiskClock();
        // Replaces the delegate set by the constructor, so the refusal hook isn't installed for
        // the second start.
        LocalServices.ConfigureOptions = options => options with
        {
            Clock = clock,
            FindSimulatedPlatformFailure = path =>
            {
                // The hook is used for its side effect. It returns null and thus reports no
                // platform failure itself, but marks the current asynchronous flow, in which the
                // clock then throws. A request for another path sets the flag back to false.
                clock.IsFull.Value = path == failingService;
                return null;
            },
        };
        StartGame();
        WaitUntil(static () => Popups.Count > 0);
        Assert.Equal(LocalizationManager.GetLocalizedString("ui_popup_error_disk_full"), Assert.Single(Popups).textMessage.Value);
        // The lambda captured the parameter itself, so this assignment ends the simulation for
        // later requests.
        failingService = "";
        Popups[0].buttonOk.button!.Press();
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        Assert.Equal(id, Player.UID);
    }

    [Fact]
    public void A_saved_battle_locked_by_another_program_is_loaded_by_the_next_attempt()
    {
        AppUtil.SaveBinaryFile("{}", IngameData.FileName);
        // FileShare.None makes other attempts to open the file fail until the block ends. The lock
        // is gone before the button is pressed, so the second attempt can read the battle.
        using (new FileStream(Storage.GetPath(IngameData.FileName + ".bytes"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            StartGame();
            WaitUntil(static () => Popups.Count > 0);
        }
        Assert.Equal(LocalizationManager.Format("ui_popup_error_folder", Storage.Folder), Assert.Single(Popups).textMessage.Value);
        Popups[0].buttonOk.button!.Press();
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        Assert.NotNull(IngamePlayer.DbContext);
    }

    [Fact]
    public void Deleting_the_root_certificate_file_during_startup_doesnt_prevent_the_login()
    {
        var roots = Storage.GetPath("services/roots.pem");
        // Runs on another thread because the login occupies this one. If the deletion throws, the
        // task faults and the final check of IsCompletedSuccessfully fails.
        var deletion = Task.Run(() =>
        {
            SpinWait.SpinUntil(() => File.Exists(roots));
            File.Delete(roots);
        });
        StartGame();
        WaitUntil(static () => GameManager.Instance.IsInitialized || Popups.Count > 0);
        Assert.Equal((true, true), (GameManager.Instance.IsInitialized, deletion.IsCompletedSuccessfully));
    }

    public void Dispose()
    {
        GameProcess.Stop();
        CompositionRoot.Reset();
        _folder.Dispose();
    }

    private void SetFailing(string service, bool fails)
    {
        // The dot decides: "/api.Gift/List" is a method for the refusal hook, whereas
        // "/api/members/analytics" and "*" go to the local services.
        if (service.StartsWith("/api.", StringComparison.Ordinal))
            _failingMethod = fails ? service : "";
        else
            LocalServices.SimulateFailure(service, fails ? "break" : "ok");
    }

    private static void StartGame()
    {
        GameProcess.Start();
        // The scene must be registered before it is loaded. Forget lets the login run on
        // unawaited, so its end shows only in IsInitialized or a popup.
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        Scenes.Load(IntroSceneManager.SceneName);
    }

    private static void WaitUntil(Func<bool> condition) => HeadlessHost.RunUntilCompleted(Async.Until(condition), 60);

    /// <summary>
    /// Simulates a full disk: throws SQLite's error when the services read the clock, which they do during database calls.
    /// </summary>
    private sealed class FullDiskClock : TimeProvider
    {
        /// <summary>Whether the disk is full for the current call. Parallel calls aren't affected.</summary>
        public AsyncLocal<bool> IsFull { get; } = new();

        /// <summary>
        /// 13 is SQLite's result code for a full database or disk. Timers and timestamps still come
        /// from the base class, as only the time of day is overridden.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => IsFull.Value ? throw new Microsoft.Data.Sqlite.SqliteException("", 13) : base.GetUtcNow();
    }
}
