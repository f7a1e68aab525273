using System.Net;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Grpc.Core;
using Grpc.Net.Client;

namespace Qel.Network;

/// <summary>Creates gRPC connections to a game server, and distinguishes connection failures from server errors.</summary>
internal static class Transport
{
    public const string KeepAliveTime = "grpc.keepalive_time_ms";
    public const string KeepAliveTimeout = "grpc.keepalive_timeout_ms";

    /// <param name="target">Host and port.</param>
    /// <param name="rootCertificates">Trusted root certificates in PEM format. Null or empty: the system's.</param>
    public static GrpcChannel CreateChannel(string target, string? rootCertificates, IReadOnlyList<KeyValuePair<string, int>>? options)
    {
        var handler = new SocketsHttpHandler { EnableMultipleHttp2Connections = true, UseProxy = !IsLoopback(target) };
        if (!string.IsNullOrWhiteSpace(rootCertificates))
            handler.SslOptions.CertificateChainPolicy = CreateTrustPolicy(rootCertificates);
        foreach (var (name, milliseconds) in options ?? [])
            if (name == KeepAliveTime)
                handler.KeepAlivePingDelay = GetPingInterval(milliseconds);
            else if (name == KeepAliveTimeout)
                handler.KeepAlivePingTimeout = GetPingInterval(milliseconds);
        return GrpcChannel.ForAddress("https://" + target, new GrpcChannelOptions
        {
            // Pass an HttpClient, not an HttpHandler: with a handler, gRPC waits after a failed connection attempt, and fails all
            // calls in the meantime without sending them.
            HttpClient = new HttpClient(new GameHeaderHandler(handler)) { Timeout = Timeout.InfiniteTimeSpan },
            DisposeHttpClient = true,
            MaxReceiveMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
            MaxSendMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
        });

        // SocketsHttpHandler rejects ping intervals below one second.
        static TimeSpan GetPingInterval(int milliseconds) => TimeSpan.FromMilliseconds(Math.Max(milliseconds, 1000));
    }

    /// <summary>
    /// Returns the status of a failed call. gRPC reports some broken connections as "Internal" or "Unknown". Returns
    /// "Unavailable" for them, so that the call is retried.
    /// </summary>
    public static Status GetStatus(RpcException error)
    {
        var status = error.Status;
        if (status.StatusCode is StatusCode.Internal or StatusCode.Unknown)
            for (var cause = status.DebugException; cause is not null; cause = cause.InnerException)
                if (cause is HttpRequestException or IOException or SocketException or AuthenticationException)
                    return new Status(StatusCode.Unavailable, status.Detail, status.DebugException);
        return status;
    }

    public static bool IsLoopback(string target) =>
        Uri.TryCreate("https://" + target, UriKind.Absolute, out var uri)
        && (uri.IsLoopback || (IPAddress.TryParse(uri.Host, out var address) && IPAddress.IsLoopback(address)));

    /// <summary>Replaces characters that aren't allowed in headers, for example in the device's name.</summary>
    public static string ToPrintableAscii(string? value)
    {
        if (string.IsNullOrEmpty(value))
            return "";
        var text = new StringBuilder(value.Length);
        foreach (var letter in value)
            if (letter is not ('\r' or '\n'))
                text.Append(letter is >= ' ' and <= '~' ? letter : '?');
        return text.ToString();
    }

    /// <summary>Adds headers to every call: the launch token, and the language of the game instead of the system's.</summary>
    private sealed class GameHeaderHandler(HttpMessageHandler inner) : DelegatingHandler(inner)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken ct)
        {
            request.Headers.TryAddWithoutValidation(LocalServices.LaunchTokenHeader, NetSettings.Current.LaunchToken);
            request.Headers.TryAddWithoutValidation("accept-language", GameBridge.Current.LanguageCode);
            return base.SendAsync(request, ct);
        }
    }

    public static X509ChainPolicy CreateTrustPolicy(string rootCertificates)
    {
        var policy = new X509ChainPolicy { TrustMode = X509ChainTrustMode.CustomRootTrust, RevocationMode = X509RevocationMode.NoCheck };
        try
        {
            policy.CustomTrustStore.ImportFromPem(rootCertificates);
        }
        catch (CryptographicException e)
        {
            throw new InvalidDataException($"The list of root certificates is damaged: {e.Message}", e);
        }
        return policy;
    }
}
