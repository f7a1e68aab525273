using System.Text;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>An HTML page, or a redirect to <paramref name="Location"/>.</summary>
internal sealed record Page(string Text, string? Location = null, int Status = 200)
{
    public static readonly Page Missing = new("", Status: 404);

    public static Page To(string address) => new("", address, 302);
}

/// <summary>Static pages: terms, privacy policy, help.</summary>
internal static class Pages
{
    private const string English = "en";
    private const string Ending = ".html";

    /// <summary>Returns a request handler for a page, which responds in the client's preferred language.</summary>
    public static Func<Visit, Page> Named(string name) => visit => visit["anchor"] is { Length: > 0 } anchor
        ? Page.To($"{name}{Ending}#{Uri.EscapeDataString(anchor)}")
        : Find(name, visit);

    /// <summary>Handles relative links between pages.</summary>
    public static Page Neighbour(Visit visit) => Find(visit.Request.Path.Value!.Split('/')[^1], visit);

    public static string LanguageOf(Visit visit)
    {
        var wanted = visit.Request.Headers.AcceptLanguage.ToString().Split(',', ';')[0].Trim();
        foreach (var language in new[] { wanted, wanted.Split('-')[0] })
            if (ContentFiles.Has(Path(language, "terms" + Ending)))
                return language;
        return English;
    }

    private static Page Find(string name, Visit visit)
    {
        name = name.EndsWith(Ending, StringComparison.Ordinal) ? name : name + Ending;
        return ContentFiles.Has(Path(LanguageOf(visit), name)) ? new Page(Encoding.UTF8.GetString(ContentFiles.Read(Path(LanguageOf(visit), name)))) : Page.Missing;
    }

    private static string Path(string language, string name) => $"pages/{language}/{name}";
}
