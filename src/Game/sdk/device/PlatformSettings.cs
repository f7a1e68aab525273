namespace HVT;

/// <summary>Address of the platform service, and the app's credentials there.</summary>
public sealed class PlatformSettings
{
    public static PlatformSettings Current { get; set; } = new();

    public string AppId { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_APP_ID", "1002");

    public string AppKey { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_APP_KEY", "ember-app-key");

    public string AppSecret { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_APP_SECRET", "ember-app-secret");

    /// <summary>Salt for hashing the device ids that other games of the platform have stored on this device.</summary>
    public string DeviceIdSalt { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_OLD_ID_SALT", "");

    /// <summary>Base URL of a service such as "API": the value of EMBERWATCH_PLATFORM_API, or else the game server.</summary>
    public string GetHost(string role) => GameConfig.GetEnvironmentVariable("EMBERWATCH_PLATFORM_" + role, DefaultHost);

    public static string DefaultHost => "https://" + LocalServices.ServerAddress;
}
