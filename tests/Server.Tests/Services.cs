/*
 * Gives a test its own temporary folder, client settings, clock and platform, and lets it start a
 * server that the client then talks to. The constructor sets static client state, so tests must
 * not run in parallel, which the assembly attribute ensures. A test usually calls Serve, then
 * LogIn, then makes calls through Reply, while the overrides record in Seen what the client shows.
 * Dispose stops the server and deletes the folder.
 */
using System.Globalization;
using Emberwatch.Engine;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qel.Network.Utils;
using Qels.Common.Proto.Api;

[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Emberwatch.Server.Tests;

/// <summary>The real client in an empty world, a real server beside it, and a player who confirms every dialog.</summary>
public abstract class Services : NetShell, IDisposable
{
    protected const string PassPhrase = "four+ten*signs";

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-").FullName;
    private GameServer? _server;

    protected Services()
    {
        Log.Sink = static (_, _, _) => { };
        HeadlessHost.Begin();
        // The folder is set before the reload, so that preferences are reloaded with this test's
        // empty folder in place.
        Storage.Folder = _folder;
        Preferences.Reload();
        Current = this;
        NetSettings.Current = new NetSettings { PassPhrase = PassPhrase, DoorWord = PassPhrase, StoreUrl = "https://store.example/game" };
    }

    public override string ChosenLanguage => "en"; // whatever the machine speaks

    /// <summary>
    /// Also false when no server is running.
    /// </summary>
    protected bool HasLostSomething => _server is { } server && Finish(server.FindLoss()) is not null;

    /// <summary>
    /// Needs a running server, so Serve has to come first.
    /// </summary>
    protected string? MendToken(string token, string signIn, params string[] leavers) => Finish(_server!.MendToken(token, signIn, leavers));

    protected string ServerFolder => Path.Combine(_folder, "services");

    protected GuestPlatform Till { get; } = new();

    protected Clock Today { get; } = new();

    /// <summary>What the player saw: texts of dialogs, "title" for each way back to it, addresses that were opened.</summary>
    protected List<string> Seen { get; } = [];

    /// <summary>What the player does before answering; false chooses the cancel button.</summary>
    protected Func<bool> Answer { get; set; } = static () => true;

    /// <summary>
    /// Built anew on each read: a DoorWord changed in NetSettings before Serve reaches the server.
    /// Clock and platform are the same objects each time, so a set date and earlier purchases
    /// outlast a restart.
    /// </summary>
    protected ServerOptions Options => new()
    {
        Folder = ServerFolder,
        PassPhrase = PassPhrase,
        DoorWord = NetSettings.Current.DoorWord,
        Clock = Today,
        Platform = Till,
        Log = static _ => { },
    };

    protected void Serve(ServerOptions? options = null)
    {
        // At most one server runs per test. Calling Serve again restarts it, on the same folder
        // unless other options are passed.
        Stop();
        // Task.Run keeps the startup off the caller's synchronization context; otherwise its
        // continuations could wait for the very thread that blocks here.
        _server = Task.Run(() => GameServer.StartAsync(options ?? Options)).GetAwaiter().GetResult();
        ConnectTo(_server.Address);
    }

    protected void ConnectTo(string address)
    {
        NetSettings.Current.Endpoint = address;
        FileUtils.StreamingAssets = ServerFolder;
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        ApiBase<Api>.ChangeHost();
    }

    protected void Stop()
    {
        if (_server is { } server)
            Task.Run(async () => await server.DisposeAsync()).GetAwaiter().GetResult();
        _server = null;
    }

    /// <summary>As a device does it that has no platform: an account once, whose custom token it brings to every login.</summary>
    protected static AuthLoginResponse LogIn()
    {
        const string account = "FirebaseCustomToken", guest = "GuestSignIn";
        // Both secrets are created only when absent, so a second LogIn in the same test returns to
        // the same account as the same guest.
        if (!Preferences.Has(account))
            Preferences.SetSecret(account, Reply(Api.Auth.CreateAsync("")).FirebaseCustomToken);
        if (!Preferences.Has(guest))
            Preferences.SetSecret(guest, GuestPlatform.NewIdToken());
        var login = Reply(Api.Auth.LoginAsync(Preferences.GetText(guest), Preferences.GetText(account), "-1"));
        // Later calls carry this token, so a test that needs a signed-in player has to log in
        // first.
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        return login;
    }

    protected static T Finish<T>(Task<T> call) => HeadlessHost.Finish(call, 60);

    /// <summary>The reply of a call that has to succeed.</summary>
    protected static TRes Reply<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        var request = Finish(call);
        // Fails at the call itself, with its error, instead of at a later use of a null response.
        return request.Response ?? throw new InvalidOperationException($"The call failed: {request.Error}");
    }

    protected static SaveRequestData Document(string category, string data) => new() { MainCategory = category, SubCategory = "none", Data = data };

    protected static long Dia(LoadMoneyResponse money) => money.PaidDiaAmount + money.FreeDiaAmount;

    public override string GetLocalizedString(string key) => key;

    public override void SetUserInputBlock(bool block) { }

    public override void Restart() => Seen.Add("title");

    public override void OpenAddress(string address) => Seen.Add(address);

    public override Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct)
    {
        // Recorded before Answer runs, so Answer can look at the dialog it is answering. Without a
        // cancel button the entry ends in "|".
        Seen.Add($"{title}|{message}|{okText}|{cancelText}");
        return Task.FromResult(Answer());
    }

    public void Dispose()
    {
        HeadlessHost.Begin();
        // The server's folder lies inside the one deleted below, so the server has to stop first.
        Stop();
        SynchronizationContext.SetSynchronizationContext(null);
        Directory.Delete(_folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    /// <summary>A day that the test chooses, from which the time runs on.</summary>
    protected sealed class Clock : TimeProvider
    {
        private TimeSpan _ahead = TimeSpan.Zero;

        /// <summary>
        /// Stores a distance, not a moment: a date ten days back gives minus ten days, and an hour
        /// later the clock reads an hour past that date. A date without an offset is taken as local
        /// time.
        /// </summary>
        public void Set(string date) => _ahead = DateTimeOffset.Parse(date, CultureInfo.InvariantCulture) - DateTimeOffset.UtcNow;

        public override DateTimeOffset GetUtcNow() => DateTimeOffset.UtcNow + _ahead;
    }
}
