using Newtonsoft.Json;

namespace HVT;

/// <summary>What others see of a ranked player. It travels with every score, in this order of members.</summary>
public struct UserRankProfile
{
    public string? nickName;
    public int profileIconKey;
    public int characterKey;

    private const int LongestName = 15;

    /// <summary>No longer than names can be here.</summary>
    [JsonIgnore]
    public readonly string ShownName => nickName is { Length: > LongestName } ? nickName[..LongestName] : nickName ?? "";

    public readonly string ToJson() => JsonConvert.SerializeObject(this);

    /// <summary>The text comes from other players' devices: what can't be read is nobody's profile.</summary>
    public static UserRankProfile Read(string text)
    {
        try
        {
            return JsonConvert.DeserializeObject<UserRankProfile?>(text, s_plain) ?? default;
        }
        catch (JsonException)
        {
            return default;
        }
    }

    private static readonly JsonSerializerSettings s_plain = new() { TypeNameHandling = TypeNameHandling.None, MaxDepth = 4 };
}

/// <summary>A row of the ranking.</summary>
public sealed class UserRankData
{
    /// <summary>1 is the first; 0 without a score.</summary>
    public long rank;
    public long rankValue;
    public UserRankProfile profile;
}
