using Emberwatch.Server;
using Grpc.Core;
using Qel.Common.Network;
using Qel.Network;
using Qel.Network.Utils;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>
/// Runs the game server and the platform service inside the game's process, unless <see cref="NetSettings.Endpoint"/>
/// names a remote server. No other class of the game references the server project.
/// </summary>
public static partial class LocalServices
{
    /// <summary>Header that carries <see cref="NetSettings.LaunchToken"/>.</summary>
    public const string LaunchTokenHeader = Emberwatch.Server.GameServer.LaunchTokenHeader;

    private const int TlsPort = 443;

    private static Task<GameServer>? s_serverTask;
    private static Task s_shutdownTask = Task.CompletedTask;
    private static bool s_isStopped;

    private static string s_rootCertificates = "";

    /// <summary>Modifies the server's options before each start. For tests.</summary>
    internal static Func<ServerOptions, ServerOptions>? ConfigureOptions { get; set; }

    /// <summary>Host and port of the game server. Blocks while the local server is starting.</summary>
    public static string ServerAddress => NetSettings.Current.Endpoint is { Length: > 0 } endpoint
        ? endpoint.Contains(':', StringComparison.Ordinal) ? endpoint : $"{endpoint}:{TlsPort}"
        : (s_isStopped ? s_serverTask! : Start()).GetAwaiter().GetResult().Address;

    /// <summary>
    /// Trusted root certificates for the game server, in PEM format. If empty, the system's certificates are used.
    /// </summary>
    public static string RootCertificates
    {
        get
        {
            if (NetSettings.Current.Endpoint.Length == 0)
                return s_rootCertificates;
            try
            {
                return FileUtils.LoadTextFromStreamingAssetsFile(Emberwatch.Server.GameServer.RootCertificateFile);
            }
            catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
            {
                return ""; // no certificate file: use the system's root certificates
            }
        }
    }

    /// <summary>Whether a URL points to the game server. Doesn't start the server.</summary>
    public static bool IsGameServer(Uri address) =>
        (NetSettings.Current.Endpoint.Length > 0 || s_serverTask is { IsCompletedSuccessfully: true }) && address.Authority == new Uri("https://" + ServerAddress).Authority;

    /// <summary>Starts the services in the background, so that they are ready for the first call.</summary>
    public static void StartInBackground()
    {
        if (NetSettings.Current.Endpoint.Length == 0)
            _ = Start();
    }

    /// <summary>Stops the services and cancels all calls. New calls fail until <see cref="StartInBackground"/> restarts the services.</summary>
    public static async Task StopAsync()
    {
        ApiBase<Api>.Disconnect();
        if (!s_isStopped && s_serverTask is { IsFaulted: false } server)
        {
            s_isStopped = true;
            // Run this on the thread pool: the main thread may be blocked by a restart, which waits for this shutdown.
            s_shutdownTask = Task.Run(async () => await (await server).DisposeAsync());
        }
        await s_shutdownTask;
    }

    private static Task<GameServer> Start()
    {
        if (!s_isStopped && s_serverTask is { IsFaulted: false })
            return s_serverTask;
        var options = new ServerOptions
        {
            Folder = Storage.GetPath("services"),
            PassPhrase = NetSettings.Current.PassPhrase,
            LaunchToken = NetSettings.Current.LaunchToken,
            Clock = ServerTime.Clock,
            AppId = TarnSettings.AppId.ToString(),
            AppKey = TarnSettings.AppKey ?? "",
            AppSecret = TarnSettings.AppSecret ?? "",
            FindSimulatedPlatformFailure = FindSimulatedFailure,
            GetMaintenance = static () => s_simulatedMaintenance,
            Log = static line => Log.Error("Server", line),
        };
        options = ConfigureOptions?.Invoke(options) ?? options;
        // Copy the previous server's shutdown task: the field may have changed when the lambda below runs.
        var previousShutdown = s_shutdownTask;
        // Run this on the thread pool: the main thread may be blocked by a call, which waits for the server to start.
        s_serverTask = Task.Run(async () =>
        {
            await Task.WhenAny(previousShutdown); // wait for the previous server's shutdown: only one server may have the files open
            try
            {
                var server = await Emberwatch.Server.GameServer.StartAsync(options);
                s_rootCertificates = server.RootCertificate;
                WarmUpAsync(server.Address).Forget();
                return server;
            }
            catch (Exception error)
            {
                // Log the error here: possibly no caller awaits this task yet, and the next start may fail differently.
                Log.Error("Server", $"The services can't start in {options.Folder}: {error}");
                throw;
            }
        });
        s_isStopped = false;
        return s_serverTask;
    }

    /// <summary>Warms up client and server, because the first call of each kind is slow (JIT compilation).</summary>
    private static async Task WarmUpAsync(string address)
    {
        try
        {
            using var channel = Transport.CreateChannel(address, s_rootCertificates, null);
            await new Qels.Common.Proto.Api.System.SystemClient(channel).CheckAsync(new Qels.Common.Proto.Api.SystemCheckRequest());
            await DeviceServiceClient.PostToAsync("https://" + address, "/store/products", ("products", ""));
        }
        catch (Exception error) when (error is DeviceServiceException or RpcException)
        {
            // Ignore the error: the services were stopped in the meantime.
        }
    }
}
