using Emberwatch.Engine;
using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Where the game's services are and what they expect. The defaults lie beside the game in services.json; a file of the
/// same name in the player's folder replaces single values.
/// </summary>
public sealed class NetSettings
{
    private const string FileName = "services.json";
    private static NetSettings? s_current;

    public static NetSettings Current
    {
        get => s_current ??= Load();
        set => s_current = value;
    }

    /// <summary>Host, or host:port, of a game server elsewhere. Empty: the game starts its own.</summary>
    public string Endpoint { get; set; } = "";

    /// <summary>The hosts (host:port) to which the server may send a build under review. Empty: any under the same trust.</summary>
    public IReadOnlyList<string> ReviewHosts { get; set; } = [];

    /// <summary>Of the message envelope; both ends need the same.</summary>
    public string PassPhrase { get; set; } = "";

    public string AppId { get; set; } = "";

    /// <summary>The game's page in the app store.</summary>
    public string StoreUrl { get; set; } = "";

    private static NetSettings Load()
    {
        var settings = new NetSettings();
        foreach (var path in new[] { Path.Combine(AppContext.BaseDirectory, FileName), Storage.PathOf(FileName) })
            try
            {
                if (File.Exists(path))
                    JsonConvert.PopulateObject(File.ReadAllText(path), settings, new JsonSerializerSettings { ObjectCreationHandling = ObjectCreationHandling.Replace });
            }
            catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
            {
                Log.Error("API", $"{path} can't be used: {e.Message}");
            }
        return settings;
    }
}
