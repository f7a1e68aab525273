/*
 * Runs an HTTP/2 server on loopback that answers each request, whatever its path, with the same
 * gRPC frame, so a client can be tested against payloads and lengths a proper server would not
 * send. Start builds and starts the app, the handler records headers before it answers, and
 * DisposeAsync shuts the app down.
 */
using System.Buffers.Binary;
using System.Net;
using Emberwatch.Server.Persistence;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;

namespace Emberwatch.Server.Tests;

/// <summary>A server with a valid certificate that responds with arbitrary bytes.</summary>
internal sealed class RawServer : IAsyncDisposable
{
    private readonly WebApplication _app;

    private RawServer(WebApplication app) => _app = app;

    /// <summary>Headers of the requests so far.</summary>
    public List<Dictionary<string, string>> RequestHeaders { get; } = [];

    /// <summary>
    /// Port 0 lets the system pick a free port, so the address is known only once the app has
    /// started. The scheme is cut off, leaving host and port.
    /// </summary>
    public string Address => _app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.Single()["https://".Length..];

    /// <param name="length">The length stated in the response, if it differs from the real one.</param>
    public static async Task<RawServer> Start(string folder, byte[] payload, int? length = null, int unavailableCount = 0)
    {
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel => kestrel.Listen(IPAddress.Loopback, 0, listen =>
        {
            listen.Protocols = HttpProtocols.Http2;
            listen.UseHttps(LoopbackCertificate.LoadOrCreate(folder, TimeProvider.System).Certificate);
        }));
        var app = builder.Build();
        var server = new RawServer(app);
        app.Run(async context =>
        {
            server.RequestHeaders.Add(context.Request.Headers.ToDictionary(static it => it.Key, static it => it.Value.ToString()));
            context.Response.ContentType = "application/grpc";
            // The captured parameter counts down across requests: with 2, the first two get status
            // 14 (unavailable) and no body, and the third gets the payload.
            if (unavailableCount-- > 0)
            {
                context.Response.Headers["grpc-status"] = "14";
                return;
            }
            // A gRPC frame starts with a compression flag, left 0 here, and a four-byte big-endian
            // length. Three payload bytes make eight in total; a length of 10 would change only
            // the stated number.
            var frame = new byte[5 + payload.Length];
            BinaryPrimitives.WriteInt32BigEndian(frame.AsSpan(1), length ?? payload.Length);
            payload.CopyTo(frame, 5);
            await context.Response.Body.WriteAsync(frame);
            context.Response.AppendTrailer("grpc-status", "0");
        });
        await app.StartAsync();
        return server;
    }

    public ValueTask DisposeAsync() => _app.DisposeAsync();
}
