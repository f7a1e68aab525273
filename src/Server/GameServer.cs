using System.Net;
using System.Net.Security;
using System.Security.Cryptography.X509Certificates;
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Emberwatch.Server.Persistence;
using Emberwatch.Server.Platform;
using Emberwatch.Server.Services;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Qel.Network;

namespace Emberwatch.Server;

/// <summary>
/// The game's backend on the loopback interface: gRPC and HTTPS. Runs inside the game's process or standalone.
/// </summary>
public sealed class GameServer : IAsyncDisposable
{
    /// <summary>Name of the root certificate (PEM) in <see cref="ServerOptions.Folder"/>. Clients trust no other root.</summary>
    public const string RootCertificateFile = "roots.pem";

    /// <summary>Request header with the launch token, see <see cref="ServerOptions.LaunchToken"/>.</summary>
    public const string LaunchTokenHeader = "x-launch-token";

    /// <summary>Result code of the platform service when the disk is full, like HTTP 507 (Insufficient Storage).</summary>
    public const string DiskFullCode = "507";

    private readonly WebApplication _app;
    private readonly X509Certificate2 _certificate;

    private GameServer(WebApplication app, string address, X509Certificate2 certificate, string rootCertificate)
    {
        (_app, _certificate) = (app, certificate);
        (Address, RootCertificate) = (address, rootCertificate);
    }

    /// <summary>Host and port of the game server.</summary>
    public string Address { get; }

    /// <summary>
    /// Root certificate in PEM format. Clients get it from here because
    /// <see cref="RootCertificateFile"/> may be deleted while the game runs.
    /// </summary>
    public string RootCertificate { get; }

    /// <summary>Returns data loss that hasn't been reported to the player yet; null if there is none.</summary>
    public Task<DataLoss?> FindDataLossAsync() => Db.Transaction(() => Task.FromResult(Db.FindDataLoss()));

    /// <summary>Call this once the player has read the message about the data loss.</summary>
    public Task ClearDataLossAsync() => Db.Transaction(() => Task.FromResult(Db.ClearDataLoss()));

    private Database Db => _app.Services.GetRequiredService<Database>();

    /// <summary>
    /// Restores a device's access to its account if the custom token is lost or unknown to this server. Selects the account of
    /// the device's sign-in, or else the account that logged in last. Clients can't call this.
    /// </summary>
    /// <param name="token">The device's custom token, which becomes valid if possible; empty if lost.</param>
    /// <param name="signInUserId">User id at the sign-in service; empty if not signed in.</param>
    /// <param name="pendingDeletionIds">Public ids of accounts that are about to be deleted. They are skipped.</param>
    /// <returns>Null if <paramref name="token"/> is already valid, or if there is no account.</returns>
    public Task<string?> RepairCustomTokenAsync(string token, string signInUserId, IEnumerable<string> pendingDeletionIds) => Db.Transaction(() =>
    {
        if (Tokens.FindUser(Db, token, TokenKind.Custom, now: 0) is { User: not 0, Deleted: false })
            return Task.FromResult<string?>(null);
        var user = Db.Value<long>("SELECT id FROM users LEFT JOIN logins ON user = id " +
            "WHERE deleted IS NULL AND last_login IS NOT NULL AND instr($2, public_id) = 0 " +
            "ORDER BY sign_in IS $1 DESC, turn DESC, last_login DESC LIMIT 1", signInUserId, string.Join(' ', pendingDeletionIds));
        if (user == 0)
            return Task.FromResult<string?>(null);
        if (token.Length == 0)
            token = Tokens.New();
        Tokens.Add(Db, token, TokenKind.Custom, user);
        return Task.FromResult<string?>(token);
    });

