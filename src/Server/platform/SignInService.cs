using System.Text.Json.Nodes;
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Platform;

/// <summary>Manages the users of the sign-in service: anonymous users, and those with Google or Apple accounts.</summary>
internal static class SignInService
{
    public const string IdToken = "sign-in";

    // Error codes that the game handles.
    private const string OwnedByAnother = "10";
    private const string AlreadyLinked = "15";
    private const string NotLinked = "16";
    private const string UnknownUser = "17";
    private const string InvalidProof = "5";

    private const long TokenLife = Tokens.Days;

    public static JsonNode Anonymous(Visit visit) => Enter(visit, Create(visit));

    public static JsonNode SignIn(Visit visit)
    {
        var account = Proven(visit);
        var user = Owner(visit.Db, visit["provider"], account);
        if (user is null)
            Link(visit, user = Create(visit), account);
        return Enter(visit, user);
    }

    public static JsonNode Link(Visit visit)
    {
        var (user, account) = (User(visit), Proven(visit));
        var owner = Owner(visit.Db, visit["provider"], account);
        if (owner is not null && owner != user)
            throw new Refused(OwnedByAnother, "This account belongs to another user.");
        if (owner is null && Account(visit.Db, user, visit["provider"]) is not null)
            throw new Refused(AlreadyLinked, "The user has another account of this provider.");
        if (owner is null)
            Link(visit, user, account);
        return About(visit, user);
    }

    public static JsonNode Unlink(Visit visit)
    {
        var user = User(visit);
        if (visit.Db.Execute("DELETE FROM sign_in_accounts WHERE sign_in = $1 AND provider = $2", user, visit["provider"]) == 0)
            throw new Refused(NotLinked, "The user has no account of this provider.");
        return About(visit, user);
    }

    public static JsonNode Token(Visit visit) => About(visit, User(visit));

    public static JsonNode Delete(Visit visit)
    {
        var user = User(visit);
        var last = About(visit, user);
        visit.Db.Execute("DELETE FROM sign_ins WHERE id = $1", user);
        visit.Db.Execute("DELETE FROM keys WHERE kind = $1 AND owner = $2", (int)KeyKind.Session, user);
        return last;
    }

    /// <summary>Returns the user id from an ID token; null if the token is invalid. Accepts expired tokens.</summary>
    public static string? UserOf(Database db, string idToken) => (string?)Signed.Read(db, IdToken, idToken)?["sub"];

    public static string? Account(Database db, string user, string provider) =>
        db.Value<string>("SELECT account FROM sign_in_accounts WHERE sign_in = $1 AND provider = $2", user, provider);

    public static List<string> Providers(Database db, string user) =>
        db.Query("SELECT provider FROM sign_in_accounts WHERE sign_in = $1 ORDER BY provider", static row => row.GetString(0), user);

    public static string? Owner(Database db, string provider, string account) =>
        db.Value<string>("SELECT sign_in FROM sign_in_accounts WHERE provider = $1 AND account = $2", provider, account);

    private static string User(Visit visit) => Keys.Owner(visit.Db, KeyKind.Session, visit["refresh_token"])
        ?? throw new Refused(UnknownUser, "There is no such user.");

    private static string Proven(Visit visit) => PracticeAccounts.Prove(visit, visit["provider"], visit["token"], visit["code"])
        ?? throw new Refused(InvalidProof, "The provider did not sign this.");

    private static string Create(Visit visit)
    {
        var id = Guid.NewGuid().ToString("N");
        visit.Db.Execute("INSERT INTO sign_ins (id, created) VALUES ($1, $2)", id, visit.Now);
        return id;
    }

    private static void Link(Visit visit, string user, string account) =>
        visit.Db.Execute("INSERT INTO sign_in_accounts (provider, account, sign_in) VALUES ($1, $2, $3)", visit["provider"], account, user);

    private static JsonObject Enter(Visit visit, string user)
    {
        var answer = About(visit, user);
        answer["refresh_token"] = Keys.Give(visit.Db, KeyKind.Session, user);
        return answer;
    }

    private static JsonObject About(Visit visit, string user) => new()
    {
        ["user"] = user,
        ["providers"] = new JsonArray([.. Providers(visit.Db, user).Select(static provider => JsonValue.Create(provider))]),
        ["id_token"] = Signed.Write(visit.Db, IdToken, new JsonObject { ["sub"] = user, ["exp"] = (visit.Now + TokenLife) / 1000, ["jti"] = Guid.NewGuid().ToString("N") }),
    };
}
