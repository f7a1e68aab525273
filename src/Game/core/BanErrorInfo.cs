using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>What the game server says about a banned account or a limited feature. Nobody uses it yet.</summary>
public sealed class BanErrorInfo
{
    public string? description;
    public string[]? feature_limit_list;
    public long ban_end_unix_milli;

    /// <summary>Null when the text says nothing of the kind.</summary>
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
