namespace HVT;

/// <summary>A message from a web page to the game, sent by opening a URL with a custom scheme.</summary>
/// <param name="Path">The URL between the scheme and the query.</param>
public sealed record WebViewMessage(string RawMessage, string Scheme, string Path, IReadOnlyDictionary<string, string> Args)
{
    public static WebViewMessage Parse(string address)
    {
        var (scheme, rest) = address.Split("://", 2) is [var before, var after] ? (before, after) : ("", address);
        var args = new Dictionary<string, string>();
        if (rest.Split('?', 2) is [var path, var query])
        {
            rest = path;
            foreach (var field in query.Split('&', StringSplitOptions.RemoveEmptyEntries))
                args[Text(field.Split('=')[0])] = field.Split('=', 2) is [_, var value] ? Text(value) : "";
        }
        return new WebViewMessage(address, scheme, rest, args);

        static string Text(string escaped) => Uri.UnescapeDataString(escaped.Replace('+', ' '));
    }
}

/// <summary>Shows a web page over the game. All callbacks are called on the main thread.</summary>
public abstract class WebPageView
{
    /// <summary>Factory for the view that players see. Tests replace it with a view that displays nothing.</summary>
    public static Func<WebPageView> Create { get; set; } = ThrowNotSupported;

    public static WebPageView ThrowNotSupported() => throw new NotSupportedException("This device can't show web pages.");

    public Action<string>? LoadStarted { get; set; }

    /// <summary>Called with the HTTP status and the URL when the page has loaded.</summary>
    public Action<int, string>? LoadFinished { get; set; }

    /// <summary>Called with an error code and a message if the page can't be loaded.</summary>
    public Action<int, string>? LoadFailed { get; set; }

    public Action? ContentProcessTerminated { get; set; }

    /// <summary>Called when the player wants to close the page. Returning false keeps it open.</summary>
    public Func<bool>? ShouldClose { get; set; }

    public Action<WebViewMessage>? MessageReceived { get; set; }

    public Dictionary<string, string> Headers { get; } = [];

    /// <summary>URLs with these schemes are passed to <see cref="MessageReceived"/>, not opened.</summary>
    public HashSet<string> MessageSchemes { get; } = [];

    public virtual void SetFrame(float x, float y, float width, float height) { }

    public abstract void Load(string url);

    public abstract void Show(float animationSeconds);

    public abstract void Close();
}
