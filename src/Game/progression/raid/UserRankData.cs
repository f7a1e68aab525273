using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// The public profile of a ranked player, sent to the server as JSON with every score. The names and the order of the members are
/// part of the server's data format, so don't change them.
/// </summary>
public struct UserRankProfile
{
    public string? nickName;
    public int profileIconKey;
    public int characterKey;

    private const int MaxNameLength = 15;

    /// <summary>The nickname, truncated to the max. length.</summary>
    [JsonIgnore]
    public readonly string DisplayName => nickName is { Length: > MaxNameLength } ? nickName[..MaxNameLength] : nickName ?? "";

    public readonly string ToJson() => JsonConvert.SerializeObject(this);

    /// <summary>
    /// Parses the profile of a ranked player. Returns an empty profile if the JSON is invalid: it was written on another player's
    /// device and can't be trusted.
    /// </summary>
    public static UserRankProfile FromJson(string text)
    {
        try
        {
            return JsonConvert.DeserializeObject<UserRankProfile?>(text, s_deserializerSettings) ?? default;
        }
        catch (JsonException)
        {
            return default;
        }
    }

    private static readonly JsonSerializerSettings s_deserializerSettings = new() { TypeNameHandling = TypeNameHandling.None, MaxDepth = 4 };
}

/// <summary>A row of the ranking.</summary>
public sealed class UserRankData
{
    /// <summary>1 is the best rank; 0 if there is no score.</summary>
    public long rank;
    public long rankValue;
    public UserRankProfile profile;
}
