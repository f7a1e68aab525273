using Grpc.Core;
using Grpc.Net.Client;

namespace Qel.Network;

public abstract partial class ApiBase<T>
{
    private GrpcChannel? _channel;

    // Host of the open connection, by which ChangeHost detects a change. GrpcChannel.Target can't be compared, because it omits
    // the default port.
    private string _channelTarget = "";

    // For the log only: whether the server could be reached in the last attempt.
    private ConnectivityState _channelState;

    protected virtual bool EnableKeepAlive => false;

    /// <summary>Milliseconds between keep-alive pings.</summary>
    protected virtual int KeepAliveTime => 60000;

    /// <summary>Milliseconds to wait for the reply to a keep-alive ping before the connection is closed.</summary>
    protected virtual int KeepAliveTimeout => 5000;

    /// <summary>Host and port of the game server.</summary>
    protected virtual string? GetHost() => null;

    /// <summary>Trusted root certificates in PEM format. If null or empty, the system's certificates are used.</summary>
    protected virtual string? GetSSLRootCertificates() => null;

    /// <summary>Called after the channel was closed, to discard the service clients that used it.</summary>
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
        var rootCertificates = GetSSLRootCertificates();
        if (string.IsNullOrWhiteSpace(rootCertificates))
            Log.Warning(Tag, "No custom root certificates: using the system's.");
        _channel = Transport.CreateChannel(target, rootCertificates, GetChannelOptions());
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

    /// <summary>Cancels all calls and closes the connection. The next call reconnects.</summary>
    public static void Disconnect()
    {
        EndSession();
        _instance?.ShutdownChannel();
    }

    /// <summary>
    /// Closes the connection if <see cref="GetHost"/> now returns another host, to which the next call connects.
    /// </summary>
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
