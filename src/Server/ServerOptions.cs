using Emberwatch.Server.Calls;
using Emberwatch.Server.Platform;

namespace Emberwatch.Server;

/// <summary>How the game server runs. Whoever starts it fills in what has no default.</summary>
public sealed record ServerOptions
{
    /// <summary>Where players' data and the certificate lie. Only the owner may read it.</summary>
    public required string Folder { get; init; }

    /// <summary>Pass phrase of the message envelope, the same as the client's.</summary>
    public required string PassPhrase { get; init; }

    /// <summary>Only calls that bring it are answered; the same as the client's. Empty: the game server asks for none, and the outside services answer nobody.</summary>
    public required string DoorWord { get; init; }

    /// <summary>0 lets the system choose one that is free.</summary>
    public int Port { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Whose word counts on sign-ins and payments; without one, that of the services beside the game server.</summary>
    public IPlatform? Platform { get; init; }

    /// <summary>By these the platform knows the game.</summary>
    public string AppId { get; init; } = "1002";

    public string AppKey { get; init; } = "";

    public string AppSecret { get; init; } = "";

    /// <summary>A maintenance of the platform, told to every game that starts.</summary>
    public Func<MaintenanceNotice?>? Notice { get; init; }

    /// <summary>What goes wrong with a call to the platform, the sign-in or the store, by its path ("/store/buy").</summary>
    public Func<string, Trouble?>? Trouble { get; init; }

    /// <summary>Sees each answer of these (path and text) before it is sent.</summary>
    public Action<string, string>? Answering { get; init; }

    /// <summary>Products that the store hands over before they are paid for.</summary>
    public Func<string, bool>? PaysLater { get; init; }

    /// <summary>Takes what the server's keeper should know; never tokens or players' texts.</summary>
    public Action<string> Log { get; init; } = static line => Console.Error.WriteLine($"[Server] {line}");

    /// <summary>Called every few moments while what players do reaches no disk, because the folder is gone and can't be made again.</summary>
    public Action? Unsaved { get; init; }

    /// <summary>Turns every call away with the maintenance notice, the first check excepted.</summary>
    public bool InMaintenance { get; init; }

    /// <summary>Older apps are sent to the store.</summary>
    public Version? OldestApp { get; init; }

    /// <summary>Refuses calls by method ("/api.Data/Save"), to see what the player sees then.</summary>
    public Func<string, Refusal?>? Refuse { get; init; }

    /// <summary>Called at each step of a call, to see what a crash there leaves behind.</summary>
    public Action<string, CallStep>? AtStep { get; init; }
}
