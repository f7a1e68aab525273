using System.Net;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>The web pages of "Sign in with Apple", with test accounts.</summary>
internal static class AppleSignIn
{
    public const string Callback = "/api/accounts/apple/callback";

    private const string Game = "vey://apple/";

    /// <summary>Page on which the player selects an account. Only accepts the platform's callback as redirect URL.</summary>
    public static Page Authorize(Visit visit)
    {
        if (visit["redirect_uri"] != $"https://{visit.Request.Host}{Callback}" || visit["state"].Length == 0)
            return Page.Missing;
        var query = visit.Request.QueryString.Value;
        var language = Pages.LanguageOf(visit);
        var accounts = PracticeAccounts.Of(PracticeAccounts.Apple)
            .Select(person => $"""<p><a href="choose{query}&amp;account={person.Id}">{person.Name}</a></p>""");
        return new Page($"""
            <html><title>Apple</title>
            <h2>{Texts.InTable("label_pick_account", language)}</h2>
            <p>{Texts.InTable("label_pick_account_note", language)}</p>
            {string.Join('\n', accounts)}
            <p><a href="{Game}cancel">{Texts.InTable("label_cancel", language)}</a></p></html>
            """);
    }

    /// <summary>Sends the selected account to the callback. The game submits forms without a button automatically.</summary>
    public static Page Choose(Visit visit)
    {
        if (PracticeAccounts.Find(PracticeAccounts.Apple, visit["account"]) is not { } person || visit["redirect_uri"] != $"https://{visit.Request.Host}{Callback}")
            return Page.Missing;
        var fields = new Dictionary<string, string>
        {
            ["state"] = visit["state"],
            ["code"] = PracticeAccounts.Code(visit.Db, person),
            ["id_token"] = PracticeAccounts.Token(visit.Db, person, visit["client_id"]),
        };
        // Apple only sends email and name at the first sign-in.
        if (SignInService.Owner(visit.Db, person.Provider, person.Id) is null)
            (fields["email"], fields["name"]) = (person.Mail, person.Name);
        return new Page($"""
            <html><title>Apple</title>
            <form action="{WebUtility.HtmlEncode(visit["redirect_uri"])}" method="post">
            {string.Join('\n', fields.Select(static field => $"""<input type="hidden" name="{field.Key}" value="{WebUtility.HtmlEncode(field.Value)}">"""))}
            </form></html>
            """);
    }

    /// <summary>Callback of the platform: redirects to a URL that the game handles.</summary>
    public static Page Return(Visit visit)
    {
        var fields = new[] { "state", "code", "id_token", "email", "name" }.Where(name => visit[name].Length > 0)
            .Select(name => $"{name}={Uri.EscapeDataString(visit[name])}");
        return Page.To(visit["error"].Length > 0 ? $"{Game}error?error={Uri.EscapeDataString(visit["error"])}" : $"{Game}success?{string.Join('&', fields)}");
    }
}
