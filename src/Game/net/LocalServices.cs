using System.Globalization;
using Emberwatch.Server;
using Grpc.Core;
using Qel.Common.Network;
using Qel.Network;
using Qel.Network.Utils;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>
/// Runs the game server and the platform's services inside the game's process, unless <see cref="NetSettings.Endpoint"/>
/// names a remote server. No other class of the game references the server project.
/// </summary>
public static partial class LocalServices
{
    /// <summary>Header that carries <see cref="NetSettings.DoorWord"/>.</summary>
    public const string DoorHeader = Emberwatch.Server.GameServer.DoorHeader;

    private const int TlsPort = 443;

    private static Task<GameServer>? s_server;
    private static Task s_closed = Task.CompletedTask;
    private static bool s_isClosed;

    private static string s_roots = "";

    /// <summary>Modifies the server's options before each start. For tests.</summary>
    internal static Func<ServerOptions, ServerOptions>? Adjust { get; set; }

    /// <summary>Host and port of the game server. Blocks while the local server is starting.</summary>
    public static string GameServer => NetSettings.Current.Endpoint is { Length: > 0 } endpoint
        ? endpoint.Contains(':', StringComparison.Ordinal) ? endpoint : $"{endpoint}:{TlsPort}"
        : (s_isClosed ? s_server! : Start()).GetAwaiter().GetResult().Address;

    /// <summary>Trusted root certificates for the game server, in PEM format. Empty: the system's.</summary>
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
                return ""; // a remote server whose certificate the system trusts
            }
        }
    }

    /// <summary>Whether a URL leads to the game server's host. Doesn't start the server.</summary>
    public static bool IsOwn(Uri address) =>
        (NetSettings.Current.Endpoint.Length > 0 || s_server is { IsCompletedSuccessfully: true }) && address.Authority == new Uri("https://" + GameServer).Authority;

    /// <summary>Starts the services in the background, so that they are ready for the first call.</summary>
    public static void Begin()
    {
        if (NetSettings.Current.Endpoint.Length == 0)
            _ = Start();
    }

    /// <summary>Stops the services and cancels all calls. New calls fail until <see cref="Begin"/> restarts the services.</summary>
    public static async Task StopAsync()
    {
        ApiBase<Api>.Disconnect();
        if (!s_isClosed && s_server is { IsFaulted: false } server)
        {
            s_isClosed = true;
            // Run this on the thread pool: the main thread may be blocked by a restart that waits for it.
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
        var earlier = s_closed; // read before the task runs: later, it can be this server's own shutdown
        // Run this on the thread pool: the main thread may be blocked by a call that waits for it.
        s_server = Task.Run(async () =>
        {
            await Task.WhenAny(earlier); // wait for the previous server's shutdown: only one may have the files open
            try
            {
                var server = await Emberwatch.Server.GameServer.StartAsync(options);
                s_roots = server.Root;
                Rehearse(server.Address).Forget();
                return server;
            }
            catch (Exception error)
            {
                // Log it here: possibly nothing awaits this task yet, and a retry may fail for a different reason.
                Log.Error("Server", $"The services can't start in {options.Folder}: {error}");
                throw;
            }
        });
        s_isClosed = false;
        return s_server;
    }

    /// <summary>Warms up client and server: the first call of each kind is slow, because its code is compiled then (JIT).</summary>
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
            // The services were stopped in the meantime.
        }
    }
}
