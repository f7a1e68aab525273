namespace HVT;

/// <summary>Where the outside services are, and how the app names itself there.</summary>
public sealed class PlatformSettings
{
    public static PlatformSettings Current { get; set; } = new();

    public string AppId { get; set; } = GameConfig.Text("EMBERWATCH_APP_ID", "1002");

    public string AppKey { get; set; } = GameConfig.Text("EMBERWATCH_APP_KEY", "ember-app-key");

    public string AppSecret { get; set; } = GameConfig.Text("EMBERWATCH_APP_SECRET", "ember-app-secret");

    /// <summary>Mixed into the device ids that other games of the platform have stored here.</summary>
    public string OldIdSalt { get; set; } = GameConfig.Text("EMBERWATCH_OLD_ID_SALT", "");

    /// <summary>EMBERWATCH_PLATFORM_API and its kin name other hosts; without them it is the game server's.</summary>
    public string Of(string role) => GameConfig.Text("EMBERWATCH_PLATFORM_" + role, Home);

    public static string Home => "https://" + LocalServices.GameServer;
}
