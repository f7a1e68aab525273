using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Tarn.Auth.Firebase;

public sealed class TarnAuthFirebaseLoginResult : TarnAuthLoginResult<TarnAuthMemberResult>;

public sealed class TarnAuthFirebaseUnlinkResult : VeyBaseResult;

public sealed class TarnAuthFirebaseLeaveResult : VeyBaseResult
{
    [JsonProperty("leave")] public TarnAuthFirebaseLeaveInfoResult? Leave { get; set; }

    /// <summary>
    /// Whether the game's access to the player's Apple account was revoked, as a
    /// <see cref="TarnAuthFirebaseLeaveRevokeAppleResult"/>.
    /// </summary>
    [JsonProperty("revokeApple")] public JToken? RevokeApple { get; set; }
}

public sealed class TarnAuthFirebaseLeaveInfoResult : VeyBaseResult
{
    [JsonProperty("crtDt")] public long CrtDt { get; set; }
    [JsonProperty("status")] public string? Status { get; set; }

    /// <summary>When the platform service will delete the account.</summary>
    [JsonProperty("unregdt")] public long UnRegDt { get; set; }
}

/// <summary>Currently unused.</summary>
public sealed class TarnAuthFirebaseLeaveRevokeAppleResult : VeyBaseResult
{
    [JsonProperty("code")] public int Code { get; set; }
    [JsonProperty("message")] public string? Message { get; set; }
}

public sealed class TarnAuthFirebaseConflictSearchResult : VeyBaseResult
{
    [JsonProperty("conflict")] public TarnAuthFirebaseConflictMemberResult? ConflictInfo { get; set; }
}

/// <summary>Owner of an account that another player has tried to link.</summary>
public sealed class TarnAuthFirebaseConflictMemberResult : VeyBaseResult
{
    [JsonProperty("member_id")] public string? MemberId { get; set; }
    [JsonProperty("provider_user_srl")] public string? ProviderUserSrl { get; set; }
    [JsonProperty("provider_sns_srl")] public string? ProviderSnsSrl { get; set; }
    [JsonProperty("provider_sns")] public string? ProviderSns { get; set; }
}

/// <summary>Thrown on an attempt to unlink the only provider, which would lock the player out.</summary>
public sealed class TarnFirebaseAuthUnlinkException() : TarnAuthException("Account Link Status 1 : 1 or Guest Status.");

public sealed class TarnFirebaseAuthLinkConflictException(string message, TarnAuthFirebaseConflictMemberResult? info) : TarnAuthException(message)
{
    public TarnAuthFirebaseConflictMemberResult? ConflictInfo { get; } = info;
}
