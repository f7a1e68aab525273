using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Vey.Engine.Http;
using Vey.Engine.WebView;

namespace Vey.Engine.Apple.Web;

public static class VeyAppleSetup
{
    public static bool UseAppleWeb
    {
        get => VeySettings.GetFlag("vey_use_apple_web", defaultValue: false);
        set => VeySettings.SetFlag("vey_use_apple_web", value);
    }

    public static string? WebClientId
    {
        get => VeySettings.Get("vey_apple_web_client_id");
        set => VeySettings.Set("vey_apple_web_client_id", value);
    }

    /// <summary>URL to which Apple sends its response.</summary>
    public static string? RedirectUri
    {
        get => VeySettings.Get("vey_apple_redirect_uri");
        set => VeySettings.Set("vey_apple_redirect_uri", value);
    }
}

/// <summary>Signs in with Apple on a web page, for devices without Apple's native sign-in.</summary>
public static class VeyAppleWithWeb
{
    public static async Task<VeyAppleCredential> LoginAsync()
    {
        if (!VeyAppleSetup.UseAppleWeb)
            throw new VeyAppleException("Apple web is not enabled, Engine > Vey > Apple > Setup");
        if (VeyAppleSetup.WebClientId is not { Length: > 0 } client)
            throw new VeyAppleException("Apple web client id is empty, Engine > Vey > Apple > Setup");
        if (VeyAppleSetup.RedirectUri is not { Length: > 0 } redirect)
            throw new VeyAppleException("Apple redirect uri is empty, Engine > Vey > Apple > Setup");
        return await VeyAppleWebImpl.LoginAsync(client, redirect);
    }

    public static void Logout() => VeyApple.Logout();
}

public static class VeyAppleWebImpl
{
    public static async Task<VeyAppleCredential> LoginAsync(string webClientId, string redirectUri)
    {
        var state = Guid.NewGuid().ToString();
        var query = new OrderedDictionary<string, object?>
        {
            ["response_type"] = "code id_token",
            ["response_mode"] = "form_post",
            ["client_id"] = webClientId,
            ["scope"] = "name email",
            ["state"] = state,
            ["redirect_uri"] = redirectUri,
        };
        var url = $"{PlatformSettings.Current.GetHost("APPLE")}/providers/apple/authorize?{query.ToQueryString()}";
        VeyLogger.Info($"[Apple] Authorize, {SecretMask.MaskUrl(url)}");
        try
        {
            var message = await new VeyWebView().AddUrlScheme("vey").LoadAndShowAsync(url);
            var response = JObject.FromObject(message.Args).ToObject<VeyAppWebResponse>()!;
            // A response with another state belongs to a different request, possibly an attacker's (CSRF).
            if (response.State != state)
                throw new VeyAppleException("Apple login error, the response has the wrong state.");
            if (response.GetAppleUser() is not { Length: > 0 } user)
                throw new VeyAppleException("Apple login error, the response contains no user.");
            VeyAppleData.AppleUserId = user;
            return new VeyAppleCredential(user, response.Email, response.Name, response.IdToken!, response.Code ?? "");
        }
        catch (VeyWebViewCustomUrlException error)
        {
            throw new VeyAppleException($"Apple login error, {error.WebViewMessage.Args.GetValueOrDefault("error")}");
        }
    }
}

/// <summary>Response of Apple's sign-in page.</summary>
public sealed class VeyAppWebResponse
{
    [JsonProperty("state")] public string? State { get; set; }
    [JsonProperty("code")] public string? Code { get; set; }
    [JsonProperty("id_token")] public string? IdToken { get; set; }
    [JsonProperty("email")] public string? Email { get; set; }
    [JsonProperty("name")] public string? Name { get; set; }

    /// <summary>The user id in the identity token, or empty. The sign-in service verifies the token's signature.</summary>
    public string GetAppleUser()
    {
        if (IdToken?.Split('.') is not [_, var payload, ..])
            return "";
        payload = payload.Replace('_', '/').Replace('-', '+');
        payload = payload.PadRight((payload.Length + 3) / 4 * 4, '=');
        try
        {
            return payload.FromBase64String().FromJson<JObject>()?.Value<string>("sub") ?? "";
        }
        catch (Exception error) when (error is FormatException or JsonException)
        {
            return "";
        }
    }
}
