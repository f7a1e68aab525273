using System.Text;

namespace HVT;

/// <summary>Loads web pages and navigates between them: links, forms, redirects and the way back.</summary>
public abstract class PageReader : PageView
{
    private const int MostRedirects = 10;

    private readonly Stack<(string Address, float Place)> _before = [];
    private string _address = "";
    private int _opened;

    protected PageText? Page { get; private set; }

    protected virtual float Place { get; set; }

    public override void Load(string url) => OpenAsync(url, null).Forget();

    /// <summary>Displays a loaded page, scrolled to the anchor.</summary>
    protected abstract void Draw(PageText page, string anchor);

    protected void Follow(string target) => Go(target, null);

    /// <param name="answers">Form fields that the player has filled in.</param>
    protected void Send(IEnumerable<(string Name, string Value)> answers)
    {
        // If several fields have the same name, the last one counts: each checkbox follows a hidden field for "unchecked".
        var fields = new OrderedDictionary<string, string>();
        foreach (var (name, value) in Page!.Fields.Concat(answers))
            fields[name] = value;
        var form = string.Join('&', fields.Select(static field => $"{Uri.EscapeDataString(field.Key)}={Uri.EscapeDataString(field.Value)}"));
        if (Page.FormIsPost)
            Go(Page.FormTarget!, form);
        else
            Go($"{Page.FormTarget}?{form}", null);
    }

    /// <summary>Returns to the previous page, or closes the view if there is none.</summary>
    protected void GoBack()
    {
        if (_before.TryPop(out var before))
            OpenAsync(before.Address, null, before.Place).Forget();
        else
            ShouldClose?.Invoke();
    }

    private void Go(string target, string? form)
    {
        var address = new Uri(new Uri(_address), target);
        if (Schemes.Contains(address.Scheme))
        {
            var message = WebViewMessage.From(address.OriginalString);
            // If this page was opened from another one, "close" returns to that page.
            if (_before.Count > 0 && message.Args.GetValueOrDefault("close") == "true")
                GoBack();
            else
                MessageReceived?.Invoke(message);
            return;
        }
        if (form is null)
            _before.Push((_address, Place));
        OpenAsync(address.AbsoluteUri, form).Forget();
    }

    /// <param name="place">Scroll position to restore. Null scrolls to the URL's anchor.</param>
    private async Task OpenAsync(string url, string? form, float? place = null)
    {
        var turn = ++_opened;
        for (var redirects = 0; redirects < MostRedirects; redirects++)
        {
            Started?.Invoke(_address = url);
            var call = new WebTransfer(form is null ? "GET" : "POST", url);
            if (form is not null)
                (call.ContentType, call.Body) = ("application/x-www-form-urlencoded", Encoding.UTF8.GetBytes(form));
            foreach (var (name, text) in Headers)
                call.Headers[name] = text;
            call.Headers["Accept-Language"] = LocalizationManager.GetCurrentLanguageCode();
            await call.SendAsync();
            if (turn != _opened)
                return; // the view was closed, or another page is loading
            if (call.ResponseCode == 0)
            {
                Failed?.Invoke(-1, call.Error ?? "");
                return;
            }
            if (call.ResponseCode / 100 != 3 || !call.ResponseHeaders.TryGetValue("Location", out var location))
            {
                Arrive(call, place);
                return;
            }
            var next = new Uri(new Uri(url), location);
            if (Schemes.Contains(next.Scheme))
            {
                MessageReceived?.Invoke(WebViewMessage.From(location));
                return;
            }
            (url, form) = (next.AbsoluteUri, null);
        }
        Failed?.Invoke(-1, "The page leads in a circle.");
    }

    private void Arrive(WebTransfer call, float? place)
    {
        if (call.Result == WebResult.Success)
        {
            Page = PageText.Read(call.Text);
            if (!Page.SendsItself)
            {
                Draw(Page, new Uri(_address).Fragment.TrimStart('#'));
                if (place is { } before)
                    Place = before;
            }
        }
        Finished?.Invoke((int)call.ResponseCode, _address);
        if (Page is { SendsItself: true })
            Send([]);
    }

    public override void Close() => _opened++;
}
