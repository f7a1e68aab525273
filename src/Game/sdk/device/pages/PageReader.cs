using System.Text;

namespace HVT;

/// <summary>
/// Opens pages one after another and finds the way between them: links, forms, redirects, back. How a page looks is
/// left to <see cref="Draw"/>.
/// </summary>
public abstract class PageReader : PageView
{
    private const int MostRedirects = 10;

    private readonly Stack<(string Address, float Place)> _before = [];
    private string _address = "";
    private int _opened;

    protected PageText? Page { get; private set; }

    /// <summary>How far down the page the player has read.</summary>
    protected virtual float Place { get; set; }

    public override void Load(string url) => OpenAsync(url, null).Forget();

    /// <summary>Shows the page that has arrived, from the place that the address names.</summary>
    protected abstract void Draw(PageText page, string anchor);

    protected void Follow(string target) => Go(target, null);

    /// <param name="answers">Fields that the player has set.</param>
    protected void Send(IEnumerable<(string Name, string Value)> answers)
    {
        // The later one of a name counts: a hidden "no" stands before each checkbox.
        var fields = new OrderedDictionary<string, string>();
        foreach (var (name, value) in Page!.Fields.Concat(answers))
            fields[name] = value;
        var form = string.Join('&', fields.Select(static field => $"{Uri.EscapeDataString(field.Key)}={Uri.EscapeDataString(field.Value)}"));
        if (Page.FormIsPost)
            Go(Page.FormTarget!, form);
        else
            Go($"{Page.FormTarget}?{form}", null);
    }

    /// <summary>Back to the page that led here, or out.</summary>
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
            // A page that another one led to closes onto that one.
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

    /// <param name="place">Where to read on; null begins where the address says.</param>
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
                return; // closed, or on the way to another page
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
