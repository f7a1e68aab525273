using System.Text;

namespace HVT;

/// <summary>Loads web pages and navigates between them: links, forms, redirects and back navigation.</summary>
public abstract class WebPageBrowser : WebPageView
{
    private const int MaxRedirects = 10;

    private readonly Stack<(string Address, float ScrollPosition)> _history = [];
    private string _currentUrl = "";
    private int _loadId;

    protected WebPage? Page { get; private set; }

    protected virtual float ScrollPosition { get; set; }

    public override void Load(string url) => OpenAsync(url, null).Forget();

    /// <summary>Displays a loaded page, scrolled to the anchor.</summary>
    protected abstract void DisplayPage(WebPage page, string anchor);

    protected void FollowLink(string target) => Navigate(target, null);

    /// <param name="answers">Form fields that the player has filled in.</param>
    protected void SubmitForm(IEnumerable<(string Name, string Value)> answers)
    {
        // If several fields have the same name, use the last: each checkbox follows a hidden field that means "unchecked".
        var fields = new OrderedDictionary<string, string>();
        foreach (var (name, value) in Page!.FormFields.Concat(answers))
            fields[name] = value;
        var form = string.Join('&', fields.Select(static field => $"{Uri.EscapeDataString(field.Key)}={Uri.EscapeDataString(field.Value)}"));
        if (Page.IsPostForm)
            Navigate(Page.FormAction!, form);
        else
            Navigate($"{Page.FormAction}?{form}", null);
    }

    /// <summary>Returns to the previous page, or closes the view if there is none.</summary>
    protected void GoBack()
    {
        if (_history.TryPop(out var previous))
            OpenAsync(previous.Address, null, previous.ScrollPosition).Forget();
        else
            ShouldClose?.Invoke();
    }

    private void Navigate(string target, string? form)
    {
        var address = new Uri(new Uri(_currentUrl), target);
        if (MessageSchemes.Contains(address.Scheme))
        {
            var message = WebViewMessage.Parse(address.OriginalString);
            // If this page was opened by a link, "close" returns to the previous page.
            if (_history.Count > 0 && message.Args.GetValueOrDefault("close") == "true")
                GoBack();
            else
                MessageReceived?.Invoke(message);
            return;
        }
        if (form is null)
            _history.Push((_currentUrl, ScrollPosition));
        OpenAsync(address.AbsoluteUri, form).Forget();
    }

    /// <param name="savedScrollPosition">Scroll position to restore. Null scrolls to the URL's anchor.</param>
    private async Task OpenAsync(string url, string? form, float? savedScrollPosition = null)
    {
        var loadId = ++_loadId;
        for (var redirects = 0; redirects < MaxRedirects; redirects++)
        {
            LoadStarted?.Invoke(_currentUrl = url);
            var request = new HttpRequest(form is null ? "GET" : "POST", url);
            if (form is not null)
                (request.ContentType, request.Body) = ("application/x-www-form-urlencoded", Encoding.UTF8.GetBytes(form));
            foreach (var (name, text) in Headers)
                request.Headers[name] = text;
            request.Headers["Accept-Language"] = LocalizationManager.GetCurrentLanguageCode();
            await request.SendAsync();
            if (loadId != _loadId)
                return; // the view was closed, or another page is loading: ignore this response
            if (request.ResponseCode == 0)
            {
                LoadFailed?.Invoke(-1, request.Error ?? "");
                return;
            }
            if (request.ResponseCode / 100 != 3 || !request.ResponseHeaders.TryGetValue("Location", out var location))
            {
                OnLoaded(request, savedScrollPosition);
                return;
            }
            var next = new Uri(new Uri(url), location);
            if (MessageSchemes.Contains(next.Scheme))
            {
                MessageReceived?.Invoke(WebViewMessage.Parse(location));
                return;
            }
            (url, form) = (next.AbsoluteUri, null);
        }
        LoadFailed?.Invoke(-1, "Too many redirects.");
    }

    private void OnLoaded(HttpRequest request, float? savedScrollPosition)
    {
        if (request.Result == HttpResult.Success)
        {
            Page = WebPage.Parse(request.Text);
            if (!Page.IsSubmittedAutomatically)
            {
                DisplayPage(Page, new Uri(_currentUrl).Fragment.TrimStart('#'));
                if (savedScrollPosition is { } scrollPosition)
                    ScrollPosition = scrollPosition;
            }
        }
        LoadFinished?.Invoke((int)request.ResponseCode, _currentUrl);
        if (Page is { IsSubmittedAutomatically: true })
            SubmitForm([]);
    }

    public override void Close() => _loadId++;
}
