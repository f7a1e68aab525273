using Emberwatch.Server.Calls;
using Emberwatch.Server.Platform;

namespace Emberwatch.Server;

public sealed record ServerOptions
{
    /// <summary>Folder for the database and the certificate. Access is restricted to the current user.</summary>
    public required string Folder { get; init; }

    /// <summary>Pass phrase for encrypting messages. Must be the same as the client's.</summary>
    public required string PassPhrase { get; init; }

    /// <summary>
    /// Shared secret that the client has to send with every request. If empty, the game server accepts all requests, but the
    /// platform service rejects all.
    /// </summary>
    public required string LaunchToken { get; init; }

    /// <summary>0 selects any free port.</summary>
    public int Port { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Verifies sign-ins and payments. Default: the platform service that runs in this server.</summary>
    public IPlatform? Platform { get; init; }

    /// <summary>Id, key and secret identify the game. The platform service rejects logins with other values.</summary>
    public string AppId { get; init; } = "1002";

    public string AppKey { get; init; } = "";

    public string AppSecret { get; init; } = "";

    /// <summary>
    /// Returns the simulated maintenance of the platform service; null if there is none. Clients request it at startup.
    /// </summary>
    public Func<MaintenanceNotice?>? GetMaintenance { get; init; }

    /// <summary>Simulates failures of platform requests, by path ("/store/buy").</summary>
    public Func<string, SimulatedFailure?>? FindSimulatedPlatformFailure { get; init; }

    /// <summary>Called with the path and body of each platform response before it is sent.</summary>
    public Action<string, string>? OnPlatformResponse { get; init; }

    /// <summary>Returns whether purchases of a product stay pending (deferred payment). For testing.</summary>
    public Func<string, bool>? IsPaymentDeferred { get; init; }

    /// <summary>Receives log messages for the server's operator. They never contain tokens or player data.</summary>
    public Action<string> Log { get; init; } = static line => Console.Error.WriteLine($"[Server] {line}");

    /// <summary>Maintenance mode: all calls fail, except for health check, system check and server time.</summary>
    public bool InMaintenance { get; init; }

    /// <summary>Minimum app version. Older clients are sent to the store to update.</summary>
    public Version? MinAppVersion { get; init; }

    /// <summary>Makes calls fail with the returned error, by method ("/api.Data/Save"). For testing.</summary>
    public Func<string, CallException?>? FindSimulatedCallError { get; init; }

    /// <summary>Called at each step of a call, so that tests can simulate a crash there.</summary>
    public Action<string, CallStep>? OnCallStep { get; init; }
}
