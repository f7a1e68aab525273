using System.Text.Json.Nodes;
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Platform;

/// <summary>Manages the users of the sign-in service: anonymous users, and those with Google or Apple accounts.</summary>
internal static class SignInService
{
    public const string IdTokenPurpose = "sign-in";

    // Error codes that the game handles.
    private const string OwnedByAnotherUserCode = "10";
    private const string AlreadyLinkedCode = "15";
    private const string NotLinkedCode = "16";
    private const string UnknownUserCode = "17";
    private const string InvalidCredentialCode = "5";

    private const long IdTokenLifetime = Tokens.MillisecondsPerDay;

    public static JsonNode SignInAnonymously(PlatformCall call) => StartSession(call, CreateUser(call));

    public static JsonNode SignIn(PlatformCall call)
    {
        var account = GetVerifiedAccountId(call);
        var user = FindOwner(call.Db, call["provider"], account);
        if (user is null)
            Link(call, user = CreateUser(call), account);
        return StartSession(call, user);
    }

    public static JsonNode Link(PlatformCall call)
    {
        var (user, account) = (Authenticate(call), GetVerifiedAccountId(call));
        var owner = FindOwner(call.Db, call["provider"], account);
        if (owner is not null && owner != user)
            throw new PlatformCallException(OwnedByAnotherUserCode, "This account belongs to another user.");
        if (owner is null && FindAccount(call.Db, user, call["provider"]) is not null)
            throw new PlatformCallException(AlreadyLinkedCode, "The user is already linked to another account of this provider.");
        if (owner is null)
            Link(call, user, account);
        return CreateUserResponse(call, user);
    }

    public static JsonNode Unlink(PlatformCall call)
    {
        var user = Authenticate(call);
        if (call.Db.Execute("DELETE FROM sign_in_accounts WHERE sign_in = $1 AND provider = $2", user, call["provider"]) == 0)
            throw new PlatformCallException(NotLinkedCode, "The user is not linked to an account of this provider.");
        return CreateUserResponse(call, user);
    }

    public static JsonNode RefreshIdToken(PlatformCall call) => CreateUserResponse(call, Authenticate(call));

    public static JsonNode DeleteUser(PlatformCall call)
    {
        var user = Authenticate(call);
        var response = CreateUserResponse(call, user);
        call.Db.Execute("DELETE FROM sign_ins WHERE id = $1", user);
        call.Db.Execute("DELETE FROM keys WHERE kind = $1 AND owner = $2", (int)PlatformTokenKind.Refresh, user);
        return response;
    }

    /// <summary>Returns the user id from an ID token; null if the token is invalid. Accepts expired tokens.</summary>
    public static string? VerifyIdToken(Database db, string idToken) => (string?)JsonWebTokens.Verify(db, IdTokenPurpose, idToken)?["sub"];

    public static string? FindAccount(Database db, string user, string provider) =>
        db.Value<string>("SELECT account FROM sign_in_accounts WHERE sign_in = $1 AND provider = $2", user, provider);

    public static List<string> GetProviders(Database db, string user) =>
        db.Query("SELECT provider FROM sign_in_accounts WHERE sign_in = $1 ORDER BY provider", static row => row.GetString(0), user);

    public static string? FindOwner(Database db, string provider, string account) =>
        db.Value<string>("SELECT sign_in FROM sign_in_accounts WHERE provider = $1 AND account = $2", provider, account);

    private static string Authenticate(PlatformCall call) => PlatformTokens.FindOwner(call.Db, PlatformTokenKind.Refresh, call["refresh_token"])
        ?? throw new PlatformCallException(UnknownUserCode, "The refresh token is invalid, or its user was deleted.");

    private static string GetVerifiedAccountId(PlatformCall call) => TestAccounts.GetVerifiedAccountId(call, call["provider"], call["token"], call["code"])
        ?? throw new PlatformCallException(InvalidCredentialCode, "The provider's token is invalid.");

    private static string CreateUser(PlatformCall call)
    {
        var id = Guid.NewGuid().ToString("N");
        call.Db.Execute("INSERT INTO sign_ins (id, created) VALUES ($1, $2)", id, call.Now);
        return id;
    }

    private static void Link(PlatformCall call, string user, string account) =>
        call.Db.Execute("INSERT INTO sign_in_accounts (provider, account, sign_in) VALUES ($1, $2, $3)", call["provider"], account, user);

    private static JsonObject StartSession(PlatformCall call, string user)
    {
        var response = CreateUserResponse(call, user);
        response["refresh_token"] = PlatformTokens.Create(call.Db, PlatformTokenKind.Refresh, user);
        return response;
    }

    private static JsonObject CreateUserResponse(PlatformCall call, string user) => new()
    {
        ["user"] = user,
        ["providers"] = new JsonArray([.. GetProviders(call.Db, user).Select(static provider => JsonValue.Create(provider))]),
        ["id_token"] = JsonWebTokens.Create(call.Db, IdTokenPurpose, new JsonObject { ["sub"] = user, ["exp"] = (call.Now + IdTokenLifetime) / 1000, ["jti"] = Guid.NewGuid().ToString("N") }),
    };
}
