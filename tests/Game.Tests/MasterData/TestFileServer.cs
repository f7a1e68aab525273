/*
 * Serves the entries of Files over HTTP on a free loopback port, from construction until Dispose.
 * The constructor starts the loop in Serve, which handles one request after another, records it in
 * Requests and answers with the text or with 404.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Text;

namespace Emberwatch.Game.Tests.MasterData;

/// <summary>A local HTTP server that serves text files.</summary>
public sealed class TestFileServer : IDisposable
{
    private readonly HttpListener _listener = new();

    public Dictionary<string, string> Files { get; } = [];

    /// <summary>
    /// A concurrent queue, because the loop adds entries while a test may be reading them.
    /// </summary>
    public ConcurrentQueue<string> Requests { get; } = new();

    public string Address { get; }

    public TestFileServer()
    {
        // Port 0 lets the system choose a free port. The finder is disposed before the HTTP
        // listener claims that port.
        using (var portFinder = new System.Net.Sockets.TcpListener(IPAddress.Loopback, 0))
        {
            portFinder.Start();
            Address = $"http://127.0.0.1:{((IPEndPoint)portFinder.LocalEndpoint).Port}/";
        }
        _listener.Prefixes.Add(Address);
        _listener.Start();
        _ = Serve();
    }

    public void Dispose() => _listener.Close();

    private async Task Serve()
    {
        while (_listener.IsListening)
        {
            HttpListenerContext context;
            try
            {
                // Close makes this pending call throw, which ends the loop.
                context = await _listener.GetContextAsync();
            }
            catch (Exception error) when (error is HttpListenerException or ObjectDisposedException)
            {
                return;
            }
            Requests.Enqueue(context.Request.Url!.PathAndQuery);
            // The keys have no slash at either end, and the query isn't part of them.
            if (Files.TryGetValue(context.Request.Url.AbsolutePath.Trim('/'), out var text))
                context.Response.Close(Encoding.UTF8.GetBytes(text), willBlock: false);
            else
            {
                context.Response.StatusCode = 404;
                context.Response.Close();
            }
        }
    }
}
