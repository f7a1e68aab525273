using System.Globalization;
using Emberwatch.Server;
using Grpc.Core;
using Qel.Common.Network;
using Qel.Network;
using Qel.Network.Utils;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>
/// The services that the game brings along, running in its own process. Nothing else in the game knows them: with an
/// endpoint in the settings they never start, and everything works the same.
/// </summary>
public static partial class LocalServices
{
    /// <summary>Brings <see cref="NetSettings.DoorWord"/> to the services.</summary>
    public const string DoorHeader = Emberwatch.Server.GameServer.DoorHeader;

    private const int TlsPort = 443;

    private static Task<GameServer>? s_server;
    private static Task s_closed = Task.CompletedTask;
    private static bool s_isClosed;

    private static string s_roots = "";

    /// <summary>Has the last word on how the services run, from their next start on.</summary>
    internal static Func<ServerOptions, ServerOptions>? Adjust { get; set; }

    /// <summary>Host and port of the game server. Waits for the game's own one when it is still starting.</summary>
    public static string GameServer => NetSettings.Current.Endpoint is { Length: > 0 } endpoint
        ? endpoint.Contains(':', StringComparison.Ordinal) ? endpoint : $"{endpoint}:{TlsPort}"
        : (s_isClosed ? s_server! : Start()).GetAwaiter().GetResult().Address;

    /// <summary>The only authorities that the services' certificate may hang on, as PEM text. Empty: those of the system.</summary>
    public static string Roots
    {
        get
        {
            if (NetSettings.Current.Endpoint.Length == 0)
                return s_roots;
            try
            {
                return FileUtils.LoadTextFromStreamingAssetsFile(Emberwatch.Server.GameServer.RootsFile);
            }
            catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
            {
                return ""; // a server elsewhere with a certificate that the system trusts
            }
        }
    }

    /// <summary>Whether this address leads to the same host as the game server's. Starts nothing.</summary>
    public static bool IsOwn(Uri address) =>
        (NetSettings.Current.Endpoint.Length > 0 || s_server is { IsCompletedSuccessfully: true }) && address.Authority == new Uri("https://" + GameServer).Authority;

    /// <summary>Begins early, so that the services stand when the first call goes out. Costs the caller nothing.</summary>
    public static void Begin()
    {
        if (NetSettings.Current.Endpoint.Length == 0)
            _ = Start();
    }

    /// <summary>Ends the services, and all calls to them. Who still calls finds nobody; they stand again after <see cref="Begin"/>.</summary>
    public static async Task StopAsync()
    {
        ApiBase<Api>.Disconnect();
        if (!s_isClosed && s_server is { IsFaulted: false } server)
        {
            s_isClosed = true;
            // On threads of its own: who starts them again may hold the main thread until this has ended.
            s_closed = Task.Run(async () => await (await server).DisposeAsync());
        }
        await s_closed;
    }

    private static Task<GameServer> Start()
    {
        if (!s_isClosed && s_server is { IsFaulted: false })
            return s_server;
        var options = new ServerOptions
        {
            Folder = Storage.PathOf("services"),
            PassPhrase = NetSettings.Current.PassPhrase,
            DoorWord = NetSettings.Current.DoorWord,
            Clock = ServerTime.Clock,
            AppId = TarnSettings.AppId.ToString(CultureInfo.InvariantCulture),
            AppKey = TarnSettings.AppKey ?? "",
            AppSecret = TarnSettings.AppSecret ?? "",
            Trouble = Mishap,
            Notice = static () => s_notice,
            Log = static line => Log.Error("Server", line),
            Unsaved = static () => MainThread.Post(static () => WarnUnsaved().Forget()),
        };
        options = Adjust?.Invoke(options) ?? options;
        var earlier = s_closed; // by the time this begins somebody may be closing these ones already, and wait for them
        // On threads of its own: the client may wait for it with the main thread in its hands.
        s_server = Task.Run(async () =>
        {
            await Task.WhenAny(earlier); // the files are one's alone
            try
            {
                var server = await Emberwatch.Server.GameServer.StartAsync(options);
                s_roots = server.Root;
                Rehearse(server.Address).Forget();
                return server;
            }
            catch (Exception error)
            {
                // Here, for nobody may be waiting yet, and the next try may fail for another reason.
                Log.Error("Server", $"The services can't start in {options.Folder}: {error}");
                throw;
            }
        });
        s_isClosed = false;
        return s_server;
    }

    /// <summary>
    /// The first call of each kind has the code of both ends compiled, which takes longer than starting the services. Made
    /// while the window opens, nobody waits for it.
    /// </summary>
    private static async Task Rehearse(string address)
    {
        try
        {
            using var channel = Transport.Open(address, s_roots, null);
            await new Qels.Common.Proto.Api.System.SystemClient(channel).CheckAsync(new Qels.Common.Proto.Api.SystemCheckRequest());
            await DeviceService.PostToAsync("https://" + address, "/store/products", ("products", ""));
        }
        catch (Exception error) when (error is DeviceServiceException or RpcException)
        {
            // The services ended before anybody needed them.
        }
    }
}
