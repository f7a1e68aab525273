using System.Text.Json.Nodes;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Platform;

/// <summary>
/// Test accounts in place of real Google and Apple accounts. They need no password, and
/// are hard-coded so that the content files don't contain email addresses.
/// </summary>
internal static class TestAccounts
{
    public const string Google = "google.com";
    public const string Apple = "apple.com";

    private const string AppleCodePurpose = "apple-code";

    private static readonly Account[] s_accounts =
    [
        new(Google, "104110001", "Rowan", "rowan.reed@practice.example", "rowan"),
        new(Google, "104110002", "Juno", "juno.tallow@practice.example", "juno"),
        new(Google, "104110003", "Mira", "mira.fenn@practice.example", "mira"),
        new(Apple, "000811.0a1b", "Oskar", "oskar.birk@practice.example", "oskar"),
        new(Apple, "000811.0a2c", "Sable", "sable.quill@practice.example", "sable"),
    ];

    /// <param name="Face">Name of the hero whose portrait is shown.</param>
    public sealed record Account(string Provider, string Id, string Name, string Mail, string Face);

    public static IEnumerable<Account> GetAccounts(string provider) => s_accounts.Where(account => account.Provider == provider);

    public static Account? Find(string provider, string id) => GetAccounts(provider).FirstOrDefault(account => account.Id == id);

    public static JsonNode ListGoogleAccounts(PlatformCall call) => new JsonArray([.. GetAccounts(Google).Select(static account => new JsonObject
    {
        ["id"] = account.Id,
        ["name"] = account.Name,
        ["mail"] = account.Mail,
        ["face"] = account.Face,
    })]);

    public static JsonNode SignInWithGoogle(PlatformCall call) => Find(Google, call["account"]) is { } account
        ? new JsonObject { ["user"] = account.Id, ["id_token"] = CreateIdToken(call.Db, account, call["client_id"]) }
        : throw new PlatformCallException("7", "There is no such account.");

    public static string CreateIdToken(Database db, Account account, string client) =>
        JsonWebTokens.Create(db, account.Provider, new JsonObject { ["sub"] = account.Id, ["aud"] = client });

    /// <summary>
    /// Creates an authorization code, which Apple sends with the ID token. The platform service needs the code to revoke the
    /// sign-in later.
    /// </summary>
    public static string CreateAppleCode(Database db, Account account) =>
        JsonWebTokens.Create(db, AppleCodePurpose, new JsonObject { ["sub"] = account.Id, ["jti"] = Guid.NewGuid().ToString("N") });

    public static bool IsValidAppleCode(Database db, string code) => JsonWebTokens.Verify(db, AppleCodePurpose, code) is not null;

    /// <returns>The account id; null if token or code is invalid.</returns>
    public static string? GetVerifiedAccountId(PlatformCall call, string provider, string token, string code)
    {
        var account = (string?)JsonWebTokens.Verify(call.Db, provider, token)?["sub"];
        return provider != Apple || (string?)JsonWebTokens.Verify(call.Db, AppleCodePurpose, code)?["sub"] == account ? account : null;
    }
}
