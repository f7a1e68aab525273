using System.Globalization;
using System.Text.Json.Nodes;
using Emberwatch.Server.Accounts;

namespace Emberwatch.Server.Platform;

/// <summary>Platform accounts. Each belongs to a user of the sign-in service.</summary>
internal sealed class Members(ServerOptions options)
{
    private const string Guest = "GUEST";
    private const string NoEntry = "1001";
    private const string WrongApp = "1002";

    public JsonNode LogIn(Visit visit)
    {
        CheckApp(visit);
        var user = SignInService.UserOf(visit.Db, visit["provider_jwt"]);
        // Ask the sign-in service for the linked accounts: the token may have been issued before an account was linked.
        if (user is null || (visit["provider"] == Guest ? SignInService.Providers(visit.Db, user).Count > 0 : visit["provider_user_srl"] != user))
            throw new Refused(NoEntry, "The sign-in proves nothing.");
        var member = visit.Db.Value<long>("SELECT id FROM members WHERE sign_in = $1", user);
        if (member == 0)
            member = visit.Db.Value<long>("INSERT INTO members (sign_in, nation, created) VALUES ($1, $2, $3) RETURNING id", user, Nation(visit), visit.Now);
        return Welcome(visit, member, Keys.Give(visit.Db, KeyKind.Access, member.ToString(CultureInfo.InvariantCulture)));
    }

    public JsonNode LogInAgain(Visit visit)
    {
        CheckApp(visit);
        var member = Sender(visit);
        return visit.Db.Value<string>("SELECT sign_in FROM members WHERE id = $1", member) == visit["provider_user_srl"]
            ? Welcome(visit, member, visit.AccessToken)
            : throw new Refused(NoEntry, "The access token is somebody else's.");
    }

    public JsonNode LogOut(Visit visit)
    {
        Sender(visit);
        Keys.TakeBack(visit.Db, visit.AccessToken);
        return true;
    }

    /// <summary>
    /// Deletes the member, or marks it for deletion in "addDay" days. The access
    /// token stays valid: the game needs it to delete the player at the game server.
    /// </summary>
    public JsonNode Leave(Visit visit)
    {
        var member = Sender(visit);
        var end = visit.Now + visit.Number("addDay") * Tokens.Days;
        visit.Db.Execute("UPDATE members SET leaves = $2, sign_in = CASE WHEN $2 > $3 THEN sign_in END WHERE id = $1", member, end, visit.Now);
        return new JsonObject
        {
            ["leave"] = new JsonObject { ["crtDt"] = visit.Now, ["status"] = end > visit.Now ? "WAIT" : "LEFT", ["unregdt"] = end },
            ["revokeApple"] = PracticeAccounts.IsCode(visit.Db, visit["code"]) ? new JsonObject { ["code"] = 0, ["message"] = "revoked" } : null,
        };
    }

    public JsonNode Unlinked(Visit visit)
    {
        Sender(visit);
        return SignInService.UserOf(visit.Db, visit["provider_jwt"]) == visit["provider_user_srl"] ? new JsonObject() : throw new Refused(NoEntry, "The sign-in proves nothing.");
    }

    /// <summary>Returns the member that already owns a Google or Apple account, after the caller failed to link it.</summary>
    public JsonNode Conflict(Visit visit)
    {
        Sender(visit);
        var provider = visit["provider_sns"] == "APPLE" ? PracticeAccounts.Apple : PracticeAccounts.Google;
        var owner = SignInService.Owner(visit.Db, provider, visit["provider_sns_srl"]);
        var member = visit.Db.Value<long>("SELECT id FROM members WHERE sign_in = $1", owner);
        return member == 0 ? new JsonObject() : new JsonObject
        {
            ["conflict"] = new JsonObject
            {
                ["member_id"] = member.ToString(CultureInfo.InvariantCulture),
                ["provider_user_srl"] = owner,
                ["provider_sns_srl"] = visit["provider_sns_srl"],
                ["provider_sns"] = visit["provider_sns"],
            },
        };
    }

    public JsonNode Analytics(Visit visit)
    {
        Sender(visit);
        return true;
    }

    public JsonNode Consent(Visit visit)
    {
        visit.Db.Execute("UPDATE members SET offers_by_day = $2, offers_by_night = $3 WHERE id = $1",
            Sender(visit), visit["ad_day_agree_yn"] == "Y", visit["ad_night_agree_yn"] == "Y");
        return true;
    }

    public static long Sender(Visit visit) => MemberOf(visit.Db, visit.AccessToken) is > 0 and var member ? member : throw new Refused(NoEntry, "Login required.");

    /// <returns>0 if the token is invalid.</returns>
    public static long MemberOf(Persistence.Database db, string accessToken) =>
        long.TryParse(Keys.Owner(db, KeyKind.Access, accessToken), CultureInfo.InvariantCulture, out var member) ? member : 0;

    private void CheckApp(Visit visit)
    {
        if (visit["app_id"] != options.AppId || visit["app_key"] != options.AppKey || visit["app_secret"] != options.AppSecret)
            throw new Refused(WrongApp, "The platform does not know this app.");
    }

    private static JsonObject Welcome(Visit visit, long member, string token)
    {
        var (user, nation, created, leaves) = visit.Db.Query("SELECT sign_in, nation, created, leaves FROM members WHERE id = $1",
            static row => (row.GetString(0), row.GetString(1), row.GetInt64(2), !row.IsDBNull(3)), member).Single();
        var providers = SignInService.Providers(visit.Db, user);
        return new JsonObject
        {
            ["access_token"] = token,
            ["unreg_status"] = leaves ? "WAIT" : "NONE",
            ["member"] = new JsonObject
            {
                ["member_id"] = member,
                ["crt_dt"] = created,
                ["status_cd"] = "NORMAL",
                ["reg_path"] = providers.Count == 0 ? Guest : "FIREBASE_" + providers[0].Split('.')[0],
                ["reg_nation"] = nation,
                ["is_guest_login"] = providers.Count == 0,
                ["force_refresh_token"] = false,
            },
        };
    }

    /// <summary>Returns the country of the client's language ("us" for "en-US"). Without one ("es-419"), returns "us".</summary>
    private static string Nation(Visit visit) => Array.Find(visit.Request.Headers.AcceptLanguage.ToString().Split(',', ';')[0].Trim().Split('-')[1..],
        static part => part.Length == 2)?.ToLowerInvariant() ?? "us";
}
