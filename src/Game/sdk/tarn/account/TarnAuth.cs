using Newtonsoft.Json;
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

/// <summary>The player's platform account. The login methods are extension methods.</summary>
public sealed class TarnAuth
{
    public bool IsLogin => LoggedMember is not null;

    public string Udid => TarnAuthService.Data.Udid;

    public TarnAuthMemberResult? LoggedMember => TarnAuthService.Data.LoggedMember;

    public string? AccessToken => Service.TarnHttp.Data.AccessToken;
}

/// <summary>A registered user of the platform service.</summary>
public class TarnAuthMemberResult : VeyBaseResult
{
    [JsonProperty("member_id")] public long MemberId { get; set; }
    [JsonProperty("crt_dt")] public long CrtDt { get; set; }
    [JsonProperty("status_cd")] public string? StatusCd { get; set; }

    /// <summary>The registration method, such as "GUEST" or "FIREBASE_google".</summary>
    [JsonProperty("reg_path")] public string? RegPath { get; set; }
    [JsonProperty("reg_nation")] public string? RegNation { get; set; }
    [JsonProperty("is_guest_login")] public bool IsGuestLogin { get; set; }
    [JsonProperty("force_refresh_token")] public bool ForceRefreshToken { get; set; }
}

public class TarnAuthLoginResult<TMember> : VeyBaseResult where TMember : class
{
    [JsonProperty("access_token")] public string AccessToken { get; set; } = "";
    [JsonProperty("unreg_status")] public string? UnRegStatus { get; set; }
    [JsonProperty("member")] public TMember Member { get; set; } = null!;
}
