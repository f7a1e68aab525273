/*
 * Sends one HTTP request and keeps its outcome in the same object. A caller sets the headers, body
 * and timeout, awaits SendAsync, and then reads Result and the response properties. SendAsync
 * checks the address with IsAllowed, then lets GetClient choose between two static clients, so
 * requests share connections while their own state stays in the instance. The game server's client
 * depends on the configured root certificates and is rebuilt when they change.
 */
using System.Net.Http.Headers;
using System.Text;
using Qel.Network;

namespace HVT;

public enum HttpResult
{
    InProgress = 0,
    Success = 1,
    /// <summary>
    /// Also covers timeouts, malformed URLs and addresses that IsAllowed rejects.
    /// </summary>
    ConnectionError = 2,

    /// <summary>The response has an HTTP status of 400 or higher.</summary>
    ProtocolError = 3,
    /// <summary>
    /// Set for a FormatException or InvalidDataException, such as a ContentType that can't be
    /// parsed.
    /// </summary>
    DataProcessingError = 4,
}

/// <summary>An HTTP request and its response. Errors are reported in <see cref="Result"/>, not thrown.</summary>
public sealed class HttpRequest(string method, string url)
{
    /// <summary>
    /// 16 &lt;&lt; 20 is 16,777,216 bytes (16 MiB). A longer body makes HttpClient throw, which
    /// ends as ConnectionError.
    /// </summary>
    private const int MaxResponseSize = 16 << 20;
    private const int FirstErrorStatus = 400;

    // For all servers except the game server, whose certificate may be issued by a private root. Redirects are disabled,
    // because they would send the player's tokens to another host.
    private static readonly HttpClient s_defaultClient = new(new SocketsHttpHandler { AllowAutoRedirect = false }) { MaxResponseContentBufferSize = MaxResponseSize };
    private static GameServerClient? s_gameServerClient; // used by several threads: replace the object, never modify it

    public string Method { get; } = method;

    public string Url { get; } = url;

    public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);

    public byte[] Body { get; set; } = [];

    /// <summary>
    /// If empty, the request goes out without content, even if Body is set.
    /// </summary>
    public string ContentType { get; set; } = "";

    /// <summary>Seconds; 0 for the default of <see cref="HttpClient"/>.</summary>
    public int Timeout { get; set; }

    public HttpResult Result { get; private set; }

    /// <summary>HTTP status; 0 if there was no response.</summary>
    public long ResponseCode { get; private set; }

    public Dictionary<string, string> ResponseHeaders { get; } = new(StringComparer.OrdinalIgnoreCase);

    public byte[] Data { get; private set; } = [];

    public string Text => Encoding.UTF8.GetString(Data);

    public string? Error { get; private set; }

    public async Task SendAsync()
    {
        // With no Timeout, this source never fires and the client's own default limit applies.
        using var timeout = new CancellationTokenSource(Timeout > 0 ? TimeSpan.FromSeconds(Timeout) : System.Threading.Timeout.InfiniteTimeSpan);
        try
        {
            var address = new Uri(Url);
            // A rejected address throws inside the try block, so the caller sees a
            // ConnectionError, not an exception.
            if (!IsAllowed(address))
                throw new HttpRequestException($"{address.Scheme}://{address.Host} is not allowed: HTTPS is required.");
            using var request = new HttpRequestMessage(new HttpMethod(Method), address);
            if (ContentType.Length > 0)
            {
                request.Content = new ByteArrayContent(Body);
                request.Content.Headers.ContentType = MediaTypeHeaderValue.Parse(ContentType);
            }
            foreach (var (name, value) in Headers)
                request.Headers.TryAddWithoutValidation(name, Transport.ToPrintableAscii(value));
            // The launch token is meant for the game server alone, so other hosts don't get it.
            if (LocalServices.IsGameServer(address))
                request.Headers.TryAddWithoutValidation(LocalServices.LaunchTokenHeader, NetSettings.Current.LaunchToken);
            using var response = await GetClient(address).SendAsync(request, timeout.Token);
            Data = await response.Content.ReadAsByteArrayAsync(timeout.Token);
            // .NET keeps headers such as Content-Type with the content, so both collections are
            // merged.
            foreach (var (name, values) in response.Headers.Concat(response.Content.Headers))
                ResponseHeaders[name] = string.Join(", ", values);
            ResponseCode = (long)response.StatusCode;
            // Redirects aren't followed, so a 302 arrives here and counts as Success; the caller
            // can read its Location header. A 404 gives ProtocolError and keeps its body in Data.
            Error = ResponseCode >= FirstErrorStatus ? $"HTTP/1.1 {ResponseCode} {response.ReasonPhrase}" : null;
            Result = Error is null ? HttpResult.Success : HttpResult.ProtocolError;
        }
        catch (Exception error) when (error is HttpRequestException or OperationCanceledException or IOException or UriFormatException)
        {
            (Result, ResponseCode) = (HttpResult.ConnectionError, 0);
            Error = error is OperationCanceledException ? "Request timeout" : error.Message;
        }
        catch (Exception error) when (error is FormatException or InvalidDataException)
        {
            (Result, Error) = (HttpResult.DataProcessingError, error.Message);
        }
    }

    internal static bool IsAllowed(Uri address) =>
        address.Scheme == Uri.UriSchemeHttps || (address.Scheme == Uri.UriSchemeHttp && address.IsLoopback && GameConfig.AllowLocalHttp);

    internal static HttpClient GetClient(Uri address) => LocalServices.IsGameServer(address) ? GetGameServerClient() : s_defaultClient;

    private static HttpClient GetGameServerClient()
    {
        var roots = LocalServices.RootCertificates;
        if (s_gameServerClient is { } cached && cached.Roots == roots)
            return cached.Client;
        var handler = new SocketsHttpHandler { AllowAutoRedirect = false, UseProxy = false };
        // Without configured roots, the normal certificate validation applies.
        if (roots.Length > 0)
            handler.SslOptions.CertificateChainPolicy = Transport.CreateTrustPolicy(roots);
        var client = new HttpClient(handler) { MaxResponseContentBufferSize = MaxResponseSize };
        s_gameServerClient = new GameServerClient(roots, client);
        return client;
    }

    /// <summary>
    /// Pairs the client with the roots it was built for, so that one reference assignment replaces
    /// both and no thread sees a mismatched pair.
    /// </summary>
    private sealed record GameServerClient(string Roots, HttpClient Client);
}
