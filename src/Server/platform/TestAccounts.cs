using System.Text.Json.Nodes;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Platform;

/// <summary>
/// Test accounts in place of real Google and Apple accounts. They need no
/// password, and are hard-coded so that no file contains their email addresses.
/// </summary>
internal static class TestAccounts
{
    public const string Google = "google.com";
    public const string Apple = "apple.com";

    private const string AppleCodePurpose = "apple-code";

    private static readonly Person[] s_all =
    [
        new(Google, "104110001", "Rowan", "rowan.reed@practice.example", "rowan"),
        new(Google, "104110002", "Juno", "juno.tallow@practice.example", "juno"),
        new(Google, "104110003", "Mira", "mira.fenn@practice.example", "mira"),
        new(Apple, "000811.0a1b", "Oskar", "oskar.birk@practice.example", "oskar"),
        new(Apple, "000811.0a2c", "Sable", "sable.quill@practice.example", "sable"),
    ];

    /// <param name="Face">Name of the hero whose portrait is shown.</param>
    public sealed record Person(string Provider, string Id, string Name, string Mail, string Face);

    public static IEnumerable<Person> GetAccounts(string provider) => s_all.Where(person => person.Provider == provider);

    public static Person? Find(string provider, string id) => GetAccounts(provider).FirstOrDefault(person => person.Id == id);

    public static JsonNode ListGoogle(PlatformCall call) => new JsonArray([.. GetAccounts(Google).Select(static person => new JsonObject
    {
        ["id"] = person.Id,
        ["name"] = person.Name,
        ["mail"] = person.Mail,
        ["face"] = person.Face,
    })]);

    public static JsonNode SignInGoogle(PlatformCall call) => Find(Google, call["account"]) is { } person
        ? new JsonObject { ["user"] = person.Id, ["id_token"] = Token(call.Db, person, call["client_id"]) }
        : throw new PlatformCallException("7", "There is no such account.");

    public static string Token(Database db, Person person, string client) =>
        JsonWebTokens.Write(db, person.Provider, new JsonObject { ["sub"] = person.Id, ["aud"] = client });

    /// <summary>
    /// Returns an authorization code of Apple. It comes with the ID token, and allows the platform to revoke the sign-in later.
    /// </summary>
    public static string Code(Database db, Person person) =>
        JsonWebTokens.Write(db, AppleCodePurpose, new JsonObject { ["sub"] = person.Id, ["jti"] = Guid.NewGuid().ToString("N") });

    public static bool IsValidCode(Database db, string code) => JsonWebTokens.Read(db, AppleCodePurpose, code) is not null;

    /// <returns>The account id; null if token or code is invalid.</returns>
    public static string? Verify(PlatformCall call, string provider, string token, string code)
    {
        var account = (string?)JsonWebTokens.Read(call.Db, provider, token)?["sub"];
        return provider != Apple || (string?)JsonWebTokens.Read(call.Db, AppleCodePurpose, code)?["sub"] == account ? account : null;
    }
}
