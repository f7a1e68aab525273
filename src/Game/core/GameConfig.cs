namespace Bramwick.Core;

/// <summary>
/// What whoever runs the game may set, each by an environment variable of its name. The content key is
/// <see cref="AesEncryption.ContentKeyVariable"/>, which the content builder reads as well.
/// </summary>
public static class GameConfig
{
    /// <summary>Opens the enciphered local stores; changed, older files can't be read any more. Nobody uses it yet.</summary>
    public static string StorePassword { get; set; } = Text("EMBERWATCH_STORE_PASSWORD", "TalvenOrcadiaQK");

    /// <summary>32 bytes as hexadecimal digits, mixed into the password of the local stores. Nobody uses it yet.</summary>
    public static string StoreSalt { get; set; } =
        Text("EMBERWATCH_STORE_SALT", "8f1c44d7a05be3926d70f8b31e95ca27540b6ee8937fd21ab6c30d4985fa6172");

    /// <summary>Lets master files come over plain http from this machine, where the local services run.</summary>
    public static bool AllowLocalHttp { get; set; } = Text("EMBERWATCH_LOCAL_HTTP", "1") == "1";

    /// <summary>Where the chances of the crates stand; each crate has its own anchor there.</summary>
    public static string ChancesPage { get; set; } = Text("EMBERWATCH_CHANCES", "chances.html");

    public static string Text(string variable, string @default) =>
        Environment.GetEnvironmentVariable(variable) is { Length: > 0 } chosen ? chosen : @default;
}
