using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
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
/// The services the game talks to, for this machine alone: gRPC over TLS, and plain HTTP for the files it hands out.
/// It lives in the game's own process or in one of its own.
/// </summary>
public sealed class GameServer : IAsyncDisposable
{
    /// <summary>In the server's folder: the only root that its certificate hangs on.</summary>
    public const string RootsFile = "roots.pem";

    /// <summary>The header in which each call brings <see cref="ServerOptions.DoorWord"/>.</summary>
    public const string DoorHeader = "x-door-word";

    /// <summary>What the outside services answer when they have no room to write; HTTP has the same number.</summary>
    public const string DiskFull = "507";

    // Below the ports that systems hand out by themselves, so that a port once chosen is likely to be free again.
    private const int FirstFilePort = 20000;
    private const int FilePorts = 12000;

    private readonly WebApplication _app;
    private readonly X509Certificate2 _certificate;

    private GameServer(WebApplication app, string address, X509Certificate2 certificate, string root)
    {
        (_app, _certificate) = (app, certificate);
        (Address, Root) = (address, root);
    }

    /// <summary>Host and port of the game server.</summary>
    public string Address { get; }

    /// <summary>What <see cref="RootsFile"/> held at the start: the player's folder may be tidied up while he plays.</summary>
    public string Root { get; }

    /// <summary>What damage has cost, from its discovery until <see cref="ForgetLoss"/>: the player should hear of it.</summary>
    public Task<Restored?> FindLoss() => Db.Transaction(() => Task.FromResult(Db.Restored));

    /// <summary>The player has read it.</summary>
    public Task ForgetLoss() => Db.Transaction(() => Task.FromResult(Db.ForgetLoss()));

    private Database Db => _app.Services.GetRequiredService<Database>();

    /// <summary>
    /// For a device whose custom token is lost, or opens nothing here: one that opens the account of its sign-in, or else
    /// that of whoever played last. Only the process that holds the server, and so its files, can ask for it.
    /// </summary>
    /// <param name="token">As the device has it, which keeps it; empty when it is lost.</param>
    /// <param name="signIn">The user of the sign-in service; empty without one.</param>
    /// <param name="leavers">Public ids of those who want no account any more.</param>
    /// <returns>Null when the token is good, or nobody is known.</returns>
    public Task<string?> MendToken(string token, string signIn, IEnumerable<string> leavers) => Db.Transaction(() =>
    {
        if (Tokens.Find(Db, token, TokenKind.Custom, now: 0) is { User: not 0, Deleted: false })
            return Task.FromResult<string?>(null);
        var user = Db.Value<long>("SELECT id FROM users LEFT JOIN logins ON user = id " +
            "WHERE deleted IS NULL AND last_login IS NOT NULL AND instr($2, public_id) = 0 " +
            "ORDER BY sign_in IS $1 DESC, turn DESC, last_login DESC LIMIT 1", signIn, string.Join(' ', leavers));
        if (user == 0)
            return Task.FromResult<string?>(null);
        if (token.Length == 0)
            token = Tokens.New();
        Tokens.Add(Db, token, TokenKind.Custom, user);
        return Task.FromResult<string?>(token);
    });

    /// <summary>Returns when the server answers.</summary>
    public static async Task<GameServer> StartAsync(ServerOptions options)
    {
        PrivateFiles.Prepare(options.Folder);
        GameMarshallers.Factory.Initialize(options.PassPhrase, GameMarshallers.PackAbove);
        // Each of these costs about as long as building the host: side by side.
        var opening = Task.Run(() => new Database(Path.Combine(options.Folder, "players.db"), options.Log, options.Unsaved));
        var root = "";
        // The context reads everything that the system trusts, for a certificate that hangs on nothing of it.
        var certificate = Task.Run(() =>
        {
            (var own, root) = LoopbackCertificate.LoadOrMake(options.Folder, options.Clock);
            return SslStreamCertificateContext.Create(own, null, offline: true);
        });

        var app = Build(options, opening, certificate);
        try
        {
            await Task.WhenAll(opening, certificate);
            app.Services.GetRequiredService<Database>(); // the services' own from here on, and closed with them
            await app.StartAsync();
            var addresses = app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses;
            app.Services.GetRequiredService<MasterFiles>().BaseAddress = addresses.Single(static address => address.StartsWith("http://", StringComparison.Ordinal));
            return new GameServer(app, addresses.Single(static address => address.StartsWith("https://", StringComparison.Ordinal))["https://".Length..], (await certificate).TargetCertificate, root);
        }
        catch
        {
            // What stays open would keep the next try from the files.
            await app.DisposeAsync();
            if (opening.IsCompletedSuccessfully)
                (await opening).Dispose();
            if (certificate.IsCompletedSuccessfully)
                (await certificate).TargetCertificate.Dispose();
            throw;
        }
    }

