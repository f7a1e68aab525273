using Vey.Engine.Http;
using Vey.Engine.WebView;

namespace Vey.Engine.Tarn.Service;

/// <summary>Shows web pages of the platform service in full screen.</summary>
internal static class PlatformPage
{
    public const string Scheme = "quillbayplus";

    public static string GetUrl(string path, IDictionary<string, object?> query) => $"{TarnConstants.Domain.Api}{path}?{query.ToQueryString()}";

    /// <summary>Shows a page. The task completes when the player closes it.</summary>
    public static async Task ShowAsync(string logTag, string url)
    {
        VeyLogger.Info($"[{logTag}] Open, {url}");
        try
        {
            await new VeyWebView().AddUrlScheme(Scheme, static (_, message) => message.Args.GetValueOrDefault("close") == "true").LoadAndShowAsync(url);
        }
        catch (VeyCancelException)
        {
            // This exception only means that the player closed the web page.
        }
    }
}
