using System.Net;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>The web pages of "Sign in with Apple", with test accounts.</summary>
internal static class AppleSignIn
{
    public const string Callback = "/api/accounts/apple/callback";

    private const string RedirectUri = "vey://apple/";

    /// <summary>Page on which the player selects an account. Only accepts the platform's callback as redirect URL.</summary>
    public static HtmlPage Authorize(PlatformCall call)
    {
        if (call["redirect_uri"] != $"https://{call.Request.Host}{Callback}" || call["state"].Length == 0)
            return HtmlPage.NotFound;
        var query = call.Request.QueryString.Value;
        var language = StaticPages.GetLanguage(call);
        var accounts = TestAccounts.GetAccounts(TestAccounts.Apple)
            .Select(account => $"""<p><a href="choose{query}&amp;account={account.Id}">{account.Name}</a></p>""");
        return new HtmlPage($"""
            <html><title>Apple</title>
            <h2>{LocalizedTexts.Find("label_pick_account", language)}</h2>
            <p>{LocalizedTexts.Find("label_pick_account_note", language)}</p>
            {string.Join('\n', accounts)}
            <p><a href="{RedirectUri}cancel">{LocalizedTexts.Find("label_cancel", language)}</a></p></html>
            """);
    }

    /// <summary>
    /// Returns a page with a form that sends the selected account to the callback. The form has no button, so the game submits
    /// it automatically.
    /// </summary>
    public static HtmlPage ChooseAccount(PlatformCall call)
    {
        if (TestAccounts.Find(TestAccounts.Apple, call["account"]) is not { } person || call["redirect_uri"] != $"https://{call.Request.Host}{Callback}")
            return HtmlPage.NotFound;
        var fields = new Dictionary<string, string>
        {
            ["state"] = call["state"],
            ["code"] = TestAccounts.CreateAppleCode(call.Db, person),
            ["id_token"] = TestAccounts.CreateIdToken(call.Db, person, call["client_id"]),
        };
        // Apple only sends email and name at the first sign-in.
        if (SignInService.FindOwner(call.Db, person.Provider, person.Id) is null)
            (fields["email"], fields["name"]) = (person.Mail, person.Name);
        return new HtmlPage($"""
            <html><title>Apple</title>
            <form action="{WebUtility.HtmlEncode(call["redirect_uri"])}" method="post">
            {string.Join('\n', fields.Select(static field => $"""<input type="hidden" name="{field.Key}" value="{WebUtility.HtmlEncode(field.Value)}">"""))}
            </form></html>
            """);
    }

    /// <summary>The platform's callback: redirects to a URL with the sign-in result, which the game handles.</summary>
    public static HtmlPage HandleCallback(PlatformCall call)
    {
        var fields = new[] { "state", "code", "id_token", "email", "name" }.Where(name => call[name].Length > 0)
            .Select(name => $"{name}={Uri.EscapeDataString(call[name])}");
        return HtmlPage.Redirect(call["error"].Length > 0 ? $"{RedirectUri}error?error={Uri.EscapeDataString(call["error"])}" : $"{RedirectUri}success?{string.Join('&', fields)}");
    }
}
