using System.Text;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>A simulated failure of a platform request, for testing how the game reacts.</summary>
public sealed class SimulatedFailure
{
    private readonly Func<HttpContext, Task> _simulate;

    private SimulatedFailure(Func<HttpContext, Task> simulate) => _simulate = simulate;

    /// <summary>Whether the request is processed before the failure, so that only its response is lost.</summary>
    public bool IsAfterProcessing { get; private init; }

    public static SimulatedFailure RespondWithError(string code, string message) => new(http => SendResponse(http, StatusCodes.Status200OK, ResponseEnvelope.CreateError(code, message).ToJsonString()));

    public static SimulatedFailure RespondWith(int status, string body) => new(http => SendResponse(http, status, body));

    /// <summary>The service doesn't respond until the client cancels the request.</summary>
    public static SimulatedFailure NoResponse { get; } = new(static http => Task.Delay(Timeout.Infinite, http.RequestAborted));

    public static SimulatedFailure Disconnection { get; } = new(AbortConnection);

    public static SimulatedFailure LostResponse { get; } = new(AbortConnection) { IsAfterProcessing = true };

    internal async Task SimulateAsync(HttpContext http)
    {
        try
        {
            await _simulate(http);
        }
        catch (OperationCanceledException)
        {
            // Nothing left to do: the client has disconnected.
        }
    }

    internal static Task SendResponse(HttpContext http, int status, string body, string type = "application/json")
    {
        http.Response.StatusCode = status;
        http.Response.ContentType = type + "; charset=utf-8";
        var bytes = Encoding.UTF8.GetBytes(body);
        http.Response.ContentLength = bytes.Length;
        return http.Response.Body.WriteAsync(bytes).AsTask();
    }

    private static Task AbortConnection(HttpContext http)
    {
        http.Abort();
        return Task.CompletedTask;
    }
}
