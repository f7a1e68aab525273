using System.Net;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Grpc.Core;
using Grpc.Net.Client;

namespace Qel.Network;

/// <summary>Connections to a game server: how they are made, and whether one failed or the server did.</summary>
internal static class Transport
{
    public const string KeepAliveTime = "grpc.keepalive_time_ms";
    public const string KeepAliveTimeout = "grpc.keepalive_timeout_ms";

    /// <param name="target">Host and port.</param>
    /// <param name="roots">The only authorities to trust, as PEM text. None or empty: those of the system.</param>
    public static GrpcChannel Open(string target, string? roots, IReadOnlyList<KeyValuePair<string, int>>? options)
    {
        var handler = new SocketsHttpHandler { EnableMultipleHttp2Connections = true, UseProxy = !IsLoopback(target) };
        if (!string.IsNullOrWhiteSpace(roots))
            handler.SslOptions.CertificateChainPolicy = TrustOnly(roots);
        foreach (var (name, milliseconds) in options ?? [])
            if (name == KeepAliveTime)
                handler.KeepAlivePingDelay = Ping(milliseconds);
            else if (name == KeepAliveTimeout)
                handler.KeepAlivePingTimeout = Ping(milliseconds);
        return GrpcChannel.ForAddress("https://" + target, new GrpcChannelOptions
        {
            // Given a client instead of its handler, the library leaves reconnecting to it: after a failure its own pauses
            // would make the next attempts fail unsent, though the server may be back.
            HttpClient = new HttpClient(new ThisGame(handler)) { Timeout = Timeout.InfiniteTimeSpan },
            DisposeHttpClient = true,
            MaxReceiveMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
            MaxSendMessageSize = DefaultMarshallerFactory.MaxPayloadSize,
        });

        // The handler refuses anything under a second.
        static TimeSpan Ping(int milliseconds) => TimeSpan.FromMilliseconds(Math.Max(milliseconds, 1000));
    }

    /// <summary>
    /// The status of a failed call. The library calls some broken connections "Internal", which would send the player
    /// to the title; a server that cannot be reached or went away is "Unavailable", and asked again.
    /// </summary>
    public static Status StatusOf(RpcException error)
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

    /// <summary>Headers carry printable ASCII only: one odd letter in a device's name would make every call fail.</summary>
    public static string Printable(string? value)
    {
        if (string.IsNullOrEmpty(value))
            return "";
        var text = new StringBuilder(value.Length);
        foreach (var letter in value)
            if (letter is not ('\r' or '\n'))
                text.Append(letter is >= ' ' and <= '~' ? letter : '?');
        return text.ToString();
    }

    /// <summary>What every call says: the word that opens the server, and the language of the game, whatever the system speaks.</summary>
    private sealed class ThisGame(HttpMessageHandler inner) : DelegatingHandler(inner)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken ct)
        {
            request.Headers.TryAddWithoutValidation(LocalServices.DoorHeader, NetSettings.Current.DoorWord);
            request.Headers.TryAddWithoutValidation("accept-language", NetShell.Current.ChosenLanguage);
            return base.SendAsync(request, ct);
        }
    }

    public static X509ChainPolicy TrustOnly(string roots)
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
