using System.Collections.Frozen;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using Emberwatch.Server.Persistence;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>
/// Handles all requests to the platform service, one at a time and each in a transaction, like calls to the game server.
/// </summary>
internal sealed class PlatformRequestHandler
{
    public const string Route = "{**path}";

    private const int MaxFormLength = 1 << 16;

    private readonly Database _db;
    private readonly ServerOptions _options;
    private readonly FrozenDictionary<string, Func<PlatformCall, JsonNode>> _apiHandlers;
    private readonly FrozenDictionary<string, Func<PlatformCall, HtmlPage>> _pageHandlers;

    public PlatformRequestHandler(Database db, ServerOptions options)
    {
        (_db, _options) = (db, options);
        var (members, maintenance, store) = (new PlatformMembers(options), new Maintenance(options), new SimulatedStore(options));
        _apiHandlers = new Dictionary<string, Func<PlatformCall, JsonNode>>
        {
            ["/identity/anonymous"] = SignInService.SignInAnonymously,
            ["/identity/signin"] = SignInService.SignIn,
            ["/identity/link"] = SignInService.Link,
            ["/identity/unlink"] = SignInService.Unlink,
            ["/identity/token"] = SignInService.RefreshIdToken,
            ["/identity/delete"] = SignInService.DeleteUser,
            ["/providers/google/accounts"] = TestAccounts.ListGoogleAccounts,
            ["/providers/google/signin"] = TestAccounts.SignInWithGoogle,
            ["/store/products"] = store.GetProducts,
            ["/store/open"] = store.GetPendingPurchases,
            ["/store/buy"] = store.Buy,
            ["/store/confirm"] = store.ConfirmPurchase,
            ["/api/accounts/v3/firebase/login"] = members.LogInWithIdToken,
            ["/api/accounts/v3/firebase/autologin"] = members.LogInWithAccessToken,
            ["/api/accounts/v3/firebase/logout"] = members.LogOut,
            ["/api/accounts/v3/firebase/unlink"] = members.ConfirmUnlink,
            ["/api/accounts/v3/firebase/search/conflict/v2"] = members.FindLinkConflict,
            ["/api/members/leave/member"] = members.DeleteMember,
            ["/api/members/analytics"] = members.ReceiveAnalytics,
            [$"/api/eula/{options.AppId}/agree"] = members.SetAdConsent,
            ["/routine/routine_aos"] = maintenance.GetSchedule,
            ["/routine/detail"] = maintenance.GetNotice,
            [$"/api/routine/{options.AppId}"] = maintenance.GetNotice,
            ["/billing/engine/iap/product"] = Billing.GetProduct,
            ["/billing/engine/iap/verify"] = Billing.VerifyReceipt,
            ["/billing/engine/iap/finish"] = Billing.FinishPayment,
        }.ToFrozenDictionary();
        _pageHandlers = new Dictionary<string, Func<PlatformCall, HtmlPage>>
        {
            [$"/api/eula/6/game/{options.AppId}"] = StaticPages.GetHandler("agree"),
            ["/www/mobile/help/cs"] = StaticPages.GetHandler("help"),
            ["/providers/apple/authorize"] = AppleSignIn.Authorize,
            ["/providers/apple/choose"] = AppleSignIn.ChooseAccount,
            [AppleSignIn.Callback] = AppleSignIn.HandleCallback,
        }.Concat(new[] { "terms", "privacy", "personal", "credits", "chances", "news" }
            .Select(static name => KeyValuePair.Create($"/api/mobile/global/{name}", StaticPages.GetHandler(name)))).ToFrozenDictionary();
    }

    public async Task HandleAsync(HttpContext http)
    {
        var path = http.Request.Path.Value ?? "";
        var page = _pageHandlers.GetValueOrDefault(path) ?? (path.EndsWith(".html", StringComparison.Ordinal) ? StaticPages.HandleRelativeLink : null);
        if (page is null && !_apiHandlers.ContainsKey(path))
        {
            http.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        if (!HasValidLaunchToken(http.Request))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        var failure = _options.FindSimulatedPlatformFailure?.Invoke(path);
        if (failure is { IsAfterProcessing: false })
        {
            await failure.SimulateAsync(http);
            return;
        }
        var parameters = await ReadParametersAsync(http.Request);
        var response = page is null
            ? new HtmlPage((await RunApiHandlerAsync(path, parameters, http, _apiHandlers[path])).ToJsonString())
            : await RunInTransaction(parameters, http, page);
        _options.OnPlatformResponse?.Invoke(path, response.Text);
        if (response.Location is { } location)
            http.Response.Headers.Location = location;
        await (failure?.SimulateAsync(http) ?? SimulatedFailure.SendResponse(http, response.Status, response.Text, page is null ? "application/json" : "text/html"));
    }

    /// <summary>Checks the launch token. Other programs on this machine can reach the port, too.</summary>
    private bool HasValidLaunchToken(HttpRequest request) => _options.LaunchToken.Length > 0 && CryptographicOperations.FixedTimeEquals(
        Encoding.UTF8.GetBytes(request.Headers[GameServer.LaunchTokenHeader].ToString()), Encoding.UTF8.GetBytes(_options.LaunchToken));

    private async Task<JsonObject> RunApiHandlerAsync(string path, Dictionary<string, string> parameters, HttpContext http, Func<PlatformCall, JsonNode> handler)
    {
        try
        {
            return ResponseEnvelope.CreateSuccess(await RunInTransaction(parameters, http, handler));
        }
        catch (PlatformCallException refusal)
        {
            return ResponseEnvelope.CreateError(refusal.Code, refusal.Message);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            _options.Log($"{path}: {error}");
            return DiskErrors.Classify(error) == DiskError.Full
                ? ResponseEnvelope.CreateError(GameServer.DiskFullCode, "The disk is full.")
                : ResponseEnvelope.CreateError("9999", "Internal server error.");
        }
    }

    private Task<T> RunInTransaction<T>(Dictionary<string, string> parameters, HttpContext http, Func<PlatformCall, T> handler) => _db.Transaction(
        () => Task.FromResult(handler(new PlatformCall(http.Request, parameters, _db, _options.Clock.GetUtcNow().ToUnixTimeMilliseconds()))), http.RequestAborted);

    /// <summary>Returns the parameters of query string and form. If both contain a parameter, the form's value is used.</summary>
    private static async Task<Dictionary<string, string>> ReadParametersAsync(HttpRequest request)
    {
        var parameters = new Dictionary<string, string>();
        foreach (var (name, values) in request.Query)
            parameters[name] = values.ToString();
        if (!HttpMethods.IsPost(request.Method) || request.ContentLength is null or > MaxFormLength)
            return parameters;
        using var reader = new StreamReader(request.Body);
        foreach (var field in (await reader.ReadToEndAsync()).Split('&', StringSplitOptions.RemoveEmptyEntries))
            if (field.Split('=', 2) is [var name, var value])
                parameters[Text(name)] = Text(value);
        return parameters;

        static string Text(string escaped) => Uri.UnescapeDataString(escaped.Replace('+', ' '));
    }
}
