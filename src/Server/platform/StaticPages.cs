using System.Text;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>An HTML page, or a redirect to <paramref name="Location"/>.</summary>
internal sealed record HtmlPage(string Text, string? Location = null, int Status = 200)
{
    public static readonly HtmlPage NotFound = new("", Status: 404);

    public static HtmlPage Redirect(string address) => new("", address, 302);
}

/// <summary>Static pages: terms, privacy policy, help.</summary>
internal static class StaticPages
{
    private const string English = "en";
    private const string HtmlExtension = ".html";

    /// <summary>Returns a request handler that responds with a page in the client's preferred language.</summary>
    public static Func<PlatformCall, HtmlPage> GetHandler(string name) => call => call["anchor"] is { Length: > 0 } anchor
        ? HtmlPage.Redirect($"{name}{HtmlExtension}#{Uri.EscapeDataString(anchor)}")
        : Find(name, call);

    /// <summary>Returns the page that a relative link on another page points to.</summary>
    public static HtmlPage HandleRelativeLink(PlatformCall call) => Find(call.Request.Path.Value!.Split('/')[^1], call);

    public static string GetLanguage(PlatformCall call)
    {
        var preferredLanguage = call.Request.Headers.AcceptLanguage.ToString().Split(',', ';')[0].Trim();
        foreach (var language in new[] { preferredLanguage, preferredLanguage.Split('-')[0] })
            if (ContentFiles.Exists(GetPath(language, "terms" + HtmlExtension)))
                return language;
        return English;
    }

    private static HtmlPage Find(string name, PlatformCall call)
    {
        name = name.EndsWith(HtmlExtension, StringComparison.Ordinal) ? name : name + HtmlExtension;
        return ContentFiles.Exists(GetPath(GetLanguage(call), name)) ? new HtmlPage(Encoding.UTF8.GetString(ContentFiles.Read(GetPath(GetLanguage(call), name)))) : HtmlPage.NotFound;
    }

    private static string GetPath(string language, string name) => $"pages/{language}/{name}";
}
