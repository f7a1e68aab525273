using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Emberwatch.Engine;
using Grpc.Core;
using Grpc.Net.Client;

namespace Qel.Network;

public abstract partial class ApiBase<T>
{
    protected const string KeepAliveTimeOption = "grpc.keepalive_time_ms";
    protected const string KeepAliveTimeoutOption = "grpc.keepalive_timeout_ms";

    private GrpcChannel? _channel;

    // Kept as given: the library drops the usual port from its own text, and ChangeHost compares.
    private string _channelTarget = "";

    // As the last attempt found it.
    private ConnectivityState _channelState;

    protected virtual bool EnableKeepAlive => false;

    /// <summary>Milliseconds between two signs of life.</summary>
    protected virtual int KeepAliveTime => 60000;

    /// <summary>Milliseconds after which a sign of life without an answer ends the connection.</summary>
    protected virtual int KeepAliveTimeout => 5000;

    /// <summary>Host and port of the game server.</summary>
    protected virtual string? GetHost() => null;

    /// <summary>The only authorities that the connection trusts, as PEM text. None or empty: those of the system.</summary>
    protected virtual string? GetSSLRootCertificates() => null;

    /// <summary>Called after the channel ended: clients made on it are of no more use.</summary>
    protected virtual void ReleaseServiceClient() { }

    protected virtual IReadOnlyList<KeyValuePair<string, int>>? GetChannelOptions() =>
        EnableKeepAlive ? CreateKeepAliveChannelOptions() : null;

    protected virtual IReadOnlyList<KeyValuePair<string, int>>? CreateKeepAliveChannelOptions() => KeepAliveTime < 1 ? null :
    [
        new(KeepAliveTimeOption, KeepAliveTime),
        new(KeepAliveTimeoutOption, KeepAliveTimeout),
        new("grpc.keepalive_permit_without_calls", 1),
        new("grpc.http2.max_pings_without_data", 0),
    ];

    protected virtual GrpcChannel GetChannel()
    {
        if (_channel is not null)
            return _channel;
        LogInfo("START GetChannel");
        var target = GetHost() ?? throw new InvalidOperationException("The game server has no address.");
        // Given a client instead of its handler, the library leaves reconnecting to it: after a failure its own pauses would
        // make the next attempts fail unsent, though the server may be back.
        var client = new HttpClient(CreateHandler(target, GetSSLRootCertificates(), GetChannelOptions())) { Timeout = Timeout.InfiniteTimeSpan };
        _channel = GrpcChannel.ForAddress("https://" + target, new GrpcChannelOptions
        {
            HttpClient = client,
            DisposeHttpClient = true,
            MaxReceiveMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
            MaxSendMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
        });
        _channelTarget = target;
        _channelState = ConnectivityState.Idle;
        LogInfo($"SUCCESS GetChannel [ {target} ]");
        return _channel;
    }

    protected virtual void ShutdownChannel()
    {
        if (_channel is null)
            return;
        LogInfo("START ShutdownChannel");
        var target = _channelTarget;
        _channel.Dispose();
        _channel = null;
        ReleaseServiceClient();
        LogInfo($"SUCCESS ShutdownChannel [ {target} ]");
    }

    /// <summary>Moves to the host that <see cref="GetHost"/> names now; the next call connects to it.</summary>
    public static void ChangeHost()
    {
        var api = Instance;
        if (api._channel is null || api._channelTarget == api.GetHost())
            return;
        api.LogInfo("START ChangeHost");
        var (old, next) = (api._channelTarget, api.GetHost());
        api.ShutdownChannel();
        api.LogInfo($"SUCCESS ChangeHost [ {old} => {next} ]");
    }

    private SocketsHttpHandler CreateHandler(string target, string? roots, IReadOnlyList<KeyValuePair<string, int>>? options)
    {
        var handler = new SocketsHttpHandler { EnableMultipleHttp2Connections = true, UseProxy = !Transport.IsLoopback(target) };
        if (string.IsNullOrWhiteSpace(roots))
            Log.Warning(Tag, "No root certificates of its own: the game server is trusted as the system trusts.");
        else
            handler.SslOptions.CertificateChainPolicy = TrustOnly(roots);
        foreach (var (name, milliseconds) in options ?? [])
            if (name == KeepAliveTimeOption)
                handler.KeepAlivePingDelay = Ping(milliseconds);
            else if (name == KeepAliveTimeoutOption)
                handler.KeepAlivePingTimeout = Ping(milliseconds);
        return handler;

        // The handler refuses anything under a second.
        static TimeSpan Ping(int milliseconds) => TimeSpan.FromMilliseconds(Math.Max(milliseconds, 1000));
    }

    private static X509ChainPolicy TrustOnly(string roots)
    {
        var policy = new X509ChainPolicy { TrustMode = X509ChainTrustMode.CustomRootTrust, RevocationMode = X509RevocationMode.NoCheck };
        try
        {
            policy.CustomTrustStore.ImportFromPem(roots);
        }
        catch (CryptographicException e)
        {
            throw new InvalidDataException($"The list of root certificates is damaged: {e.Message}", e);
        }
        return policy;
    }
}
