/*
 * Plays through starts of the game in which a service refuses, breaks off or finds the disk full,
 * or in which a file is locked or deleted. Fail turns a failure on and off, Open launches the
 * process and loads the intro scene, and Wait runs the host until a condition holds. The usual
 * path is an undisturbed run to create the account, a closed game, a disturbed run and a press on
 * the popup's button. The refused method and the adjusted service options are shared between the
 * test and the running services, so changes to them act on a game that is already open.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;

namespace Emberwatch.Game.Tests.Shell;

/// <summary>Starts the game while one of its services fails.</summary>
public sealed class TroubledStartTests : IDisposable
{
    /// <summary>
    /// Exists before the constructor's body runs and is disposed after the game has been closed.
    /// </summary>
    private readonly PlayerFolder _folder = new();
    private string _refused = "";

    public TroubledStartTests()
    {
        Project.Load();
        ServerManager.Server = new PlayerServer();
        // The lambda captures this instance and not the current method name, so Fail can change
        // the refusal while the game runs.
        LocalServices.Adjust = options => options with
        {
            Refuse = method => method == _refused ? new Refusal(ErrorCode.RequestLocked, Refusal.Retry, "Hold on.") : null,
        };
    }

    /// <summary>
    /// Builds a new list at each access. A list kept in a variable would still contain windows that
    /// have since closed.
    /// </summary>
    private static List<Popup_Common> Windows => UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>();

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
    public void The_player_reads_one_sentence_at_most_and_its_button_leads_back_to_his_account(string failing)
    {
        Open();
        Wait(static () => GameManager.Instance.IsInitialized);
        // Noted before the failure, as a retry that created a new account would otherwise go
        // unnoticed.
        var id = Player.UID;
        Machine.CloseGame();

        Fail(failing, true);
        Open();
        Wait(static () => GameManager.Instance.IsInitialized || Windows.Count > 0);
        Fail(failing, false);
        // Some failures don't stop the login. Only if it did stop must there be exactly one
        // window, whose button starts the next attempt.
        if (!GameManager.Instance.IsInitialized)
        {
            var window = Assert.Single(Windows);
            Assert.Equal("Try again", window.buttonOk.text.Value);
            window.buttonOk.button!.Press();
            Wait(static () => GameManager.Instance.IsInitialized);
        }
        Assert.Equal((id, 0), (Player.UID, Windows.Count));
    }

    [Fact]
    public void A_shop_that_does_not_answer_is_a_notice_and_the_game_begins()
    {
        Fail("/routine/routine_aos", true);
        Open();
        // Waits for the login alone, so the notice must not hold it up. The window is pressed away
        // only afterwards.
        Wait(static () => GameManager.Instance.IsInitialized);
        Fail("/routine/routine_aos", false);
        Assert.Single(Windows).buttonOk.button!.Press();
        // Gives the window time to close, and the game time to show whether the press disturbed
        // it.
        HeadlessHost.Run(1);
        Assert.Equal((true, 0), (GameManager.Instance.IsInitialized, Windows.Count));
    }

    [Theory]
    [InlineData("/identity/anonymous")]
    [InlineData("/api/accounts/v3/firebase/login")]
    public void Who_has_no_room_left_on_the_disk_reads_it_also_when_his_sign_in_is_lost(string failing)
    {
        Open();
        Wait(static () => GameManager.Instance.IsInitialized);
        var id = Player.UID;
        Machine.CloseGame();
        // Without this file the next start has no stored sign-in to use, and the disk error then
        // strikes while the player signs in again.
        File.Delete(Storage.PathOf("keychain.json"));

        var disk = new FullDisk();
        // This delegate takes the place of the constructor's, and so sets no refusals.
        LocalServices.Adjust = options => options with
        {
            Clock = disk,
            Trouble = path =>
            {
                // Trouble is asked with the path of a request and always answers null. Its purpose
                // here is to set the flag in that request's flow, so that the clock throws for
                // this path and not for parallel requests.
                disk.IsFull.Value = path == failing;
                return null;
            },
        };
        Open();
        Wait(static () => Windows.Count > 0);
        Assert.Equal(LocalizationManager.GetLocalizedString("ui_popup_error_disk_full"), Assert.Single(Windows).textMessage.Value);
        // Changes the captured parameter, which lets the requests of the next attempt through.
        failing = "";
        Windows[0].buttonOk.button!.Press();
        Wait(static () => GameManager.Instance.IsInitialized);
        Assert.Equal(id, Player.UID);
    }

    [Fact]
    public void A_fight_whose_file_another_program_holds_is_there_at_the_next_try()
    {
        AppUtil.SaveBinaryFile("{}", IngameData.FileName);
        // Holds the file as another program would: with FileShare.None nobody else can open it.
        // Leaving the block releases it, before the button starts the next attempt.
        using (new FileStream(Storage.PathOf(IngameData.FileName + ".bytes"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Open();
            Wait(static () => Windows.Count > 0);
        }
        Assert.Equal(LocalizationManager.Format("ui_popup_error_folder", Storage.Folder), Assert.Single(Windows).textMessage.Value);
        Windows[0].buttonOk.button!.Press();
        Wait(static () => GameManager.Instance.IsInitialized);
        Assert.NotNull(IngamePlayer.DbContext);
    }

    [Fact]
    public void Who_tidies_up_the_folder_while_the_services_start_plays_all_the_same()
    {
        var roots = Storage.PathOf("services/roots.pem");
        // The spinning task catches the file soon after it appears, while this thread runs the
        // game. The last assertion also requires that the deletion succeeded, otherwise the test
        // would prove nothing.
        var tidied = Task.Run(() =>
        {
            SpinWait.SpinUntil(() => File.Exists(roots));
            File.Delete(roots);
        });
        Open();
        Wait(static () => GameManager.Instance.IsInitialized || Windows.Count > 0);
        Assert.Equal((true, true), (GameManager.Instance.IsInitialized, tidied.IsCompletedSuccessfully));
    }

    /// <summary>
    /// The options are static and would reach into later tests if they weren't taken back here.
    /// </summary>
    public void Dispose()
    {
        Machine.CloseGame();
        LocalServices.Adjust = null;
        _folder.Dispose();
    }

    private void Fail(string what, bool fails)
    {
        // For example, "/api.Data/Save" is stored as the refused method, but
        // "/api/accounts/v3/firebase/login" lacks the dot and is disturbed by the local services.
        if (what.StartsWith("/api.", StringComparison.Ordinal))
            _refused = fails ? what : "";
        else
            LocalServices.Disturb(what, fails ? "break" : "ok");
    }

    private static void Open()
    {
        Machine.OpenGame();
        // Loading the scene calls this lambda, so registration comes first. The login isn't
        // awaited, which is why callers follow up with Wait.
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        Scenes.Load(IntroSceneManager.SceneName);
    }

    private static void Wait(Func<bool> condition) => HeadlessHost.Finish(Async.Until(condition), 60);

    /// <summary>
    /// Simulates a full disk: throws SQLite's error when the services read the clock, which they do during database calls.
    /// </summary>
    private sealed class FullDisk : TimeProvider
    {
        /// <summary>Applies to the current call only.</summary>
        public AsyncLocal<bool> IsFull { get; } = new();

        /// <summary>
        /// Throws in place of returning a time. SQLite uses code 13 for a full database or disk, so
        /// callers see the error of a failed write.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => IsFull.Value ? throw new Microsoft.Data.Sqlite.SqliteException("", 13) : base.GetUtcNow();
    }
}