    /// <summary>Completes when the server accepts connections.</summary>
    public static async Task<GameServer> StartAsync(ServerOptions options)
    {
        PrivateFiles.PrepareFolder(options.Folder);
        GameMarshallers.Factory.Initialize(options.PassPhrase, GameMarshallers.CompressionThreshold);
        // Opening the database and loading the certificate each take
        // about as long as building the host: run all three in parallel.
        var databaseTask = Task.Run(() => new Database(Path.Combine(options.Folder, "players.db"), options.Log));
        var root = "";
        // Creating the TLS context is slow: it reads all root certificates that the system trusts.
        var certificateTask = Task.Run(() =>
        {
            (var serverCertificate, root) = LoopbackCertificate.LoadOrCreate(options.Folder, options.Clock);
            return SslStreamCertificateContext.Create(serverCertificate, null, offline: true);
        });

        var app = Build(options, databaseTask, certificateTask);
        try
        {
            await Task.WhenAll(databaseTask, certificateTask);
            app.Services.GetRequiredService<Database>(); // the container only disposes services that it has resolved
            await app.StartAsync();
            var address = app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.Single();
            return new GameServer(app, address["https://".Length..], (await certificateTask).TargetCertificate, root);
        }
        catch
        {
            // Close all files, or the next attempt to start can't open them.
            await app.DisposeAsync();
            if (databaseTask.IsCompletedSuccessfully)
                (await databaseTask).Dispose();
            if (certificateTask.IsCompletedSuccessfully)
                (await certificateTask).TargetCertificate.Dispose();
            throw;
        }
    }

    private static WebApplication Build(ServerOptions options, Task<Database> databaseTask, Task<SslStreamCertificateContext> certificateTask)
    {
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions { ApplicationName = "Emberwatch.Server" });
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            kestrel.Limits.MaxRequestBodySize = DefaultMarshallerFactory.MaxPayloadSize;
            kestrel.Listen(IPAddress.Loopback, options.Port, listen =>
            {
                listen.Protocols = HttpProtocols.Http1AndHttp2;
                listen.UseHttps(new TlsHandshakeCallbackOptions
                {
                    OnConnection = async _ => new SslServerAuthenticationOptions { ServerCertificateContext = await certificateTask },
                });
            });
        });
        AddServices(builder.Services, options, databaseTask);

        var app = builder.Build();
        MapServices(app);
        app.MapGet(MasterFiles.Route, app.Services.GetRequiredService<MasterFiles>().HandleDownload);
        // Resolve the handler for each request: resolving it here would wait until the database is open.
        app.Map(PlatformRequestHandler.Route, http => http.RequestServices.GetRequiredService<PlatformRequestHandler>().HandleAsync(http));
        return app;
    }

    private static void AddServices(IServiceCollection services, ServerOptions options, Task<Database> databaseTask)
    {
        services.AddRoutingCore();
        services.AddGrpc(grpc =>
        {
            grpc.MaxReceiveMessageSize = DefaultMarshallerFactory.MaxPayloadSize;
            grpc.MaxSendMessageSize = DefaultMarshallerFactory.MaxPayloadSize;
            grpc.Interceptors.Add<CallInterceptor>();
        });
        // Replace the default host lifetime, which would intercept Ctrl+C and SIGTERM, so that they wouldn't end the game.
        services.AddSingleton<IHostLifetime, PassiveHostLifetime>();
        services.Configure<HostOptions>(static host => host.ShutdownTimeout = TimeSpan.FromSeconds(1));
        services.AddSingleton(options);
        services.AddSingleton<MasterFiles>();
        services.AddSingleton<Seasons>();
        services.AddSingleton<SeasonRewards>();
        services.AddSingleton(_ => databaseTask.GetAwaiter().GetResult());
        services.AddSingleton<IPlatform>(provider => options.Platform ?? new LocalPlatform(provider.GetRequiredService<Database>()));
        services.AddSingleton<PlatformRequestHandler>();
        services.AddSingleton<PurchaseDelivery>();
        services.AddSingleton<CallInterceptor>();
        services.AddSingleton<AuthService>();
        services.AddSingleton<PlayerDataService>();
        services.AddSingleton<GiftService>();
        services.AddSingleton<HealthService>();
        services.AddSingleton<MasterService>();
        services.AddSingleton<MigrationService>();
        services.AddSingleton<RankService>();
        services.AddSingleton<ShopService>();
        services.AddSingleton<SystemService>();
    }

    private static void MapServices(WebApplication app)
    {
        app.MapGrpcService<AuthService>();
        app.MapGrpcService<PlayerDataService>();
        app.MapGrpcService<GiftService>();
        app.MapGrpcService<HealthService>();
        app.MapGrpcService<MasterService>();
        app.MapGrpcService<MigrationService>();
        app.MapGrpcService<RankService>();
        app.MapGrpcService<ShopService>();
        app.MapGrpcService<SystemService>();
    }

    private sealed class PassiveHostLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }

    public async ValueTask DisposeAsync()
    {
        await _app.StopAsync();
        await _app.DisposeAsync();
        _certificate.Dispose(); // on Windows and macOS, this deletes the temporary key file
    }
}
