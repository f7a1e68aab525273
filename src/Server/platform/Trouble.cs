using System.Text;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>What goes wrong with a call to the outside services, to see what the player sees then.</summary>
public sealed class Trouble
{
    private readonly Func<HttpContext, Task> _happen;

    private Trouble(Func<HttpContext, Task> happen) => _happen = happen;

    /// <summary>The call does its work first; only its answer is lost.</summary>
    public bool AfterWork { get; private init; }

    /// <summary>The service says no.</summary>
    public static Trouble Refuse(string code, string message) => new(http => Send(http, StatusCodes.Status200OK, Wrapped.Refusal(code, message).ToJsonString()));

    /// <summary>Any answer at all.</summary>
    public static Trouble Answer(int status, string body) => new(http => Send(http, status, body));

    /// <summary>No answer until the caller gives up.</summary>
    public static Trouble Silence { get; } = new(static http => Task.Delay(Timeout.Infinite, http.RequestAborted));

    /// <summary>The connection breaks.</summary>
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
            // The caller left.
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
