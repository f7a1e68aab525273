using System.Security.Cryptography;

namespace HVT;

/// <summary>Where the game's services are and what they expect.</summary>
public sealed class NetSettings
{
    public static NetSettings Current { get; set; } = new();

    /// <summary>Host, or host:port, of a game server elsewhere. Empty: the game starts its own.</summary>
    public string Endpoint { get; set; } = GameConfig.Text("EMBERWATCH_SERVER", "");

    /// <summary>The hosts (host:port) to which the server may send a build under review. Empty: any under the same trust.</summary>
    public IReadOnlyList<string> ReviewHosts { get; set; } =
        GameConfig.Text("EMBERWATCH_REVIEW_HOSTS", "").Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    /// <summary>Of the message envelope; both ends need the same. The game's own server gets a new one at each start.</summary>
    public string PassPhrase { get; set; } = GameConfig.Text("EMBERWATCH_PASS_PHRASE", RandomNumberGenerator.GetHexString(32));

    /// <summary>Opens the services, and to nobody else on this machine. Both ends need the same, as above.</summary>
    public string DoorWord { get; set; } = GameConfig.Text("EMBERWATCH_DOOR_WORD", RandomNumberGenerator.GetHexString(32));

    /// <summary>The game's page in the app store.</summary>
    public string StoreUrl { get; set; } = GameConfig.Text("EMBERWATCH_STORE_PAGE", "https://emberwatch.example/store");
}
