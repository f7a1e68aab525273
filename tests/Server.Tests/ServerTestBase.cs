using System.Globalization;
using Emberwatch.Engine;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qel.Network.Utils;
using Qels.Common.Proto.Api;

[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Emberwatch.Server.Tests;

/// <summary>Base class that runs a real server and the game's real client. By default, the player confirms every dialog.</summary>
public abstract class ServerTestBase : GameBridge, IDisposable
{
    protected const string PassPhrase = "four+ten*signs";

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-").FullName;
    private GameServer? _server;

    protected ServerTestBase()
    {
        Log.Sink = static (_, _, _) => { };
        HeadlessHost.Reset();
        Storage.Folder = _folder;
        Preferences.Reload();
        Current = this;
        NetSettings.Current = new NetSettings { PassPhrase = PassPhrase, LaunchToken = PassPhrase, StoreUrl = "https://store.example/game" };
    }

    public override string LanguageCode => "en"; // independent of the system language

    protected bool HasUnreportedDataLoss => _server is { } server && Finish(server.FindDataLossAsync()) is not null;

    protected string? RepairToken(string token, string signIn, params string[] deletedPlayers) => Finish(_server!.RepairCustomTokenAsync(token, signIn, deletedPlayers));

    protected string ServerFolder => Path.Combine(_folder, "services");

    protected TestPlatform Platform { get; } = new();

    protected AdjustableClock ServerClock { get; } = new();

    /// <summary>What the player has seen: the texts of dialogs, "title" for each return to the title, and opened URLs.</summary>
    protected List<string> ShownToPlayer { get; } = [];

    /// <summary>Called for each dialog. Returns true to confirm it, false to cancel.</summary>
    protected Func<bool> AnswerDialog { get; set; } = static () => true;

    protected ServerOptions Options => new()
    {
        Folder = ServerFolder,
        PassPhrase = PassPhrase,
        LaunchToken = NetSettings.Current.LaunchToken,
        Clock = ServerClock,
        Platform = Platform,
        Log = static _ => { },
    };

    protected void StartServer(ServerOptions? options = null)
    {
        StopServer();
        _server = Task.Run(() => GameServer.StartAsync(options ?? Options)).GetAwaiter().GetResult();
        ConnectTo(_server.Address);
    }

    protected void ConnectTo(string address)
    {
        NetSettings.Current.Endpoint = address;
        FileUtils.StreamingAssetsPath = ServerFolder;
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        ApiBase<Api>.ChangeHost();
    }

    protected void StopServer()
    {
        if (_server is { } server)
            Task.Run(async () => await server.DisposeAsync()).GetAwaiter().GetResult();
        _server = null;
    }

    /// <summary>
    /// Logs in like a device without a platform: creates an account the first time and uses its custom token from then on.
    /// </summary>
    protected static AuthLoginResponse LogIn()
    {
        const string account = "FirebaseCustomToken", guest = "GuestSignIn";
        if (!Preferences.Has(account))
            Preferences.SetSecret(account, GetResponse(Api.Auth.CreateAsync("")).FirebaseCustomToken);
        if (!Preferences.Has(guest))
            Preferences.SetSecret(guest, TestPlatform.CreateIdToken());
        var login = GetResponse(Api.Auth.LoginAsync(Preferences.GetText(guest), Preferences.GetText(account), "-1"));
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        return login;
    }

    protected static T Finish<T>(Task<T> call) => HeadlessHost.RunUntilCompleted(call, 60);

    /// <summary>Waits for a call that must succeed, and returns its response.</summary>
    protected static TRes GetResponse<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        var request = Finish(call);
        return request.Response ?? throw new InvalidOperationException($"The call failed: {request.Error}");
    }

    protected static SaveRequestData CreateDocument(string category, string data) => new() { MainCategory = category, SubCategory = "none", Data = data };

    protected static long GetTotalGems(LoadMoneyResponse money) => money.PaidDiaAmount + money.FreeDiaAmount;

    public override string GetLocalizedString(string key) => key;

    public override void SetUserInputBlock(bool block) { }

    public override void Restart() => ShownToPlayer.Add("title");

    public override void OpenUrl(string url) => ShownToPlayer.Add(url);

    public override Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct)
    {
        ShownToPlayer.Add($"{title}|{message}|{okText}|{cancelText}");
        return Task.FromResult(AnswerDialog());
    }

    public void Dispose()
    {
        HeadlessHost.Reset();
        CompositionRoot.Reset();
        StopServer();
        SynchronizationContext.SetSynchronizationContext(null);
        Directory.Delete(_folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    /// <summary>A clock that runs on from a date chosen by the test.</summary>
    protected sealed class AdjustableClock : TimeProvider
    {
        private TimeSpan _offset = TimeSpan.Zero;

        public void Set(string date) => _offset = DateTimeOffset.Parse(date, CultureInfo.InvariantCulture) - DateTimeOffset.UtcNow;

        public override DateTimeOffset GetUtcNow() => DateTimeOffset.UtcNow + _offset;
    }
}