    private static WebApplication Build(ServerOptions options, Task<Database> opening, Task<SslStreamCertificateContext> certificate)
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
                    OnConnection = async _ => new SslServerAuthenticationOptions { ServerCertificateContext = await certificate },
                });
            });
            kestrel.Listen(IPAddress.Loopback, FilePort(options.Folder), static listen => listen.Protocols = HttpProtocols.Http1);
        });
        AddServices(builder.Services, options, opening);

        var app = builder.Build();
        MapServices(app);
        app.MapGet(MasterFiles.Route, app.Services.GetRequiredService<MasterFiles>().Send);
        // Made with the first call: a start without one need not wait for it.
        app.Map(PlatformDesk.Route, http => http.RequestServices.GetRequiredService<PlatformDesk>().Serve(http));
        return app;
    }

    /// <summary>The same at every start when it can be had: the game knows its copies of the files by their whole address.</summary>
    private static int FilePort(string folder)
    {
        var port = FirstFilePort + BitConverter.ToUInt16(SHA256.HashData(Encoding.UTF8.GetBytes(Path.GetFullPath(folder)))) % FilePorts;
        try
        {
            using var free = new TcpListener(IPAddress.Loopback, port);
            free.Start();
            return port;
        }
        catch (SocketException)
        {
            return 0;
        }
    }

    private static void AddServices(IServiceCollection services, ServerOptions options, Task<Database> opening)
    {
        services.AddRoutingCore();
        services.AddGrpc(grpc =>
        {
            grpc.MaxReceiveMessageSize = DefaultMarshallerFactory.MaxPayloadSize;
            grpc.MaxSendMessageSize = DefaultMarshallerFactory.MaxPayloadSize;
            grpc.Interceptors.Add<CallPipeline>();
        });
        // The host's own lifetime would take the signals that end the game.
        services.AddSingleton<IHostLifetime, GuestLifetime>();
        services.Configure<HostOptions>(static host => host.ShutdownTimeout = TimeSpan.FromSeconds(1));
        services.AddSingleton(options);
        services.AddSingleton<MasterFiles>();
        services.AddSingleton<Seasons>();
        services.AddSingleton<SeasonRewards>();
        services.AddSingleton(_ => opening.GetAwaiter().GetResult());
        services.AddSingleton<IPlatform>(provider => options.Platform ?? new LocalPlatform(provider.GetRequiredService<Database>()));
        services.AddSingleton<PlatformDesk>();
        services.AddSingleton<Goods>();
        services.AddSingleton<CallPipeline>();
        services.AddSingleton<AuthService>();
        services.AddSingleton<DataService>();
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
        app.MapGrpcService<DataService>();
        app.MapGrpcService<GiftService>();
        app.MapGrpcService<HealthService>();
        app.MapGrpcService<MasterService>();
        app.MapGrpcService<MigrationService>();
        app.MapGrpcService<RankService>();
        app.MapGrpcService<ShopService>();
        app.MapGrpcService<SystemService>();
    }

    private sealed class GuestLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }

    public async ValueTask DisposeAsync()
    {
        await _app.StopAsync();
        await _app.DisposeAsync();
        _certificate.Dispose(); // Windows and macOS keep its key in a file until then
    }
}
