namespace HVT;

/// <summary>A page tried to go to an address that belongs to the game.</summary>
/// <param name="Path">What follows the scheme, without the query.</param>
public sealed record WebViewMessage(string RawMessage, string Scheme, string Path, IReadOnlyDictionary<string, string> Args)
{
    public static WebViewMessage From(string address)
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

/// <summary>Shows one web page over the game. Everything it tells arrives on the main thread.</summary>
public abstract class PageView
{
    /// <summary>Makes the one that players see; tests read pages without a screen.</summary>
    public static Func<PageView> Create { get; set; } = None;

    public static PageView None() => throw new NotSupportedException("This device shows no pages.");

    public Action<string>? Started { get; set; }

    /// <summary>HTTP status and address.</summary>
    public Action<int, string>? Finished { get; set; }

    public Action<int, string>? Failed { get; set; }

    public Action? Terminated { get; set; }

    /// <summary>The player wants to close the page; true lets them.</summary>
    public Func<bool>? ShouldClose { get; set; }

    public Action<WebViewMessage>? MessageReceived { get; set; }

    public Dictionary<string, string> Headers { get; } = [];

    /// <summary>Addresses of these are told instead of opened.</summary>
    public HashSet<string> Schemes { get; } = [];

    public virtual void SetFrame(float x, float y, float width, float height) { }

    public abstract void Load(string url);

    public abstract void Show(float seconds);

    public abstract void Close();
}
