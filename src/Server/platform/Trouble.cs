using System.Text;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>A simulated failure of a platform request, for testing how the game reacts.</summary>
public sealed class Trouble
{
    private readonly Func<HttpContext, Task> _happen;

    private Trouble(Func<HttpContext, Task> happen) => _happen = happen;

    /// <summary>Whether the request is processed before the failure, so that only its response is lost.</summary>
    public bool AfterWork { get; private init; }

    public static Trouble Refuse(string code, string message) => new(http => Send(http, StatusCodes.Status200OK, Wrapped.Refusal(code, message).ToJsonString()));

    public static Trouble Answer(int status, string body) => new(http => Send(http, status, body));

    /// <summary>The service doesn't respond until the client cancels the request.</summary>
    public static Trouble Silence { get; } = new(static http => Task.Delay(Timeout.Infinite, http.RequestAborted));

    public static Trouble Break { get; } = new(Hangup);

    public static Trouble LostAnswer { get; } = new(Hangup) { AfterWork = true };

    internal async Task Happen(HttpContext http)
    {
        try
        {
            await _happen(http);
        }
        catch (OperationCanceledException)
        {
            // The client disconnected.
        }
    }

    internal static Task Send(HttpContext http, int status, string body, string type = "application/json")
    {
        http.Response.StatusCode = status;
        http.Response.ContentType = type + "; charset=utf-8";
        var bytes = Encoding.UTF8.GetBytes(body);
        http.Response.ContentLength = bytes.Length;
        return http.Response.Body.WriteAsync(bytes).AsTask();
    }

    private static Task Hangup(HttpContext http)
    {
        http.Abort();
        return Task.CompletedTask;
    }
}
