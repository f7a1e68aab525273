using System.Collections.Frozen;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using Emberwatch.Server.Persistence;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>
/// Handles all requests to the platform services. Like calls to the game server, they run one at a time, each in a transaction.
/// </summary>
internal sealed class PlatformDesk
{
    public const string Route = "{**path}";

    private const int LongestForm = 1 << 16;

    private readonly Database _db;
    private readonly ServerOptions _options;
    private readonly FrozenDictionary<string, Func<Visit, JsonNode>> _calls;
    private readonly FrozenDictionary<string, Func<Visit, Page>> _pages;

    public PlatformDesk(Database db, ServerOptions options)
    {
        (_db, _options) = (db, options);
        var (members, maintenance, till) = (new Members(options), new Maintenance(options), new Till(options));
        _calls = new Dictionary<string, Func<Visit, JsonNode>>
        {
            ["/identity/anonymous"] = SignInService.Anonymous,
            ["/identity/signin"] = SignInService.SignIn,
            ["/identity/link"] = SignInService.Link,
            ["/identity/unlink"] = SignInService.Unlink,
            ["/identity/token"] = SignInService.Token,
            ["/identity/delete"] = SignInService.Delete,
            ["/providers/google/accounts"] = PracticeAccounts.ListGoogle,
            ["/providers/google/signin"] = PracticeAccounts.SignInGoogle,
            ["/store/products"] = till.Products,
            ["/store/open"] = till.Open,
            ["/store/buy"] = till.Buy,
            ["/store/confirm"] = till.Confirm,
            ["/api/accounts/v3/firebase/login"] = members.LogIn,
            ["/api/accounts/v3/firebase/autologin"] = members.LogInAgain,
            ["/api/accounts/v3/firebase/logout"] = members.LogOut,
            ["/api/accounts/v3/firebase/unlink"] = members.Unlinked,
            ["/api/accounts/v3/firebase/search/conflict/v2"] = members.Conflict,
            ["/api/members/leave/member"] = members.Leave,
            ["/api/members/analytics"] = members.Analytics,
            [$"/api/eula/{options.AppId}/agree"] = members.Consent,
            ["/routine/routine_aos"] = maintenance.Schedule,
            ["/routine/detail"] = maintenance.Notice,
            [$"/api/routine/{options.AppId}"] = maintenance.Notice,
            ["/billing/engine/iap/product"] = Billing.Product,
            ["/billing/engine/iap/verify"] = Billing.Verify,
            ["/billing/engine/iap/finish"] = Billing.Finish,
        }.ToFrozenDictionary();
        _pages = new Dictionary<string, Func<Visit, Page>>
        {
            [$"/api/eula/6/game/{options.AppId}"] = Pages.Named("agree"),
            ["/www/mobile/help/cs"] = Pages.Named("help"),
            ["/providers/apple/authorize"] = AppleSignIn.Authorize,
            ["/providers/apple/choose"] = AppleSignIn.Choose,
            [AppleSignIn.Callback] = AppleSignIn.Return,
        }.Concat(new[] { "terms", "privacy", "personal", "credits", "chances", "news" }
            .Select(static name => KeyValuePair.Create($"/api/mobile/global/{name}", Pages.Named(name)))).ToFrozenDictionary();
    }

    public async Task Serve(HttpContext http)
    {
        var path = http.Request.Path.Value ?? "";
        var page = _pages.GetValueOrDefault(path) ?? (path.EndsWith(".html", StringComparison.Ordinal) ? Pages.Neighbour : null);
        // Reject plain HTTP: requests contain access tokens.
        if (!http.Request.IsHttps || (page is null && !_calls.ContainsKey(path)))
        {
            http.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        if (!IsInvited(http.Request))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        var trouble = _options.Trouble?.Invoke(path);
        if (trouble is { AfterWork: false })
        {
            await trouble.Happen(http);
            return;
        }
        var fields = await Fields(http.Request);
        var answer = page is null
            ? new Page((await Work(path, fields, http, _calls[path])).ToJsonString())
            : await Transaction(fields, http, page);
        _options.Answering?.Invoke(path, answer.Text);
        if (answer.Location is { } location)
            http.Response.Headers.Location = location;
        await (trouble?.Happen(http) ?? Trouble.Send(http, answer.Status, answer.Text, page is null ? "application/json" : "text/html"));
    }

    /// <summary>Checks the launch token. Other programs on this machine can reach the port, too.</summary>
    private bool IsInvited(HttpRequest request) => _options.DoorWord.Length > 0 && CryptographicOperations.FixedTimeEquals(
        Encoding.UTF8.GetBytes(request.Headers[GameServer.DoorHeader].ToString()), Encoding.UTF8.GetBytes(_options.DoorWord));

    private async Task<JsonObject> Work(string path, Dictionary<string, string> fields, HttpContext http, Func<Visit, JsonNode> call)
    {
        try
        {
            return Wrapped.Answer(await Transaction(fields, http, call));
        }
        catch (Refused refusal)
        {
            return Wrapped.Refusal(refusal.Code, refusal.Message);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            _options.Log($"{path}: {error}");
            return DiskTrouble.Of(error) == DiskFault.Full
                ? Wrapped.Refusal(GameServer.DiskFull, "There is no room left on the disk.")
                : Wrapped.Refusal("9999", "The service has a fault.");
        }
    }

    private Task<T> Transaction<T>(Dictionary<string, string> fields, HttpContext http, Func<Visit, T> work) => _db.Transaction(
        () => Task.FromResult(work(new Visit(http.Request, fields, _db, _options.Clock.GetUtcNow().ToUnixTimeMilliseconds()))), http.RequestAborted);

    /// <summary>Returns the parameters of query string and form. If both have the same one, the form's value is used.</summary>
    private static async Task<Dictionary<string, string>> Fields(HttpRequest request)
    {
        var fields = new Dictionary<string, string>();
        foreach (var (name, values) in request.Query)
            fields[name] = values.ToString();
        if (!HttpMethods.IsPost(request.Method) || request.ContentLength is null or > LongestForm)
            return fields;
        using var reader = new StreamReader(request.Body);
        foreach (var field in (await reader.ReadToEndAsync()).Split('&', StringSplitOptions.RemoveEmptyEntries))
            if (field.Split('=', 2) is [var name, var value])
                fields[Text(name)] = Text(value);
        return fields;

        static string Text(string escaped) => Uri.UnescapeDataString(escaped.Replace('+', ' '));
    }
}
