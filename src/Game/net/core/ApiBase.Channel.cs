using Grpc.Core;
using Grpc.Net.Client;

namespace Qel.Network;

public abstract partial class ApiBase<T>
{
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
        new(Transport.KeepAliveTime, KeepAliveTime),
        new(Transport.KeepAliveTimeout, KeepAliveTimeout),
        new("grpc.keepalive_permit_without_calls", 1),
        new("grpc.http2.max_pings_without_data", 0),
    ];

    protected virtual GrpcChannel GetChannel()
    {
        if (_channel is not null)
            return _channel;
        LogInfo("START GetChannel");
        var target = GetHost() ?? throw new InvalidOperationException("The game server has no address.");
        var roots = GetSSLRootCertificates();
        if (string.IsNullOrWhiteSpace(roots))
            Log.Warning(Tag, "No root certificates of its own: the game server is trusted as the system trusts.");
        _channel = Transport.Open(target, roots, GetChannelOptions());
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

    /// <summary>Ends all calls. The next one connects anew.</summary>
    public static void Disconnect()
    {
        EndSession();
        _instance?.ShutdownChannel();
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
}
