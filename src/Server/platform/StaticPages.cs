using System.Text;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>An HTML page, or a redirect to <paramref name="Location"/>.</summary>
internal sealed record Page(string Text, string? Location = null, int Status = 200)
{
    public static readonly Page NotFound = new("", Status: 404);

    public static Page Redirect(string address) => new("", address, 302);
}

/// <summary>Static pages: terms, privacy policy, help.</summary>
internal static class StaticPages
{
    private const string English = "en";
    private const string Extension = ".html";

    /// <summary>Returns a request handler that responds with a page in the client's preferred language.</summary>
    public static Func<PlatformCall, Page> GetHandler(string name) => call => call["anchor"] is { Length: > 0 } anchor
        ? Page.Redirect($"{name}{Extension}#{Uri.EscapeDataString(anchor)}")
        : Find(name, call);

    /// <summary>Handles relative links between pages.</summary>
    public static Page HandleRelativeLink(PlatformCall call) => Find(call.Request.Path.Value!.Split('/')[^1], call);

    public static string GetLanguage(PlatformCall call)
    {
        var preferredLanguage = call.Request.Headers.AcceptLanguage.ToString().Split(',', ';')[0].Trim();
        foreach (var language in new[] { preferredLanguage, preferredLanguage.Split('-')[0] })
            if (ContentFiles.Exists(GetPath(language, "terms" + Extension)))
                return language;
        return English;
    }

    private static Page Find(string name, PlatformCall call)
    {
        name = name.EndsWith(Extension, StringComparison.Ordinal) ? name : name + Extension;
        return ContentFiles.Exists(GetPath(GetLanguage(call), name)) ? new Page(Encoding.UTF8.GetString(ContentFiles.Read(GetPath(GetLanguage(call), name)))) : Page.NotFound;
    }

    private static string GetPath(string language, string name) => $"pages/{language}/{name}";
}
