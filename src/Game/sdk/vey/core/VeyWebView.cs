using Vey.Engine.Http;

namespace Vey.Engine.WebView;

public sealed class VeyWebViewException(string url, int statusCode, string message)
    : VeyException($"{statusCode}, {message}")
{
    public string Url { get; } = url;

    public int StatusCode { get; } = statusCode;
}

/// <summary>Thrown if the web page reports an error.</summary>
public sealed class VeyWebViewCustomUrlException(string url, WebViewMessage message) : VeyException(SecretMask.MaskUrl(message.RawMessage))
{
    public string Url { get; } = url;

    public WebViewMessage WebViewMessage { get; } = message;
}

/// <summary>Shows a web page and waits for its result. Only the first result counts.</summary>
public sealed class VeyWebView
{
    private const float ShowAnimationSeconds = 0.35f;
    private const int FirstErrorStatus = 400;

    private readonly Dictionary<string, Func<string, WebViewMessage, bool>> customUrlFuncs = [];
    private readonly TaskCompletionSource<WebViewMessage> source = new();
    private readonly WebPageView _webView = WebPageView.Create();
    private string currentUrl = "";

    public VeyWebView()
    {
        _webView.LoadStarted = url => currentUrl = url;
        _webView.LoadFinished = OnPageFinished;
        _webView.LoadFailed = OnLoadingErrorReceived;
        _webView.ContentProcessTerminated = OnWebContentProcessTerminated;
        _webView.ShouldClose = OnShouldClose;
        _webView.MessageReceived = OnMessageReceived;
    }

    public bool IsShow { get; private set; }

    public Task<WebViewMessage> GetTask() => source.Task;

    public WebPageView GetWebView() => _webView;

    public VeyWebView SetHeaders(IReadOnlyDictionary<string, string>? headers)
    {
        foreach (var (name, text) in headers ?? new Dictionary<string, string>())
            _webView.Headers[name] = text;
        return this;
    }

    public VeyWebView AddUrlScheme(string scheme)
    {
        _webView.MessageSchemes.Add(scheme);
        return this;
    }

    /// <param name="handler">Receives the page's URL and the message. True closes the page, with the message as its result.</param>
    public VeyWebView AddUrlScheme(string scheme, Func<string, WebViewMessage, bool> handler)
    {
        customUrlFuncs[scheme] = handler;
        return AddUrlScheme(scheme);
    }

    public VeyWebView SetFrame(float x, float y, float width, float height)
    {
        _webView.SetFrame(x, y, width, height);
        return this;
    }

    public Task<WebViewMessage> LoadAndShowAsync(string url) => LoadAndWaitForResultAsync(url, showImmediately: true);

    /// <summary>Loads a page, and only shows the view when the page has loaded.</summary>
    public Task<WebViewMessage> LoadedShowAsync(string url) => LoadAndWaitForResultAsync(url, showImmediately: false);

    public void Close() => _webView.Close();

    private async Task<WebViewMessage> LoadAndWaitForResultAsync(string url, bool showImmediately)
    {
        try
        {
            _webView.Load(url);
            if (showImmediately && !IsShow) // the page may have loaded and appeared already
                Show();
            return await source.Task;
        }
        finally
        {
            Close();
        }
    }

    private void Show()
    {
        IsShow = true;
        _webView.Show(ShowAnimationSeconds);
    }

    private void OnPageFinished(int statusCode, string url)
    {
        currentUrl = url;
        VeyLogger.Info($"[WebView] OnPageFinished, StatusCode:{statusCode}, Url: {SecretMask.MaskUrl(url)}");
        if (statusCode >= FirstErrorStatus)
            source.TrySetException(new VeyWebViewException(url, statusCode, $"StatusCode: {statusCode}"));
        else if (!IsShow)
            Show();
    }

    private void OnLoadingErrorReceived(int errorCode, string errorMessage)
    {
        VeyLogger.Warn($"[WebView] OnLoadingErrorReceived, ErrorCode: {errorCode}, ErrorMessage: {errorMessage}, url: {SecretMask.MaskUrl(currentUrl)}");
        // Ignore codes 102 and -999, which only mean that the page redirected before it had loaded.
        if (errorCode != 102 && !(errorCode == -999 && errorMessage.Contains("NSURLErrorDomain", StringComparison.Ordinal)))
            source.TrySetException(new VeyWebViewException(currentUrl, errorCode, errorMessage));
    }

    private void OnWebContentProcessTerminated()
    {
        VeyLogger.Warn($"[WebView] OnWebContentProcessTerminated, Url: {SecretMask.MaskUrl(currentUrl)}");
        source.TrySetException(new VeyWebViewException(currentUrl, -1, "WebContentProcessTerminated, Low memory"));
    }

    private bool OnShouldClose()
    {
        source.TrySetException(new VeyCancelException());
        return true;
    }

    private void OnMessageReceived(WebViewMessage message)
    {
        var maskedMessage = SecretMask.MaskUrl(message.RawMessage);
        VeyLogger.Info($"[WebView] OnMessageReceived, Message: {maskedMessage}");
        if (customUrlFuncs.TryGetValue(message.Scheme, out var handler))
        {
            VeyLogger.Info($"[WebView] Scheme, {message.Scheme}");
            try
            {
                if (handler(currentUrl, message))
                {
                    source.TrySetResult(message);
                    return;
                }
            }
            catch (Exception error)
            {
                source.TrySetException(error);
                return;
            }
        }
        if (message.Path.Length > 0)
            VeyLogger.Info($"[WebView] Path, {message.Path}");
        if (PathEndsWith("cancel") || PathEndsWith("close"))
            source.TrySetException(new VeyCancelException());
        else if (PathEndsWith("error") || PathEndsWith("fail"))
            source.TrySetException(new VeyWebViewCustomUrlException(currentUrl, message));
        else if (PathEndsWith("success"))
            source.TrySetResult(message);
        else
            VeyLogger.Warn($"[WebView] Unknown Received Message, {maskedMessage}");

        bool PathEndsWith(string end) => message.Path.EndsWith(end, StringComparison.Ordinal);
    }
}
