using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Qel.Network;
using Proto = Qels.Common.Proto.Api;

namespace Qel.Common.Network;

/// <summary>gRPC client of the game server. The nested classes contain a method for each remote call.</summary>
public sealed partial class Api : ApiBase<Api>
{
    private static string? _inReviewHost;

    public static readonly ApiCallOption DisableIndicator = new(disableOnStartApi: true, disableOnEndApi: true);
    public static readonly ApiCallOption DisableBlockingAndIndicator = new(false, true, true, true, true);

    private readonly Dictionary<string, string> _customHeader = new(3);
    private readonly Empty _emptyRequest = new();
    private int _keepAliveTime = 60000;
    private int _keepAliveTimeout = 5000;

    private Proto.Auth.AuthClient? _authClient;
    private Proto.Data.DataClient? _dataClient;
    private Proto.Gift.GiftClient? _giftClient;
    private Proto.Health.HealthClient? _healthClient;
    private Proto.Master.MasterClient? _masterClient;
    private Proto.Migration.MigrationClient? _migrationClient;
    private Proto.Shop.ShopClient? _shopClient;
    private Proto.System.SystemClient? _systemClient;
    private Proto.Rank.RankClient? _rankClient;

    /// <summary>Creates the marshallers, which serialize, compress and encrypt the messages.</summary>
    public static IMarshallerFactory MarshallerFactory => GameMarshallers.Factory;

    protected override bool EnableKeepAlive => true;
    protected override int KeepAliveTime => _keepAliveTime;
    protected override int KeepAliveTimeout => _keepAliveTimeout;

    protected override void Initialize()
    {
        base.Initialize();
        MarshallerFactory.Initialize(GetA(), GameMarshallers.CompressionThreshold);
        SetDefaultErrorHandler(new ApiErrorHandler());
        _inReviewHost = null;
    }

    /// <summary>Pass phrase for encrypting the messages to and from the server.</summary>
    private static string GetA() => NetSettings.Current.PassPhrase;

    protected override string GetHost() => string.IsNullOrEmpty(_inReviewHost) ? LocalServices.ServerAddress : _inReviewHost;

    protected override string GetSSLRootCertificates() => LocalServices.RootCertificates;

    /// <summary>Connects a build that is under app store review to another server.</summary>
    public static void ChangeInReviewHost(string host)
    {
        // Only accept an allowed host, because all later calls send the player's token to this host.
        var allowed = NetSettings.Current.AllowedReviewHosts;
        if (!IsHostAndPort(host) || (allowed.Count > 0 && !allowed.Contains(host)))
        {
            Log.Warning("API", $"The server sent the review host \"{host}\", which is not allowed: keeping the current host.");
            return;
        }
        _inReviewHost = host;
        ChangeHost();
    }

    private static bool IsHostAndPort(string host) =>
        Uri.TryCreate("https://" + host, UriKind.Absolute, out var uri)
        && host.LastIndexOf(':') is > 0 and var colon && ushort.TryParse(host.AsSpan(colon + 1), out var port) && port == uri.Port
        && uri is { UserInfo: "", PathAndQuery: "/", Fragment: "" } && !host.EndsWith('/');

    public static void ChangeKeepAliveSetting(int keepAliveTime, int keepAliveTimeout)
    {
        var api = Instance;
        if (api._keepAliveTime == keepAliveTime && api._keepAliveTimeout == keepAliveTimeout)
            return;
        (api._keepAliveTime, api._keepAliveTimeout) = (keepAliveTime, keepAliveTimeout);
        api.LogInfo($"ChangeKeepAliveSetting keepAliveTime:{keepAliveTime} keepAliveTimeout:{keepAliveTimeout}");
        api.ShutdownChannel();
    }

    protected override Dictionary<string, string> CreateCustomHeader(string serviceName, string methodName)
    {
        _customHeader["x-ad-id"] = "";
        _customHeader["x-seed-id"] = "";
        _customHeader["x-adjust-adid"] = "";
        return _customHeader;
    }

    /// <summary>Logs nothing: the error handler informs the player, and a failed call is no bug in the game.</summary>
    protected override void ApiErrorLog(string apiName, IMessage request, IApiError apiError, Metadata header) { }

    /// <summary>Opens the connection and tests it with a call that bypasses the queue and the error handler.</summary>
    public static async Task WarmupAsync(CancellationToken ct = default)
    {
        var api = Instance;
        api.LogInfo("START Warmup");
        var client = new Proto.System.SystemClient(api.GetChannel());
        var header = new Metadata { { api.AppVersionHeaderKey, api.GetAppVersion() } };
        var isSuccess = await Task.Run(async () =>
        {
            using var call = client.CheckAsync(new Proto.SystemCheckRequest(), header, cancellationToken: ct);
            await call.ResponseHeadersAsync;
            try
            {
                await call.ResponseAsync;
                return true;
            }
            catch (RpcException e) when (e.Status.DebugException is null && !ct.IsCancellationRequested)
            {
                return false; // the server was reached, but returned an error; the next call will report it
            }
        }, CancellationToken.None);
        if (isSuccess)
            api.LogInfo("SUCCESS Warmup");
        api.LogInfo("END Warmup");
    }

    private Proto.Auth.AuthClient GetAuthClient() => _authClient ??= new(GetChannel());
    private Proto.Data.DataClient GetDataClient() => _dataClient ??= new(GetChannel());
    private Proto.Gift.GiftClient GetGiftClient() => _giftClient ??= new(GetChannel());
    private Proto.Health.HealthClient GetHealthClient() => _healthClient ??= new(GetChannel());
    private Proto.Master.MasterClient GetMasterClient() => _masterClient ??= new(GetChannel());
    private Proto.Migration.MigrationClient GetMigrationClient() => _migrationClient ??= new(GetChannel());
    private Proto.Shop.ShopClient GetShopClient() => _shopClient ??= new(GetChannel());
    private Proto.System.SystemClient GetSystemClient() => _systemClient ??= new(GetChannel());
    private Proto.Rank.RankClient GetRankClient() => _rankClient ??= new(GetChannel());

    protected override void ReleaseServiceClient()
    {
        _authClient = null;
        _dataClient = null;
        _giftClient = null;
        _healthClient = null;
        _masterClient = null;
        _migrationClient = null;
        _shopClient = null;
        _systemClient = null;
        _rankClient = null;
    }
}
