using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>Error details that the game server sends for a banned account or a restricted feature. Currently unused.</summary>
public sealed class BanErrorInfo
{
    public string? description;
    public string[]? feature_limit_list;
    public long ban_end_unix_milli;

    /// <summary>Returns null if the JSON is empty or invalid.</summary>
    public static BanErrorInfo? Create(string? json)
    {
        if (string.IsNullOrEmpty(json))
            return null;
        try
        {
            return JsonConvert.DeserializeObject<BanErrorInfo>(json);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
