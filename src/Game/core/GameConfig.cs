namespace Bramwick.Core;

/// <summary>
/// Settings from environment variables. The content key is in <see cref="AesEncryption.ContentKeyVariable"/>, because the
/// content builder needs it too.
/// </summary>
public static class GameConfig
{
    /// <summary>Password of the encrypted local files. Changing it makes existing files unreadable. Currently unused.</summary>
    public static string LocalFilePassword { get; set; } = GetEnvironmentVariable("EMBERWATCH_STORE_PASSWORD", "TalvenOrcadiaQK");

    /// <summary>Salt for the key that is derived from the password: 32 bytes in hexadecimal. Currently unused.</summary>
    public static string LocalFileSalt { get; set; } =
        GetEnvironmentVariable("EMBERWATCH_STORE_SALT", "8f1c44d7a05be3926d70f8b31e95ca27540b6ee8937fd21ab6c30d4985fa6172");

    /// <summary>Whether requests to this machine may use plain HTTP. Requests to other hosts always need HTTPS.</summary>
    public static bool AllowLocalHttp { get; set; } = GetEnvironmentVariable("EMBERWATCH_LOCAL_HTTP", "1") == "1";

    /// <summary>Page with the drop rates of the loot boxes. Each box has its own anchor.</summary>
    public static string DropRatesPage { get; set; } = GetEnvironmentVariable("EMBERWATCH_CHANCES", "chances.html");

    public static string GetEnvironmentVariable(string variable, string @default) =>
        Environment.GetEnvironmentVariable(variable) is { Length: > 0 } value ? value : @default;
}
