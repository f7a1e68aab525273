using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Persistence;

namespace Emberwatch.Server.Platform;

internal enum PlatformTokenKind
{
    /// <summary>Refresh token that keeps a player signed in on a device.</summary>
    Refresh = 1,

    /// <summary>Access token of a platform member.</summary>
    Access = 2,
}

/// <summary>Random tokens for access to the platform service, valid until revoked. The database only stores hashes.</summary>
internal static class PlatformTokens
{
    public static string Create(Database db, PlatformTokenKind kind, string owner)
    {
        var token = Tokens.New();
        db.Execute("INSERT INTO keys (hash, kind, owner) VALUES ($1, $2, $3)", Hash(token), (int)kind, owner);
        return token;
    }

    public static string? FindOwner(Database db, PlatformTokenKind kind, string token) =>
        db.Value<string>("SELECT owner FROM keys WHERE hash = $1 AND kind = $2", Hash(token), (int)kind);

    public static void Revoke(Database db, string token) => db.Execute("DELETE FROM keys WHERE hash = $1", Hash(token));

    public static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}

/// <summary>JSON web tokens, signed with HS256.</summary>
internal static class JsonWebTokens
{
    private static readonly string s_header = Base64Url.EncodeToString("""{"alg":"HS256","typ":"JWT"}"""u8);

    /// <param name="purpose"><see cref="Verify"/> rejects the token for any other purpose.</param>
    public static string Create(Database db, string purpose, JsonObject content)
    {
        content["for"] = purpose;
        var text = $"{s_header}.{Base64Url.EncodeToString(Encoding.UTF8.GetBytes(content.ToJsonString()))}";
        return $"{text}.{Base64Url.EncodeToString(Sign(db, text))}";
    }

    /// <returns>Null if the signature is invalid or the purpose is different.</returns>
    public static JsonObject? Verify(Database db, string purpose, string token)
    {
        var end = token.LastIndexOf('.');
        if (end < 0 || !Base64Url.IsValid(token.AsSpan(end + 1)) || !CryptographicOperations.FixedTimeEquals(Base64Url.DecodeFromChars(token.AsSpan(end + 1)), Sign(db, token[..end])))
            return null;
        var content = JsonNode.Parse(Base64Url.DecodeFromChars(token.Split('.')[1]), documentOptions: new JsonDocumentOptions())!.AsObject();
        return (string?)content["for"] == purpose ? content : null;
    }

    private static byte[] Sign(Database db, string text) => HMACSHA256.HashData(GetOrCreateSigningKey(db), Encoding.UTF8.GetBytes(text));

    private static byte[] GetOrCreateSigningKey(Database db)
    {
        if (db.Value<byte[]>("SELECT value FROM signing_key") is { } known)
            return known;
        var key = RandomNumberGenerator.GetBytes(32);
        db.Execute("INSERT INTO signing_key (value) VALUES ($1)", key);
        return key;
    }
}
