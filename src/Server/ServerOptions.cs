using Emberwatch.Server.Calls;

namespace Emberwatch.Server;

/// <summary>How the game server runs. Whoever starts it fills in what has no default.</summary>
public sealed record ServerOptions
{
    /// <summary>Where players' data and the certificate lie. Only the owner may read it.</summary>
    public required string Folder { get; init; }

    /// <summary>Pass phrase of the message envelope, the same as the client's.</summary>
    public required string PassPhrase { get; init; }

    /// <summary>0 lets the system choose one that is free.</summary>
    public int Port { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Sign-in, linked accounts and paid purchases are this one's word.</summary>
    public IPlatform Platform { get; init; } = new GuestPlatform();

    /// <summary>Takes what the server's keeper should know; never tokens or players' texts.</summary>
    public Action<string> Log { get; init; } = static line => Console.Error.WriteLine($"[Server] {line}");

    /// <summary>Turns every call away with the maintenance notice, the first check excepted.</summary>
    public bool InMaintenance { get; init; }

    /// <summary>Older apps are sent to the store.</summary>
    public Version? OldestApp { get; init; }

    /// <summary>Refuses calls by method ("/api.Data/Save"), to see what the player sees then.</summary>
    public Func<string, Refusal?>? Refuse { get; init; }

    /// <summary>Called at each step of a call, to see what a crash there leaves behind.</summary>
    public Action<string, CallStep>? AtStep { get; init; }
}
