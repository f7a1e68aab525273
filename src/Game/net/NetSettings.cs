using System.Security.Cryptography;

namespace HVT;

/// <summary>Address and credentials of the game's services.</summary>
public sealed class NetSettings
{
    public static NetSettings Current { get; set; } = new();

    /// <summary>Host, or host:port, of a remote game server. If empty, the game runs its own server.</summary>
    public string Endpoint { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_SERVER", "");

    /// <summary>
    /// Hosts (host:port) to which the server may redirect builds under review. If empty, any trusted host is allowed.
    /// </summary>
    public IReadOnlyList<string> AllowedReviewHosts { get; set; } =
        GameConfig.GetEnvironmentVariable("EMBERWATCH_REVIEW_HOSTS", "").Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    /// <summary>Pass phrase for encrypting messages, shared with the server. Random at each start for the local server.</summary>
    public string PassPhrase { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_PASS_PHRASE", RandomNumberGenerator.GetHexString(32));

    /// <summary>The services reject calls without this token, so that other programs on this machine can't use them.</summary>
    public string LaunchToken { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_LAUNCH_TOKEN", RandomNumberGenerator.GetHexString(32));

    /// <summary>The game's page in the app store.</summary>
    public string StoreUrl { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_STORE_PAGE", "https://emberwatch.example/store");
}
