using System.Globalization;
using System.Text.Json.Nodes;
using Emberwatch.Server.Accounts;

namespace Emberwatch.Server.Platform;

/// <summary>Accounts of the platform service (members). Each belongs to a user of the sign-in service.</summary>
internal sealed class PlatformMembers(ServerOptions options)
{
    private const string GuestProvider = "GUEST";
    private const string AccessDeniedCode = "1001";
    private const string UnknownAppCode = "1002";

    public JsonNode LogInWithIdToken(PlatformCall call)
    {
        CheckApp(call);
        var user = SignInService.VerifyIdToken(call.Db, call["provider_jwt"]);
        // Guest logins are only for users without a linked account. Ask the sign-in service, because an account may have been
        // linked after the token was issued.
        if (user is null || (call["provider"] == GuestProvider ? SignInService.GetProviders(call.Db, user).Count > 0 : call["provider_user_srl"] != user))
            throw new PlatformCallException(AccessDeniedCode, "The ID token is invalid, or doesn't match the provider or the user.");
        var member = call.Db.Value<long>("SELECT id FROM members WHERE sign_in = $1", user);
        if (member == 0)
            member = call.Db.Value<long>("INSERT INTO members (sign_in, nation, created) VALUES ($1, $2, $3) RETURNING id", user, GetCountry(call), call.Now);
        return CreateLoginResponse(call, member, PlatformTokens.Create(call.Db, PlatformTokenKind.Access, member.ToString(CultureInfo.InvariantCulture)));
    }

    public JsonNode LogInWithAccessToken(PlatformCall call)
    {
        CheckApp(call);
        var member = Authenticate(call);
        return call.Db.Value<string>("SELECT sign_in FROM members WHERE id = $1", member) == call["provider_user_srl"]
            ? CreateLoginResponse(call, member, call.AccessToken)
            : throw new PlatformCallException(AccessDeniedCode, "The access token belongs to another user.");
    }

    public JsonNode LogOut(PlatformCall call)
    {
        Authenticate(call);
        PlatformTokens.Revoke(call.Db, call.AccessToken);
        return true;
    }

    /// <summary>
    /// Deletes the platform member, or schedules the deletion in "addDay" days. Keeps the access token, which the game needs
    /// afterwards to delete the player's data on the game server.
    /// </summary>
    public JsonNode DeleteMember(PlatformCall call)
    {
        var member = Authenticate(call);
        var end = call.Now + call.GetNumber("addDay") * Tokens.MillisecondsPerDay;
        call.Db.Execute("UPDATE members SET leaves = $2, sign_in = CASE WHEN $2 > $3 THEN sign_in END WHERE id = $1", member, end, call.Now);
        return new JsonObject
        {
            ["leave"] = new JsonObject { ["crtDt"] = call.Now, ["status"] = end > call.Now ? "WAIT" : "LEFT", ["unregdt"] = end },
            ["revokeApple"] = TestAccounts.IsValidAppleCode(call.Db, call["code"]) ? new JsonObject { ["code"] = 0, ["message"] = "revoked" } : null,
        };
    }

    public JsonNode ConfirmUnlink(PlatformCall call)
    {
        Authenticate(call);
        return SignInService.VerifyIdToken(call.Db, call["provider_jwt"]) == call["provider_user_srl"] ? new JsonObject() : throw new PlatformCallException(AccessDeniedCode, "The ID token is invalid or belongs to another user.");
    }

    /// <summary>Returns the platform member who already owns the Google or Apple account that the caller tried to link.</summary>
    public JsonNode FindLinkConflict(PlatformCall call)
    {
        Authenticate(call);
        var provider = call["provider_sns"] == "APPLE" ? TestAccounts.Apple : TestAccounts.Google;
        var owner = SignInService.FindOwner(call.Db, provider, call["provider_sns_srl"]);
        var member = call.Db.Value<long>("SELECT id FROM members WHERE sign_in = $1", owner);
        return member == 0 ? new JsonObject() : new JsonObject
        {
            ["conflict"] = new JsonObject
            {
                ["member_id"] = member.ToString(CultureInfo.InvariantCulture),
                ["provider_user_srl"] = owner,
                ["provider_sns_srl"] = call["provider_sns_srl"],
                ["provider_sns"] = call["provider_sns"],
            },
        };
    }

    public JsonNode ReceiveAnalytics(PlatformCall call)
    {
        Authenticate(call);
        return true;
    }

    public JsonNode SetAdConsent(PlatformCall call)
    {
        call.Db.Execute("UPDATE members SET offers_by_day = $2, offers_by_night = $3 WHERE id = $1",
            Authenticate(call), call["ad_day_agree_yn"] == "Y", call["ad_night_agree_yn"] == "Y");
        return true;
    }

    public static long Authenticate(PlatformCall call) => FindMember(call.Db, call.AccessToken) is > 0 and var member ? member : throw new PlatformCallException(AccessDeniedCode, "Login required.");

    /// <returns>0 if the token is invalid.</returns>
    public static long FindMember(Persistence.Database db, string accessToken) =>
        long.TryParse(PlatformTokens.FindOwner(db, PlatformTokenKind.Access, accessToken), CultureInfo.InvariantCulture, out var member) ? member : 0;

    private void CheckApp(PlatformCall call)
    {
        if (call["app_id"] != options.AppId || call["app_key"] != options.AppKey || call["app_secret"] != options.AppSecret)
            throw new PlatformCallException(UnknownAppCode, "Unknown app_id, or wrong app_key or app_secret.");
    }

    private static JsonObject CreateLoginResponse(PlatformCall call, long member, string token)
    {
        var (user, nation, created, isLeaving) = call.Db.Query("SELECT sign_in, nation, created, leaves FROM members WHERE id = $1",
            static row => (row.GetString(0), row.GetString(1), row.GetInt64(2), !row.IsDBNull(3)), member).Single();
        var providers = SignInService.GetProviders(call.Db, user);
        return new JsonObject
        {
            ["access_token"] = token,
            ["unreg_status"] = isLeaving ? "WAIT" : "NONE",
            ["member"] = new JsonObject
            {
                ["member_id"] = member,
                ["crt_dt"] = created,
                ["status_cd"] = "NORMAL",
                ["reg_path"] = providers.Count == 0 ? GuestProvider : "FIREBASE_" + providers[0].Split('.')[0],
                ["reg_nation"] = nation,
                ["is_guest_login"] = providers.Count == 0,
                ["force_refresh_token"] = false,
            },
        };
    }

    /// <summary>Returns the country code from the client's language tag ("de" from "de-DE"); "us" if it has none.</summary>
    private static string GetCountry(PlatformCall call) => Array.Find(call.Request.Headers.AcceptLanguage.ToString().Split(',', ';')[0].Trim().Split('-')[1..],
        static part => part.Length == 2)?.ToLowerInvariant() ?? "us";
}
